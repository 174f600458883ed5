import { expect, it } from 'vitest';
import type { Answer, FormInstance } from './form';
import { changedPartsOf, mergeAnswer, mergeForm } from './form-merge';

type Values = Partial<Answer>;
const answer = (values: Values): Answer => ({ questionId: 1, repeatId: 0, ...values });

const ana = { lastModifiedByStaffId: 4, staffInitials: 'AB' };
const tom = { lastModifiedByStaffId: 5, staffInitials: 'TM' };
const reason = { answerTypeIdentifier: 'Yes/No + Reason' };

it.each<[string, Values, Values | undefined, Values | undefined]>([
  [
    'a new value over a signed one',
    { answerText: 'b', ...ana },
    { answerText: 'a', ...tom },
    { answerText: 'b', ...ana },
  ],
  ['what is emptied', { answerText: '' }, { answerText: 'a' }, { answerText: '' }],
  [
    'a value under the note of a colleague',
    { answerText: 'b', notes: 'old', changedParts: ['value'] },
    { answerText: 'a', notes: 'theirs' },
    { answerText: 'b', notes: 'theirs' },
  ],
  [
    'a note on the value of a colleague',
    { answerText: 'a', notes: 'mine', changedParts: ['notes'] },
    { answerText: 'c', unitName: 'kg' },
    { answerText: 'c', unitName: 'kg', notes: 'mine' },
  ],
  [
    'no reason for a value that no longer stands',
    { ...reason, answerText: 'Yes', changedParts: ['value'] },
    { ...reason, answerText: 'No', notes: 'broken' },
    { answerText: 'Yes', notes: '' },
  ],
  [
    'the files of both, without those that were removed',
    {
      changedParts: [],
      attachments: [{ attachmentId: 1 }, { attachmentId: 2 }, { attachmentId: 4, isAddedHere: true }],
      attachmentToDelete: [{ attachmentId: 1 }],
    },
    { attachments: [{ attachmentId: 1 }, { attachmentId: 3 }] },
    { attachments: [{ attachmentId: 3 }, { attachmentId: 4, isAddedHere: true }] },
  ],
  [
    'the own signature under what was given here, whoever signed it',
    { standing: 'given', answerText: 'a', ...ana },
    { answerText: 'a', notes: 'theirs', ...tom },
    { answerText: 'a', notes: 'theirs', ...ana },
  ],
  ['nothing over a newer value', { standing: 'given', answerText: 'a', ...ana }, { answerText: 'b' }, undefined],
  ['a signature for a colleague', { standing: 'shown', answerText: 'a', ...ana }, { answerText: 'a' }, ana],
  ['none where one stands', { standing: 'shown', answerText: 'a', ...ana }, { answerText: 'a', ...tom }, undefined],
  [
    'none for a note nobody saw',
    { standing: 'shown', answerText: 'a', ...ana },
    { answerText: 'a', notes: 'b' },
    undefined,
  ],
  ['an automatic answer', { standing: 'automatic', answerNumeric: 7 }, undefined, { answerNumeric: 7 }],
  ['none over a given one', { standing: 'automatic', answerNumeric: 7 }, { answerNumeric: 5 }, undefined],
])('sends %s', (_, mine, theirs, sent) => {
  const merged = mergeAnswer(answer(mine), theirs && answer({ answerId: 9, ...theirs }));
  if (sent) expect(merged).toMatchObject(theirs ? { answerId: 9, ...sent } : sent);
  else expect(merged).toBeUndefined();
});

it('tells which parts of an answer were changed', () => {
  const former = answer({ answerText: 'a', notes: 'b' });
  expect(changedPartsOf(null, answer({ answerText: 'a' }))).toEqual(['value']);
  expect(changedPartsOf(former, { ...former, notes: '' })).toEqual(['notes']);
  expect(changedPartsOf(former, { ...former, answerText: 'c', notes: 'd' })).toEqual(['value', 'notes']);
  expect(changedPartsOf(former, { ...former })).toEqual(['value']);
  expect(changedPartsOf(former, { ...former, tempAttachments: [{ value: 'photo' }] })).toEqual([]);
});

const form = (fields: Partial<FormInstance>): FormInstance => ({ formId: 1, localId: 1, ...fields });

it.each<[string, Partial<FormInstance>, string | undefined, string]>([
  [
    'changed here',
    { actionRequired: 'new | 25 12 2026 10:30 Ana', notesBefore: ['old | 25 12 2026 10:30 Tom'] },
    'old | 25 12 2026 10:30 Tom',
    'new | 25 12 2026 10:30 Ana',
  ],
  [
    'changed after it was signed',
    { actionRequired: 'new | 25 12 2026 10:30 Ana', notesBefore: ['', 'old | 25 12 2026 10:30 Ana'] },
    'old',
    'new | 25 12 2026 10:30 Ana',
  ],
  ['changed there', { actionRequired: 'old' }, 'new | 25 12 2026 10:30 Tom', 'new | 25 12 2026 10:30 Tom'],
  [
    'changed on both sides',
    { actionRequired: 'mine | 25 12 2026 10:30 Ana', notesBefore: [''] },
    'theirs | 25 12 2026 10:30 Tom',
    'theirs\nmine | 25 12 2026 10:30 Ana',
  ],
  [
    "that is part of a colleague's",
    { actionRequired: 'ok | 25 12 2026 10:30 Ana', notesBefore: [''] },
    'not ok | 25 12 2026 10:30 Tom',
    'not ok\nok | 25 12 2026 10:30 Ana',
  ],
  [
    'that arrived before',
    { actionRequired: 'mine | 25 12 2026 10:30 Ana', notesBefore: [''] },
    'theirs\nmine | 25 12 2026 10:30 Ana',
    'theirs\nmine | 25 12 2026 10:30 Ana',
  ],
  [
    'with a "|" on both sides',
    { actionRequired: 'mine | 25 12 2026 10:30 Ana', notesBefore: [''] },
    'left | right | 25 12 2026 10:30 Tom',
    'left | right\nmine | 25 12 2026 10:30 Ana',
  ],
  ['signed now', { actionRequired: 'mine | 25 12 2026 10:30 Ana' }, 'mine', 'mine | 25 12 2026 10:30 Ana'],
])('keeps a note %s', (_, mine, theirs, note) => {
  expect(mergeForm(form(mine), form({ actionRequired: theirs })).instance.actionRequired).toBe(note);
});

it('leaves to others what they did to the form, and names their answers that stand', () => {
  const theirs = form({
    isComplete: true,
    createdByStaffId: 5,
    workflowNumber: 8,
    saveHistory: '[{"whenSent":1,"deviceId":"a"},{"whenSent":2,"deviceId":"b"}]',
    answers: [answer({ answerText: 'b', ...tom }), answer({ questionId: 2, answerText: 'never shown' })],
  });
  const mine = form({
    isComplete: false,
    isSignedHere: false,
    createdByStaffId: 4,
    saveHistory: '[{"whenSent":1,"deviceId":"a"},{"whenSent":3,"deviceId":"a"}]',
    answers: [answer({ answerText: 'a', standing: 'given' }), answer({ questionId: 3, isFromServer: true })],
  });
  const { instance, others } = mergeForm(mine, theirs);
  expect(instance).toMatchObject({ isComplete: true, createdByStaffId: 5, workflowNumber: 8, answers: [] });
  expect(JSON.parse(instance.saveHistory!).map(({ whenSent }: { whenSent: number }) => whenSent)).toEqual([1, 2, 3]);
  expect(others?.answers).toMatchObject([{ answerText: 'b' }]);
});
