import { expect, it } from 'vitest';
import { Configuration } from '../../store/configuration';
import { changedPartsOf, givesWay, mergeAnswer, withChanges, withFormerChanges } from './answer-merge';
import type { Answer, Question, QuestionAndAnswer } from './form';

type Values = Partial<Answer>;
const answer = (values: Values): Answer => ({ questionId: 1, repeatId: 0, ...values });

const ana = { lastModifiedByStaffId: 4, staffInitials: 'AB' };
const tom = { lastModifiedByStaffId: 5, staffInitials: 'TM' };
const reason = { answerTypeIdentifier: 'Yes/No + Reason' };
const profile = (values: object) => ({
  answerTypeIdentifier: 'Temperature Profile',
  answerText: JSON.stringify({ profileStartTime: 1, ...values }),
});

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
    'a note on the value of a colleague, which stays theirs',
    { answerText: 'a', notes: 'mine', changedParts: ['notes'], ...ana },
    { answerText: 'c', unitName: 'kg', ...tom },
    { answerText: 'c', unitName: 'kg', notes: 'mine', ...tom },
  ],
  [
    'no reason for a value that no longer stands',
    { ...reason, answerText: 'Yes', changedParts: ['value'] },
    { ...reason, answerText: 'No', notes: 'broken' },
    { answerText: 'Yes', notes: '' },
  ],
  [
    'the end of a temperature profile, with the readings that it has by then',
    { ...profile({ values: [], cancelled: 9 }), changedParts: ['value'] },
    profile({ values: [4, 3] }),
    profile({ values: [4, 3], cancelled: 9 }),
  ],
  [
    'the same where a colleague has touched the answer',
    {
      ...profile({ values: [], cancelled: 9 }),
      changedParts: ['value'],
      changedFrom: [{ ...profile({ values: [] }), whenLastModifiedInMobile: 1000, additions: [] }],
      whenLastModifiedInMobile: 9000,
    },
    { ...profile({ values: [4, 3] }), whenLastModifiedInMobile: 5000 },
    profile({ values: [4, 3], cancelled: 9 }),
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
    'a photo once whose reply was lost, and none that was removed while it went up',
    {
      changedParts: [],
      attachments: [{ attachmentId: 6, fileName: 'a.jpeg', isAddedHere: true }],
      attachmentToDelete: [{ fileName: 'b.jpeg' }],
    },
    {
      attachments: [
        { attachmentId: 3 },
        { attachmentId: 4, fileName: 'a.jpeg' },
        { attachmentId: 5, fileName: 'b.jpeg' },
      ],
    },
    { attachments: [{ attachmentId: 3 }, { attachmentId: 4 }] },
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

const SECOND = 1000;
/** As its page has an answer after some changes, which are seconds apart. */
const changedOnPage = (seen: Values | undefined, changes: Values[]): Answer => {
  const rows = changes.reduce<{ answer?: Answer; isDirty: boolean }>(
    ({ answer: former, isDirty }, change, place) => {
      const changed = { ...(former ?? answer({})), ...change, whenLastModifiedInMobile: (place + 2) * SECOND };
      return { answer: withChanges({ answer: former, isDirty } as QuestionAndAnswer, changed), isDirty: true };
    },
    { answer: seen && answer({ whenLastModifiedInMobile: SECOND, ...seen }), isDirty: false },
  );
  return rows.answer!;
};
const no = { answerText: 'No', notes: 'broken', ...tom, whenLastModifiedInMobile: 60 * SECOND };

it.each<[string, Values | undefined, Values[], Values, Values | undefined, boolean]>([
  [
    'what was seen is changed',
    { answerText: 'a' },
    [{ answerText: 'b' }],
    { answerText: 'a' },
    { answerText: 'b' },
    false,
  ],
  ['an answer nobody saw stands', undefined, [{ answerText: 'Yes' }], no, undefined, true],
  ['one that replaced what was seen stands', { answerText: 'NA' }, [{ answerText: 'Yes' }], no, undefined, true],
  [
    'one that was given again stands',
    { ...no, whenLastModifiedInMobile: 1 },
    [{ answerText: 'Yes' }],
    no,
    undefined,
    true,
  ],
  [
    'one that stands for another reason stands',
    { ...no, ...reason, notes: 'Ben coughs', whenLastModifiedInMobile: 1 },
    [{ answerText: 'Yes' }],
    { ...no, ...reason, notes: 'Kim has a fever' },
    undefined,
    true,
  ],
  [
    'what was tried in between is no excuse',
    undefined,
    [{ answerText: 'No' }, { answerText: 'Yes' }],
    { ...no, notes: '' },
    undefined,
    true,
  ],
  [
    'a note alone gives no value again',
    { answerText: 'No' },
    [{ answerText: 'NA' }],
    no,
    { answerText: 'NA', notes: 'broken' },
    false,
  ],
  ['both agree', undefined, [{ answerText: 'No' }], no, undefined, false],
  [
    'both agree, and one signs',
    undefined,
    [{ answerText: 'No', ...ana }],
    { answerText: 'No', whenLastModifiedInMobile: 60 * SECOND },
    { answerText: 'No', ...ana },
    false,
  ],
  [
    'the own former value has arrived without a reply',
    undefined,
    [{ answerText: 'a' }, { answerText: 'b' }],
    { answerText: 'a', whenLastModifiedInMobile: 2 * SECOND },
    { answerText: 'b' },
    false,
  ],
  [
    'a note joins that of a new value',
    { answerText: 'Yes' },
    [{ notes: 'in the hall' }],
    no,
    { ...no, notes: 'broken\nin the hall', whenLastModifiedInMobile: 2 * SECOND },
    false,
  ],
  [
    'a photo goes up without its value',
    undefined,
    [{ answerText: 'Yes', notes: 'fine', attachments: [{ attachmentId: 4, isAddedHere: true }] }],
    { ...no, attachments: [{ attachmentId: 3 }] },
    { answerText: 'No', notes: 'broken', ...tom, attachments: [{ attachmentId: 3 }, { attachmentId: 4 }] },
    true,
  ],
  [
    'a time that was entered replaces an automatic one',
    { answerNumeric: 5, useSystemTime: true },
    [{ answerNumeric: 7, useSystemTime: false }],
    { answerNumeric: 6, useSystemTime: true, whenLastModifiedInMobile: 60 * SECOND },
    { answerNumeric: 7 },
    false,
  ],
])('compares with what its user saw: %s', (_, seen, changes, theirs, sent, hasGivenWay) => {
  const mine = changedOnPage(seen, changes);
  const held = answer({ whenLastModifiedInMobile: SECOND, ...theirs });
  const merged = mergeAnswer(mine, held);
  if (sent) expect(merged).toMatchObject(sent);
  else expect(merged).toBeUndefined();
  expect(givesWay(mine, held)).toBe(hasGivenWay);
});

const reading = (resourceName: string, ...dates: number[]) => ({
  answerTypeIdentifier: 'BTR',
  answerText: JSON.stringify({ resourceName, values: dates.map(date => ({ date, value: `${date}.0` })) }),
});

it.each([
  ['both lists, by their times', undefined, reading('Soup', 60, 59, 58), 'Soup: 62.0°C, 60.0°C, 58.0°C'],
  ['the highest alone', Configuration.HIGH_RECORD, reading('Soup', 60), 'Soup: 62.0°C'],
  ['the lowest alone', Configuration.LOW_RECORD, reading('Soup', 60), 'Soup: 60.0°C'],
])('keeps %s of what two probes have read', (_, probeRecordingMode, theirs, shown) => {
  // 59 was removed here
  const mine = changedOnPage(reading('Soup', 59, 58), [{ ...reading('Soup', 62, 58), notes: 'thick' }]);
  const held = answer({ ...theirs, notes: 'thin', whenLastModifiedInMobile: 60 * SECOND });
  const merged = mergeAnswer(mine, held, { probeRecordingMode } as Question);
  expect(merged).toMatchObject({ displayValue: shown, notes: 'thin\nthick' });
  expect(givesWay(mine, held)).toBe(false);
  expect(givesWay(mine, { ...held, ...reading('Stew', 60) })).toBe(true);
});

it('remembers a photo that has gone up while it was removed', () => {
  const photo = { value: 'file:///app/1.jpeg' };
  const waiting = answer({ attachments: [{ ...photo, attachmentId: 4, isAddedHere: true }, { attachmentId: 3 }] });
  const changed = withFormerChanges(waiting, answer({ attachments: [] }));
  expect(changed.attachmentToDelete).toMatchObject([{ attachmentId: 4 }]);
  expect(withFormerChanges(waiting, answer({ attachments: [photo] })).attachmentToDelete).toEqual([]);
});
