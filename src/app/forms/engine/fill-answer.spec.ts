import { expect, it } from 'vitest';
import { fillAnswer, withoutKeptParts } from './fill-answer';
import type { Answer, QuestionAndAnswer } from './form';

it.each([
  ['Food Items - Select From', { answerText: 'Gravy of the house', answerNumeric: 0 }],
  ['Staff List - Select From', { answerText: 'Sam Lee', answerNumeric: 9 }],
  ['Link to Completed Form', { answerText: 'Weekly clean|Cleaning|1746230400000|', answerNumeric: 3 }],
  ['Multi-Choice', { answerText: 'A choice of last year', answerNumeric: null }],
])('adds a photo to a %s answer that is in no list any more', (answerType, value) => {
  const photo = { value: 'photo.jpeg', tempId: 1 };
  const answer = { questionId: 1, ...value } as Answer;
  const row = { answerType } as QuestionAndAnswer;
  expect(fillAnswer({ attachments: [photo] }, answer, row, { equipment: [], staff: [] })).toMatchObject({
    ...value,
    tempAttachments: [photo],
  });
});

it.each([
  ['stands beside a note', 4.5, 'Door was open', 7.5],
  ['is replaced by a new one', 5, 'Door was open', 5],
  ['is replaced by the former one that is given again', 4.5, undefined, 4.5],
])('a reading that a colleague has changed while its editor was open %s', (_, value, notes, expected) => {
  const rowWith = (answerNumeric: number) =>
    ({ answerType: 'Numeric', answer: { questionId: 1, answerNumeric, unitSymbol: '°C' } }) as QuestionAndAnswer;
  const [opened, current] = [rowWith(4.5), rowWith(7.5)];
  const sources = { equipment: [], staff: [] };
  const result = { value, unitSymbol: '°C', notes, attachments: [] };
  const changes = withoutKeptParts(result, opened, current, sources);
  expect(fillAnswer(changes, current.answer!, current, sources)).toMatchObject({
    answerNumeric: expected,
    notes,
  });
});

it('takes the unit away with the item of equipment that had it', () => {
  const answer = { questionId: 1, answerText: '7', answerNumeric: 120, unitName: 'hours' } as Answer;
  const row = { answerType: 'Maintenance Value' } as QuestionAndAnswer;
  const result = { value: 40, answerText: '8', unitSymbol: '', unitName: '', attachments: [] };
  expect(fillAnswer(result, answer, row, { equipment: [], staff: [] })).toMatchObject({
    answerText: '8',
    unitName: '',
  });
});

it('lets the note stand that a colleague has changed while a photo was added', () => {
  const rowWith = (notes: string) =>
    ({ answerType: 'Numeric', answer: { questionId: 1, answerNumeric: 7.5, notes } }) as QuestionAndAnswer;
  const [opened, current] = [rowWith('Door was open'), rowWith('Seal is torn')];
  const sources = { equipment: [], staff: [] };
  const result = { value: 7.5, notes: 'Door was open', attachments: [{ value: 'photo.jpeg', tempId: 1 }] };
  const changes = withoutKeptParts(result, opened, current, sources);
  expect(fillAnswer(changes, current.answer!, current, sources).notes).toBe('Seal is torn');
});
