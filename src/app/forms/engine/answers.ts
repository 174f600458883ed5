import { Configuration } from '../../store/configuration';
import type { Answer, QuestionAndAnswer } from './form';

export const isEquipmentAnswer = ({ answerTypeIdentifier }: Answer) =>
  !!answerTypeIdentifier?.includes(Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE);

/** A question has one answer for each repeat; a category of equipment, one for each item, whose id is its text. */
function isSameAnswer(held: Answer, answer: Answer): boolean {
  if (held.answerId && answer.answerId) return held.answerId === answer.answerId;
  return (
    held.questionId === answer.questionId &&
    (isEquipmentAnswer(answer) ? held.answerText === answer.answerText : held.repeatId === answer.repeatId)
  );
}

/** The held answers with the new ones in their places; answers to further questions come last. */
export function mergeAnswers(held: readonly Answer[], newAnswers: readonly Answer[]): Answer[] {
  const merged = [...held];
  for (const answer of newAnswers) {
    const place = merged.findIndex(former => isSameAnswer(former, answer));
    if (place < 0) merged.push(answer);
    else merged[place] = answer;
  }
  return merged;
}

const rowKey = (questionId: number, repeatId: number | null | undefined, plantId?: number) =>
  `${questionId}|${repeatId ?? 0}|${plantId ?? ''}`;

/** The rows with the answers that were saved; a row that took none stays as it is. */
export function putSavedAnswers(
  rows: readonly QuestionAndAnswer[],
  answers: readonly Answer[],
  isRequireUserSignOff: boolean,
): QuestionAndAnswer[] {
  const saved = new Map(
    answers.map(answer => [
      rowKey(answer.questionId, answer.repeatId, isEquipmentAnswer(answer) ? Number(answer.answerText) : undefined),
      { ...answer, isDirty: false },
    ]),
  );
  return rows.map(row => {
    const answer = saved.get(rowKey(row.questionId, row.repeatId, row.equipment?.plantId));
    return answer ? { ...row, answer, isDirty: false, isRequireUserSignOff } : row;
  });
}
