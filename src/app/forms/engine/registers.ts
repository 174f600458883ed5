import { isUndone, versionsBefore } from './answer-merge';
import { mergeAnswers } from './answers';
import type { FormAndInstance, FormInstance } from './form';
import { rowKeyOfAnswer } from './question-rows';

// Everybody who opens a register fills in a copy of the newest one, which is then the newest itself. So it must bring all
// that others have entered meanwhile, in copies of their own.

/** One that has waited on the phone since a former build bears no site. */
export const isCopyOf = (copy: FormInstance | FormAndInstance, { initialFormId, siteId }: FormInstance): boolean =>
  !!copy.isRegisterCopy && copy.initialFormId === initialFormId && (copy.siteId ?? siteId) === siteId;

/** The newest register as what the server has of a copy: the copy keeps its own ids, history and note. */
export function asRecordOf(copy: FormInstance, newest: FormInstance): FormInstance {
  const own = new Map(copy.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  return {
    ...copy,
    isComplete: !copy.isSignedHere && copy.isComplete,
    answers: newest.answers?.map(answer => {
      const known = own.get(rowKeyOfAnswer(answer));
      const { answerId, history, whenTaken } = known ?? {};
      return { ...answer, answerId, history, savedOver: versionsBefore(known), whenTaken, standing: 'copied' };
    }),
  };
}

/** What was saved of a copy counts as not saved where that of a colleague has undone it, who saved at the same moment. */
export function withUndone(copy: FormInstance, newest: FormInstance): FormInstance {
  const held = new Map(newest.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  const answers = copy.answers?.map(answer => {
    const theirs = held.get(rowKeyOfAnswer(answer));
    return theirs && isUndone(answer, theirs)
      ? { ...answer, standing: undefined, changedParts: undefined, changedFrom: versionsBefore(answer) }
      : answer;
  });
  return { ...copy, answers };
}

/** The copy goes up whole, each time. */
export const withAllAnswers = (changed: FormInstance, record: FormInstance): FormInstance => ({
  ...changed,
  answers: mergeAnswers(record.answers ?? [], changed.answers ?? []),
});
