import { expect, it } from 'vitest';
import { fillAnswer } from './fill-answer';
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
