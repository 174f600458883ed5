import type { Staff } from '../../people/staff';
import { Configuration } from '../../store/configuration';
import { answerTypeOf } from './answer-types';
import type { Answer, QuestionAndAnswer } from './form';
import { isConditionMet } from './question-rows';

/** The rows of an open form for somebody who only reads it: lists have a line for each item. */
export function readOnlySpecificAnswerProcessing(
  rows: readonly QuestionAndAnswer[],
  staff: readonly Staff[] | null,
): QuestionAndAnswer[] {
  const sources = { staff, equipment: null };
  return rows.map(row => {
    const questionText = questionOf(row);
    const { answer } = row;
    if (!answer) return { ...row, questionText };
    const displayValue = withUnit(answerTypeOf(answer.answerTypeIdentifier).readOnly(answer, sources), answer);
    return { ...row, questionText, answer: { ...answer, displayValue } };
  });
}

/** A number says little without its unit, and a date without what it is: a "use by" or a "made on". */
export function withUnit(
  value: Answer['displayValue'],
  { answerTypeIdentifier: type, unitSymbol }: Answer,
): Answer['displayValue'] {
  if (!unitSymbol || (value ?? '') === '') return value;
  if (type === Configuration.DATE_ANSWER_TYPE) return `${value} (${unitSymbol})`;
  const { card, holds } = answerTypeOf(type);
  const isMeasured = holds === 'reading' || (holds === 'number' && card === 'default');
  return isMeasured ? `${value} ${unitSymbol}` : value;
}

function questionOf(row: QuestionAndAnswer): string {
  const { answerType, equipment, questionText } = row;
  if (equipment?.name) return `${equipment.name} - ${questionText ?? ''}`;
  const isActive = answerType === Configuration.CONDITIONAL_SECTION_HEADER && isConditionMet(row);
  return isActive ? `${questionText} (active)` : questionText;
}
