import type { Bulletin } from '../../bulletins/bulletin';
import { mergeAnswers } from './answers';
import type { Answer, FormAndInstance, FormInstance } from './form';
import { rowKeyOfAnswer } from './question-rows';

/** The saved instance, which may bring only its new answers, with all that was known of it before. */
export function withKnownAnswers(saved: FormInstance, sent: FormAndInstance, held?: FormInstance): FormInstance {
  const known = held?.answers ?? savedAnswersOf(sent);
  const former = new Map(known.map(answer => [rowKeyOfAnswer(answer), answer]));
  const answers = (saved.answers ?? []).map(answer => {
    // one that has come since an action was asked for may be that action: it was not known before
    if (answer.createBulletin) return answer;
    const bulletins = mergeAndDedupeBulletins(answer.bulletins, former.get(rowKeyOfAnswer(answer))?.bulletins);
    return bulletins.length ? { ...answer, bulletins } : answer;
  });
  const bulletins = mergeAndDedupeBulletins(saved.bulletins, saved.createBulletin ? [] : held?.bulletins);
  return {
    ...saved,
    ...(bulletins.length && { bulletins }),
    // a pinned form that was still untouched showed the answers of the former one
    answers: mergeAnswers(held?.isPristinePinnedForm ? [] : known, answers),
    isPristinePinnedForm: false,
  };
}

/** Those that the server has as they stand. */
export const savedAnswersOf = ({ questionsAndAnswers }: FormAndInstance): Answer[] =>
  questionsAndAnswers.flatMap(({ answer, isDirty }) => (answer?.answerId && !isDirty ? answer : []));

/** Each task once, told apart by its id, or by its number on this device until it has one. */
export function mergeAndDedupeBulletins(...lists: (readonly Bulletin[] | null | undefined)[]): Bulletin[] {
  const met = new Set<string>();
  return lists
    .flatMap(list => (Array.isArray(list) ? (list as Bulletin[]) : []))
    .filter(bulletin => {
      if (!bulletin) return false;
      const { bulletinId, bulletinLocalId } = bulletin;
      const key =
        Number(bulletinId) > 0 ? `id:${bulletinId}` : Number(bulletinLocalId) > 0 ? `lid:${bulletinLocalId}` : '';
      if (!key) return true;
      if (met.has(key)) return false;
      met.add(key);
      return true;
    });
}
