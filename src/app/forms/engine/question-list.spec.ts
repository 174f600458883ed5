import { expect, it } from 'vitest';
import type { Equipment } from '../../equipment/equipment';
import type { Answer, Form, FormAndInstance, Question, QuestionAndAnswer } from './form';
import { calculateAnsweredQuestions, calculateMandatoryQuestions } from './form-and-instance';
import { addRepeatButtons } from './form-question-helper';
import { buildQuestionList, renewEquipmentRows } from './question-list';
import { deleteSection, repeatQuestion, repeatSection } from './repeats';

const question = (questionId: number, answerType: string, more: Partial<Question> = {}): Question => ({
  questionId,
  sequence: questionId,
  answerType,
  answerTypeId: 1,
  questionText: '',
  isMandatory: true,
  ...more,
});
const answer = (questionId: number, repeatId: number, more: Partial<Answer> = {}): Answer => ({
  answerId: questionId * 10 + repeatId,
  answerTypeIdentifier: 'Short Text',
  questionId,
  repeatId,
  ...more,
});
const item = (plantId: number, more: Partial<Equipment> = {}) =>
  ({ plantId, plantCategoryId: 5, status: 'active', name: `Fridge ${plantId}`, ...more }) as Equipment;
const sources = {
  equipment: [item(1), item(2, { status: 'outOfService' }), item(3, { sensorActive: true, sensorId: 'x' })],
  equipmentSequences: [
    {
      plantSequenceId: 8,
      plants: [
        { plantId: 2, sequence: null, name: '' },
        { plantId: 1, sequence: 4, name: '' },
      ],
    },
  ],
  staff: null,
};
const build = (questions: Question[], answers: Answer[] = []) =>
  buildQuestionList({ questions } as Form, answers, sources);
const shown = (rows: ReturnType<typeof addRepeatButtons>) =>
  rows.flatMap(row => {
    if ('repeated' in row) return `+${row.repeated.questionId}.${row.repeated.repeatId}`;
    return row.shouldHide ? [] : `${row.questionId}.${row.repeatId}${row.equipment ? `:${row.equipment.plantId}` : ''}`;
  });
const listOf = (rows: QuestionAndAnswer[]) => shown(addRepeatButtons(rows)).join(' ');

const section = question(1, 'Section', { allowMultipleAnswers: true });
const text = question(2, 'Short Text');
const repeatable = question(3, 'Short Text', { allowMultipleAnswers: true });

it.each([
  ['a section and a question to repeat', [section, text, repeatable], [], '1.0 2.0 3.0 +3.0 +1.0'],
  ['a section that was repeated, whole', [section, text, repeatable], [answer(2, 2)], '1.0 2.0 3.0 1.2 2.2 3.2 +1.2'],
  ['a question that was repeated', [section, text, repeatable], [answer(3, 2)], '1.0 2.0 3.0 3.2 +3.2'],
  [
    'the section when both carry the number',
    [section, text, repeatable],
    [answer(2, 1), answer(3, 1)],
    '1.0 2.0 3.0 1.1 2.1 3.1 +1.1',
  ],
  ['a question before any section', [repeatable, question(4, 'Section'), text], [answer(3, 1)], '2.0 3.0 3.1 +3.1 4.0'],
  ['a closed section by its header', [question(1, 'CSH'), text], [], '1.0'],
  ['an open one with its questions', [question(1, 'CSH'), text], [answer(1, 0, { answerText: 'Yes' })], '1.0 2.0'],
  [
    'one that opens on the answer of its form',
    [question(1, 'CSH', { conditionalAnswerType: 'Yes/No', correctAnswer: 'No' }), text],
    [answer(1, 0, { answerText: 'No' })],
    '1.0 2.0',
  ],
  [
    'items of a category, without those that a sensor reads',
    [question(2, 'Equipment Category', { categoryId: 5 })],
    [],
    '2.0:1 2.0:2',
  ],
  [
    'items of a sequence in its order',
    [question(2, 'Equipment Category', { categoryId: 8, advancedSettings: 'isSequence' })],
    [],
    '2.0:1 2.0:2',
  ],
  [
    'readings in every repeat of their section',
    [section, question(2, 'Equipment Category', { categoryId: 5 })],
    [answer(2, 1, { answerTypeIdentifier: 'Equipment Category', answerText: '1' })],
    '1.0 2.0:1 2.0:2 1.1 2.1:1 2.1:2 +1.1',
  ],
])('lists %s', (_, questions, answers, expected) => {
  expect(listOf(build(questions, answers))).toBe(expected);
});

it('counts what a form needs, leaving out closed sections, items out of service, headers and empty boxes', () => {
  const readings = question(9, 'Equipment Category', { categoryId: 5 });
  const header = question(4, 'CSH');
  const rows = build(
    [text, repeatable, header, question(5, 'Short Text'), question(8, 'Section'), readings, question(10, 'CheckBox')],
    [
      answer(2, 0),
      answer(10, 0, { answerTypeIdentifier: 'CheckBox', answerNumeric: 0 }),
      answer(4, 0, { answerText: 'No' }),
      answer(9, 0, { answerTypeIdentifier: 'Equipment Category', answerText: '1', answerNumeric: 3 }),
    ],
  );
  expect([calculateAnsweredQuestions(rows), calculateMandatoryQuestions(rows)]).toEqual([2, 4]);
});

