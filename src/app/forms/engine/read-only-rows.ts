import dayjs from 'dayjs';
import type { Staff } from '../../people/staff';
import { Configuration } from '../../store/configuration';
import { namesOfIdList, staffNames } from './display-values';
import { isIdList } from './id-list';
import type { Answer, QuestionAndAnswer } from './form';
import { isConditionMet } from './question-rows';

/** The rows of an open form for somebody who only reads it: lists have a line for each item. */
export function readOnlySpecificAnswerProcessing(
  rows: readonly QuestionAndAnswer[],
  staff: readonly Staff[] | null,
): QuestionAndAnswer[] {
  return rows.map(row => {
    const questionText = questionOf(row);
    const { answer } = row;
    return answer
      ? { ...row, questionText, answer: { ...answer, displayValue: valueOf(answer, staff) } }
      : { ...row, questionText };
  });
}

function questionOf(row: QuestionAndAnswer): string {
  const { answerType, equipment, questionText } = row;
  if (equipment?.name) return `${equipment.name} - ${questionText ?? ''}`;
  const isActive = answerType === Configuration.CONDITIONAL_SECTION_HEADER && isConditionMet(row);
  return isActive ? `${questionText} (active)` : questionText;
}

function valueOf({ answerText, answerTypeIdentifier, displayValue }: Answer, staff: readonly Staff[] | null) {
  if (!answerText) return displayValue;
  if (answerTypeIdentifier === Configuration.STAFF_MULTI_SELECT_ANSWER_TYPE) {
    return staffNames(answerText, staff).join(',\n');
  }
  const parts = answerText.split('|');
  if (answerTypeIdentifier === Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE) return parts.join(',\n');
  if (isIdList(answerText)) return namesOfIdList(answerText).join(',\n');
  if (answerTypeIdentifier === Configuration.LINK_TO_COMPLETED_FORM_ANSWER_TYPE) return linkedForm(parts);
  if (answerTypeIdentifier === Configuration.RISK_MATRIX_ANSWER_TYPE) {
    const [severity, likelihood] = parts;
    return `Severity: ${severity}, Likelihood: ${likelihood}, Score: ${Number(severity) * Number(likelihood)}`;
  }
  return displayValue;
}

const linkedForm = ([name, category, date]: string[]): string =>
  [
    name,
    category && `Form Category: ${category}`,
    date && `Answered: ${dayjs(Number(date)).format('DD/MM/YYYY')}`,
  ].join('\n');
