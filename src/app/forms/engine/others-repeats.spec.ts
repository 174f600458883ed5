import { expect, it } from 'vitest';
import type { Answer, Form, FormAndInstance, Question } from './form';
import { withRows, withSavedAnswers } from './form-and-instance';
import { findMovedRepeats, withMovedRepeats, withOthersRepeats } from './others-repeats';
import { buildQuestionList } from './question-list';
import { findRow } from './question-rows';
import { repeatSection } from './repeats';

const question = (questionId: number, more: Partial<Question> = {}): Question => ({
  questionId,
  sequence: questionId,
  questionText: '',
  answerType: 'Short Text',
  answerTypeId: 1,
  ...more,
});
const form = {
  questions: [
    question(1, { allowMultipleAnswers: true }),
    question(2, { answerType: 'Section', allowMultipleAnswers: true }),
    question(3, { isMandatory: true }),
    question(4),
    question(5, { answerType: 'Section' }),
    question(6),
  ],
} as Form;
const answer = (questionId: number, repeatId: number, more: Partial<Answer> = {}): Answer => ({
  questionId,
  repeatId,
  ...more,
});

const at = (seconds: number) => ({ whenLastModifiedInMobile: 1000 * seconds });
const nothing = { additions: [] };

it.each<[string, Answer[], Answer[], [number, number][]]>([
  ['a section that both have repeated', [answer(3, 1), answer(4, 1)], [answer(4, 1)], [[1, 2]]],
  [
    'two of them, past all others',
    [answer(3, 1), answer(3, 2)],
    [answer(3, 1), answer(3, 2)],
    [
      [1, 3],
      [2, 4],
    ],
  ],
  ['a question by itself', [answer(1, 1)], [answer(1, 1), answer(1, 2)], [[1, 3]]],
  ['none that is saved', [answer(3, 1, { answerId: 7 }), answer(4, 1)], [answer(3, 1)], []],
  [
    'none of a register that is saved, and answered on without a network',
    [answer(3, 1, { answerId: 7, standing: 'automatic' }), answer(4, 1)],
    [answer(3, 1)],
    [],
  ],
  [
    'one that a colleague has begun in the same second',
    [answer(3, 1, { answerText: 'South', whenLastModifiedInMobile: 11_918 })],
    [answer(3, 1, { answerText: 'North', whenLastModifiedInMobile: 11_000 })],
    [[1, 2]],
  ],
  ['one of a register that waits', [answer(3, 1, { standing: 'automatic' })], [answer(4, 1)], [[1, 2]]],
  ['none of another section', [answer(1, 1)], [answer(3, 1)], []],
  [
    'none that arrived without a reply, though it was changed since',
    [answer(3, 1, { whenLastModifiedInMobile: 9, changedFrom: [{ whenLastModifiedInMobile: 5, additions: [] }] })],
    [answer(3, 1, { whenLastModifiedInMobile: 5 })],
    [],
  ],
  [
    'none that arrived, though its first question was answered since',
    [
      answer(3, 1, { ...at(9), changedFrom: [nothing] }),
      answer(4, 1, { ...at(8), changedFrom: [{ ...at(5), additions: [] }], savedOver: [nothing] }),
    ],
    [answer(4, 1, at(5))],
    [],
  ],
])('moves %s', (_, mine, theirs, moved) => {
  for (const isRegisterCopy of [false, true]) {
    const repeats = findMovedRepeats(form, mine, theirs, { isRegisterCopy });
    expect(repeats.map(({ from, to }) => [from, to])).toEqual(moved);
  }
});

it('moves a saved repeat that a colleague has answered in the same moment only in the copy of a register', () => {
  const mine = [answer(3, 1, { ...at(10), answerId: 7, changedFrom: [nothing] })];
  const countOf = (isRegisterCopy: boolean) =>
    findMovedRepeats(form, mine, [answer(3, 1, at(12))], { isRegisterCopy }).length;
  expect([false, true].map(countOf)).toEqual([0, 1]);
});

const reading = (fridge: string, seconds: number) =>
  answer(6, 1, { answerTypeIdentifier: 'Equipment Category', answerText: fridge, ...at(seconds) });
it.each<[string, Answer[], Answer[], number]>([
  ['whose number a colleague has taken at the same time', [answer(1, 1, at(1))], [answer(1, 1, at(15))], 1],
  ['not where a colleague has corrected it later', [answer(1, 1, at(1))], [answer(1, 1, at(30))], 0],
  [
    'not where both have corrected it',
    [answer(1, 1, { ...at(60), changedFrom: [at(1)] as never })],
    [answer(1, 1, at(30))],
    0,
  ],
  [
    'not where both have answered another question of it',
    [answer(3, 1, at(60)), answer(4, 1, at(1))],
    [answer(3, 1, at(30)), answer(4, 1, at(1))],
    0,
  ],
  ['not for the reading of another fridge', [reading('2', 1), reading('1', 2)], [reading('1', 2), reading('2', 1)], 0],
])('moves a repeat that was added here, and saved, %s', (_, mine, theirs, count) => {
  const rows = mine.map(({ questionId }) => ({ ...question(questionId), repeatId: 1, addedAs: 1 }));
  const saved = mine.map((answer, index) => ({ ...answer, answerId: index + 1 }));
  expect(findMovedRepeats(form, saved, theirs, { rows })).toHaveLength(count);
});

it('shows the repeats of others as if the form had been opened with them', () => {
  const sources = { staff: null, equipment: null, equipmentSequences: null };
  const [own, others] = [[answer(3, 2)], [answer(1, 1), answer(4, 1), answer(3, 3)]];
  const open = (answers: Answer[]) => withRows({} as FormAndInstance, buildQuestionList(form, answers, sources));
  const shapeOf = ({ questionsAndAnswers, numMandatoryQuestions }: ReturnType<typeof withSavedAnswers>) => [
    numMandatoryQuestions,
    ...questionsAndAnswers.map(({ questionId, repeatId, lastRepeat }) => [questionId, repeatId, lastRepeat]),
  ];
  const shown = open(own);
  expect(shapeOf(withSavedAnswers(shown, shown, others, () => false))).toEqual(shapeOf(open([...own, ...others])));
});

it('finds a repeat that was added here after it has left its number to that of somebody else', () => {
  const rows = buildQuestionList(form, [answer(3, 0)], { staff: null, equipment: null, equipmentSequences: null });
  const settings = { selectedDate: null, preventAutoTimeAnswers: false, formCategory: null };
  const repeated = repeatSection(rows, rows[1], settings);
  const [edited] = repeated.filter(({ questionId, repeatId }) => questionId === 4 && repeatId === 1);
  const moved = [{ questionIds: [2, 3, 4], from: 1, to: 2 }];
  const { questionsAndAnswers } = withMovedRepeats({ questionsAndAnswers: repeated } as FormAndInstance, moved);
  expect(findRow(withOthersRepeats(questionsAndAnswers, [answer(4, 1)]), edited)?.repeatId).toBe(2);
});
