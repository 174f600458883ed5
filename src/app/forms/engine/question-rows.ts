import { Configuration } from '../../store/configuration';
import type { Answer, Question, QuestionAndAnswer } from './form';
import { isEquipmentCategoryQuestion, isHeaderQuestion } from './form-logic';

type RowIdentity = Pick<QuestionAndAnswer, 'questionId' | 'repeatId' | 'equipment' | 'addedAs'>;

/** Tells a row of an open form from all others. */
export const rowKey = ({ questionId, repeatId, equipment }: RowIdentity) =>
  keyOf(questionId, repeatId, equipment?.plantId);

/** Shared by the items of equipment that the question asks for. */
export const questionKey = ({ questionId, repeatId }: RowIdentity) => keyOf(questionId, repeatId, undefined);

/** The key of the row that an answer stands on; a reading names its item of equipment in its text. */
export const rowKeyOfAnswer = ({ questionId, repeatId, answerText, answerTypeIdentifier }: Answer) =>
  keyOf(questionId, repeatId, isEquipmentCategoryQuestion(answerTypeIdentifier) ? Number(answerText) : undefined);

const keyOf = (questionId: number, repeatId: number | null | undefined, plantId: number | undefined) =>
  `${questionId}-${repeatId || 0}${plantId === undefined ? '' : `-${plantId}`}`;

/** The row as it is by now: where others have added a repeat under the same number, theirs bears it. */
export const findRow = (rows: readonly QuestionAndAnswer[], row: RowIdentity) => {
  const key = rowKey(row);
  return (
    (row.addedAs && rows.find(({ addedAs }) => addedAs === row.addedAs)) || rows.find(other => rowKey(other) === key)
  );
};

/** Where the section begins and ends that the row at this place belongs to or heads; the first rows may have no header. */
export function sectionAround(rows: readonly Question[], place: number): { start: number; end: number } {
  const isHeader = ({ answerType }: Question) => isHeaderQuestion(answerType);
  const next = rows.findIndex((row, index) => index > place && isHeader(row));
  return {
    start: rows.findLastIndex((row, index) => index <= place && isHeader(row)),
    end: next < 0 ? rows.length : next,
  };
}

/** Whether the answer to the header of a conditional section opens it. */
export function isConditionMet({ conditionalAnswerType, correctAnswer, answer }: QuestionAndAnswer): boolean {
  switch (conditionalAnswerType || Configuration.CHECK_BOX_ANSWER_TYPE) {
    case Configuration.CHECK_BOX_ANSWER_TYPE:
      return answer?.answerText === 'Yes';
    case Configuration.YES_NO_ANSWER_TYPE:
    case Configuration.MULTI_CHOICE_ANSWER_TYPE:
      return !!answer && answer.answerText === correctAnswer;
    default:
      return false;
  }
}

/** Closed are the conditional sections whose condition is not met. */
export const isClosedSection = (header: QuestionAndAnswer | undefined) =>
  header?.answerType === Configuration.CONDITIONAL_SECTION_HEADER && !isConditionMet(header);

/** Shows the rows of open sections and hides those of closed ones. */
export function withSectionsShown(rows: readonly QuestionAndAnswer[]): QuestionAndAnswer[] {
  let header: QuestionAndAnswer | undefined;
  return rows.map(row => {
    if (isHeaderQuestion(row.answerType)) {
      header = row;
      return row;
    }
    const shouldHide = isClosedSection(header);
    return !!row.shouldHide === shouldHide ? row : { ...row, shouldHide };
  });
}
