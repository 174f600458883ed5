import type { QuestionAndAnswer } from '../engine/form';

/** Of a quiz question. The server writes it on answers that it has marked; the form has it without a network too. */
export const rightAnswerOf = ({ answer, correctAnswer }: QuestionAndAnswer) => answer?.correctAnswer || correctAnswer;

/** The right answer is written as the given one is shown or as it is stored. */
export function isAnsweredRight(row: QuestionAndAnswer): boolean {
  const { answerNumeric, answerText, displayValue } = row.answer ?? {};
  const given = [displayValue, answerText, answerNumeric].map(value => String(value ?? ''));
  return given.includes(String(rightAnswerOf(row)));
}
