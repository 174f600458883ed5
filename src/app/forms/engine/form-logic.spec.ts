import { expect, it } from 'vitest';
import type { Equipment } from '../../equipment/equipment';
import type { Answer, Form } from './form';
import { calculateAnsweredQuestions, calculateMandatoryQuestions } from './form-and-instance';
import { isFormInstanceComplete } from './form-logic';
import { buildQuestionList } from './question-list';

const fridge = (plantId: number, more: Partial<Equipment> = {}) =>
  ({ plantId, plantCategoryId: 7, status: 'active', ...more }) as Equipment;

it.each([
  { readings: 'the one in use', of: [1], isComplete: true },
  { readings: 'one that has moved away', of: [9], isComplete: false },
  { readings: 'one of a sequence that is not known', of: [1], isComplete: false, advancedSettings: 'isSequence' },
])('takes a check for complete with a reading of $readings: $isComplete', ({ of, isComplete, advancedSettings }) => {
  const questions = [
    { questionId: 5, answerType: 'Equipment Category', categoryId: 7, isMandatory: true, advancedSettings },
  ];
  const answers = of.map((plantId): Answer => ({ questionId: 5, repeatId: 0, answerText: String(plantId) }));
  const equipment = [
    fridge(1),
    fridge(2, { status: 'archived' }),
    fridge(3, { sensorActive: true, sensorId: 'A1' }),
    fridge(9, { plantCategoryId: 8 }),
  ];
  expect(isFormInstanceComplete(answers, { questions } as Form, equipment)).toBe(isComplete);
});

it.each<[string, string, Partial<Answer>[], boolean]>([
  ['an empty text', 'Short Text', [{ answerText: '' }], false],
  ['an empty text of several lines', 'Multiline Text', [{ answerText: '' }], false],
  ['another answer without a text', 'Risk Matrix', [{ answerText: '' }], true],
  ['an empty repeat', 'Short Text', [{ answerText: 'Ladder' }, { answerText: '', repeatId: 1 }], true],
])('counts a mandatory question with %s', (_, answerType, given, isComplete) => {
  const section = { questionId: 4, answerType: 'Section', sequence: 4 };
  const question = { questionId: 5, answerType, isMandatory: true, allowMultipleAnswers: true, sequence: 5 };
  const form = { questions: [section, question] } as unknown as Form;
  const answers = given.map((answer): Answer => ({
    questionId: 5,
    repeatId: 0,
    answerTypeIdentifier: answerType,
    ...answer,
  }));
  const rows = buildQuestionList(form, answers, { equipment: [], equipmentSequences: [], staff: [] });
  expect(calculateAnsweredQuestions(rows) === calculateMandatoryQuestions(rows)).toBe(isComplete);
  expect(isFormInstanceComplete(answers, form, [])).toBe(isComplete);
});