it('cannot be finished before its equipment is known, and stays as it is when the list brings nothing new', () => {
  const questions = [
    question(2, 'Equipment Category', { categoryId: 5 }),
    question(3, 'Equipment Category', { categoryId: 6 }),
  ];
  const form = { questions } as Form;
  const reading = answer(2, 0, { answerTypeIdentifier: 'Equipment Category', answerText: '1' });
  const renewed = (rows: QuestionAndAnswer[]) =>
    renewEquipmentRows({ form, questionsAndAnswers: rows } as FormAndInstance, sources);
  const unknown = buildQuestionList(form, [reading], { ...sources, equipment: null });
  expect([calculateAnsweredQuestions(unknown), calculateMandatoryQuestions(unknown)]).toEqual([1, 3]);
  const known = renewed(unknown);
  expect([calculateAnsweredQuestions(known), calculateMandatoryQuestions(known)]).toEqual([1, 1]);
  expect(renewed(known)).toStrictEqual(known);
  expect(renewed(build(questions, [reading]))).toStrictEqual(build(questions, [reading]));
});

it('has the answers of a copy saved and signed once', () => {
  const copied = { forceRequireUserSignOff: true, lastModifiedByStaffId: 4 };
  const rows = build([text, repeatable], [answer(2, 0, { ...copied, answerId: null }), answer(3, 0, copied)]);
  expect(rows.map(({ isDirty, isRequireUserSignOff }) => [isDirty, isRequireUserSignOff])).toEqual([
    [true, true],
    [false, false],
  ]);
});

it('repeats a section without its answers, takes its date over, and removes the repeat again', () => {
  const date = question(4, 'Date');
  const rows = build(
    [section, text, date],
    [answer(2, 0), answer(4, 0, { answerTypeIdentifier: 'Date', answerNumeric: 7, unitSymbol: 'UB' })],
  );
  const settings = { selectedDate: '2026-12-23', preventAutoTimeAnswers: false, formCategory: 'Safety' };
  const repeated = repeatSection(rows, rows[0], settings);
  // as a second tap asks for
  expect(repeatSection(repeated, rows[0], settings)).toEqual(repeated);
  expect(listOf(repeated)).toBe('1.0 2.0 4.0 1.1 2.1 4.1 +1.1');
  expect(repeated.slice(3)).toMatchObject([
    { canBeRepeated: false, canBeDeleted: true },
    { answer: null },
    { answer: { answerNumeric: 7, unitSymbol: 'UB', useSystemTime: true, repeatId: 1 } },
  ]);
  expect(listOf(deleteSection(repeated, repeated[3]))).toBe(listOf(rows));
});

it('repeats a question after its last repeat', () => {
  const rows = build([repeatable], [answer(3, 1)]);
  expect(listOf(repeatQuestion(rows, rows[1]))).toBe('3.0 3.1 3.2 +3.2');
});

it.each([
  ['CheckBox', { answerNumeric: 1 }, {}, true],
  ['Hazards/Risks - Select From', { answerText: 'Hose #v2 fitted' }, {}, 'Hose #v2 fitted'],
  ['Numeric', { answerNumeric: 3.14159 }, { precision: 2 }, '3.14'],
  ['Numeric', { answerNumeric: 3.14159 }, { precision: 0 }, 3.14159],
  ['Risk Matrix', { answerText: '3|4' }, {}, 12],
  ['Multi-Choice - Multi Select', { answerText: 'a|b' }, {}, 'a, b'],
  [
    'Action Control Measures - Select From',
    { answerText: '#v2|12:Gloves|0:Mask: full face' },
    {},
    'Gloves, Mask: full face',
  ],
  ['Maintenance Value', { answerText: '1', answerNumeric: 1234.5, unitName: 'kg' }, {}, 'Fridge 1 - 1,234.5 kg'],
  ['Link to Completed Form', { answerText: 'Audit|Safety|5|' }, {}, ['Audit', 'Safety', '5', '']],
  ['BTR', { answerText: '{"resourceName":"Soup","values":[{"value":63.5},{"value":64}]}' }, {}, 'Soup: 63.5°C, 64°C'],
  ['BTR', { answerText: 'not a reading' }, {}, 'not a reading'],
  ['BTR', { notes: 'probe broken' }, {}, undefined],
  ['CSH', { answerText: 'a|b' }, { conditionalAnswerType: 'Multi-Choice' }, 'a, b'],
  // types that only a newer app can edit
  ['Star Rating (1-10)', { answerNumeric: 7 }, { precision: 1 }, 7],
  ['Multi-Choice - Ranked', { answerText: 'a|b' }, {}, 'a, b'],
  ['Colour', { answerText: 'a|b' }, {}, 'a|b'],
])('shows an answer of type %s as people read it', (answerType, value, more, displayValue) => {
  const [row] = build(
    [question(1, answerType, { categoryId: 5, ...more })],
    [answer(1, 0, { answerTypeIdentifier: answerType, ...value })],
  );
  expect(row.answer?.displayValue).toEqual(displayValue);
});
