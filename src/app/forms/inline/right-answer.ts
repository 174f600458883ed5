import { Configuration } from '../../store/configuration';
import type { QuestionAndAnswer } from '../engine/form';

/** Of a quiz question. The server writes it on answers that it has marked; the form has it without a network too. */
export const rightAnswerOf = ({ answer, correctAnswer }: QuestionAndAnswer) => answer?.correctAnswer || correctAnswer;

/** The right answer is written as the given one is shown or as it is stored; several choices in any order. */
export function isAnsweredRight(row: QuestionAndAnswer): boolean {
  const { answerNumeric, answerText, displayValue } = row.answer ?? {};
  const isOfSeveral = row.answerType === Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE;
  const written = (value: unknown) => (isOfSeveral ? inOneOrder(String(value ?? '')) : String(value ?? ''));
  return [displayValue, answerText, answerNumeric].map(written).includes(written(rightAnswerOf(row)));
}

const inOneOrder = (choices: string) => choices.split(/\||, /).sort().join('|');
