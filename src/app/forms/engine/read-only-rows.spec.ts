import { expect, it } from 'vitest';
import type { Staff } from '../../people/staff';
import type { QuestionAndAnswer } from './form';
import { readOnlySpecificAnswerProcessing } from './read-only-rows';

const staff = [
  { staffId: 7, firstName: 'Maya', lastName: 'Reid' },
  { staffId: 8, firstName: 'Ben', lastName: 'Osei' },
] as Staff[];

const process = (row: Partial<QuestionAndAnswer>) =>
  readOnlySpecificAnswerProcessing([{ questionText: 'Why?', ...row } as QuestionAndAnswer], staff)[0];

it.each([
  ['Multi-select from Staff', '7,9,8', 'Maya Reid,\nNot on the staff list,\nBen Osei'],
  ['Multi-Choice - Multi Select', 'Heat|Knives', 'Heat,\nKnives'],
  ['Action Control Measures - Select From', '#v2|12:Gloves: long|0:Mask', 'Gloves: long,\nMask'],
  ['Action Control Measures - Select From', 'Gloves', 'as before'],
  [
    'Link to Completed Form',
    `Lift|Permits|${+new Date(2026, 11, 3)}|Maya`,
    'Lift\nForm Category: Permits\nAnswered: 03/12/2026',
  ],
  ['Link to Completed Form', 'Lift', 'Lift\n\n'],
  ['Risk Matrix', '3|4', 'Severity: 3, Likelihood: 4, Score: 12'],
  ['Short Text', 'a|b', 'as before'],
])('shows an answer to "%s" that is %j as %j', (answerTypeIdentifier, answerText, shown) => {
  const answer = { questionId: 1, repeatId: 0, answerTypeIdentifier, answerText, displayValue: 'as before' };
  expect(process({ answer }).answer?.displayValue).toBe(shown);
});

it.each([
  ['Numeric', -9.9, '°C', '-9.9 °C'],
  ['Numeric', 0, '°C', '0 °C'],
  ['Numeric', 12, null, 12],
  ['Equipment Category', 3.5, '°C', '3.5 °C'],
  ['Date', '03/12/2026', 'UB', '03/12/2026 (UB)'],
  ['Numeric', null, '°C', null],
  ['BTR', 'Soup: 78.4°C', '°C', 'Soup: 78.4°C'],
  ['Star Rating (1-5)', 4, 'm', 4],
])('shows an answer to "%s" that is %j with "%s" as %j', (answerTypeIdentifier, displayValue, unitSymbol, shown) => {
  const answer = { questionId: 1, repeatId: 0, answerTypeIdentifier, displayValue, unitSymbol };
  expect(process({ answer }).answer?.displayValue).toBe(shown);
});

it.each([
  [{ equipment: { plantId: 1, name: 'Chiller' } }, 'Chiller - Why?'],
  [{ answerType: 'CSH', answer: { answerText: 'Yes' } }, 'Why? (active)'],
  [{ answerType: 'CSH', answer: { answerText: 'No' } }, 'Why?'],
  [
    { answerType: 'CSH', conditionalAnswerType: 'Yes/No', correctAnswer: 'No', answer: { answerText: 'No' } },
    'Why? (active)',
  ],
  [{ answerType: 'CSH', conditionalAnswerType: 'Yes/No', correctAnswer: 'No' }, 'Why?'],
])('asks the question of %j as "%s"', (row, question) => {
  expect(process(row as Partial<QuestionAndAnswer>).questionText).toBe(question);
});
