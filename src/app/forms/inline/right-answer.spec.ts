import { expect, it } from 'vitest';
import type { Answer, QuestionAndAnswer } from '../engine/form';
import { isAnsweredRight, rightAnswerOf } from './right-answer';

it.each<[string, Partial<Answer> | null, string, boolean]>([
  ['an answer that the server has not marked', { displayValue: 'No', answerText: 'No' }, 'No', true],
  ['a wrong one', { displayValue: 'Yes', answerText: 'Yes' }, 'No', false],
  ['a number', { displayValue: 5, answerNumeric: 5 }, '5', true],
  ['a number with decimals', { displayValue: '5.0', answerNumeric: 5 }, '5', true],
  ['several choices', { displayValue: 'A, B', answerText: 'A|B' }, 'A|B', true],
  ['none', null, 'A', false],
])('marks %s', (_, answer, correctAnswer, isRight) => {
  const row = { correctAnswer, answer } as QuestionAndAnswer;
  expect(isAnsweredRight(row)).toBe(isRight);
  expect(rightAnswerOf(row)).toBe(correctAnswer);
});
