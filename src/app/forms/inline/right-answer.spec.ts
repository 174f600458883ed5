import { expect, it } from 'vitest';
import type { Answer, QuestionAndAnswer } from '../engine/form';
import { isAnsweredRight, rightAnswerOf } from './right-answer';

it.each<[string, Partial<Answer> | null, string, boolean]>([
  ['an answer that the server has not marked', { displayValue: 'No', answerText: 'No' }, 'No', true],
  ['a wrong one', { displayValue: 'Yes', answerText: 'Yes' }, 'No', false],
  ['a number', { displayValue: 5, answerNumeric: 5 }, '5', true],
  ['a number with decimals', { displayValue: '5.0', answerNumeric: 5 }, '5', true],
  ['none', null, 'A', false],
])('marks %s', (_, answer, correctAnswer, isRight) => {
  const row = { correctAnswer, answer } as QuestionAndAnswer;
  expect(isAnsweredRight(row)).toBe(isRight);
  expect(rightAnswerOf(row)).toBe(correctAnswer);
});

it.each(['2|4', '2, 4'])('marks several choices in any order where %s is right', correctAnswer => {
  const isRight = (answerText: string) =>
    isAnsweredRight({
      answerType: 'Multi-Choice - Multi Select',
      correctAnswer,
      answer: { answerText, displayValue: answerText.replaceAll('|', ', ') },
    } as QuestionAndAnswer);
  expect(['4|2', '2|4', '2', '2|3|4'].map(isRight)).toEqual([true, true, false, false]);
});
