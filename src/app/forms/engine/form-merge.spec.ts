import { expect, it } from 'vitest';
import type { Answer, FormInstance, Question } from './form';
import { describeOthers, mergeForm } from './form-merge';

const answer = (values: Partial<Answer>): Answer => ({ questionId: 1, repeatId: 0, ...values });

const tom = { lastModifiedByStaffId: 5, staffInitials: 'TM', staffName: 'Tom Moss' };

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

const [early, late] = [1000, 2000];
const given: Partial<Answer> = { standing: 'given', whenLastModifiedInMobile: early };
const signed = { isSignedHere: true, isComplete: true, lastModifiedByStaffId: 4, whenLastModifiedInMobile: late };
it.each<[string, Partial<FormInstance>, number, number]>([
  ['was finished again later', { leftOut: [] }, 4, late],
  ['was signed where nobody knew of that', {}, 5, early + 1],
  ['was finished here before', { isSavedOffline: true, whenLastModifiedInMobile: early }, 5, early + 1],
  ['was signed as a draft', { isComplete: false }, 5, early + 1],
  ['got another answer', { isSignedHere: false }, 5, early + 1],
  ['got the initials that were missing', { leftOut: [], answers: [answer(given)] }, 5, early + 1],
  ['got a note', { actionRequired: 'new | 25 12 2026 10:30 Ana', notesBefore: [''] }, 4, late],
  ['holds a later answer of whoever signs it', { lastModifiedByStaffId: 6 }, 6, late],
  ['holds one of whoever signs it, as a draft', { isComplete: false, lastModifiedByStaffId: 6 }, 6, late],
  ['was corrected', { answers: [answer(given), answer({ whenLastModifiedInMobile: late })] }, 4, late],
])('names on a finished form that %s whoever finished it last, with the moment', (_, mine, name, moment) => {
  const answers = [answer({ questionId: 2, lastModifiedByStaffId: 6, whenLastModifiedInMobile: late })];
  const theirs = form({ answers, isComplete: true, lastModifiedByStaffId: 5, whenLastModifiedInMobile: early + 1 });
  expect(mergeForm(form({ ...signed, ...mine }), theirs, [], () => true).instance).toMatchObject({
    lastModifiedByStaffId: name,
    whenLastModifiedInMobile: moment,
  });
});

it.each([
  { half: 'completes what was signed since', name: 5, moment: late },
  { half: 'completes what was signed before, where a third person has answered since', author: 6, name: 4 },
  { half: 'completes what nobody has signed', signer: null, author: null, name: 4 },
  { half: 'leaves a question open', isDone: false, name: 5, moment: late },
  { half: 'was whole there, where a colleague has signed a draft since', isComplete: true, name: 4 },
])('names who signed a form last, where one that waited on a phone $half', row => {
  const { author = 5, isComplete = false, isDone = true, moment = early, name, signer = 5 } = row;
  const mine = form({ ...signed, isComplete, isSavedOffline: true, whenLastModifiedInMobile: early });
  const answers = [answer({ lastModifiedByStaffId: author, whenLastModifiedInMobile: late })];
  const theirs = form({ answers, lastModifiedByStaffId: signer, whenLastModifiedInMobile: late });
  expect(mergeForm(mine, theirs, [], () => isDone).instance).toMatchObject({
    lastModifiedByStaffId: name,
    whenLastModifiedInMobile: moment,
  });
});

it('leaves to others what they did to the form, and names their answers that stand', () => {
  const theirs = form({
    isComplete: true,
    createdByStaffId: 5,
    siteId: 2,
    siteName: 'Wynyard',
    workflowNumber: 8,
    saveHistory: '[{"whenSent":1,"deviceId":"a"},{"whenSent":2,"deviceId":"b"}]',
    answers: [answer({ answerText: 'b', ...tom }), answer({ questionId: 2, answerText: 'never shown' })],
  });
  const mine = form({
    isComplete: false,
    isSignedHere: false,
    createdByStaffId: 4,
    siteId: 1,
    siteName: 'Harbour Bridge',
    saveHistory: '[{"whenSent":1,"deviceId":"a"},{"whenSent":3,"deviceId":"a"}]',
    answers: [answer({ answerText: 'a', standing: 'given' }), answer({ questionId: 3, isFromServer: true })],
  });
  const { instance, others } = mergeForm(mine, theirs);
  expect(instance).toMatchObject({ isComplete: true, createdByStaffId: 5, workflowNumber: 8, answers: [] });
  expect(instance).toMatchObject({ siteId: 2, siteName: 'Wynyard' });
  expect(JSON.parse(instance.saveHistory!).map(({ whenSent }: { whenSent: number }) => whenSent)).toEqual([1, 2, 3]);
  const questions = [{ questionId: 1, questionText: 'Are the exits clear?' } as Question];
  expect(describeOthers(others!, questions, { staff: null, equipment: null })).toContain(
    'Are the exits clear?\nTom Moss: b\nEntered here: a',
  );
});
