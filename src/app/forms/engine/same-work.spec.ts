import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, holdState, server } from '../../../testing/stand-ins';
import { Configuration } from '../../store/configuration';
import type { Answer, FormInstance } from './form';
import { SameWork } from './same-work';

const at = (time: string) => +new Date(`2026-03-02T${time}`);
const begun = (time: string, more: object) =>
  ({ formId: 1, initialFormId: 1, answerDate: `${at(time)}`, whenCreatedInMobile: at(time), ...more }) as FormInstance;

function startSameWork(timesOfDay: string[] = ['9:30 AM']): SameWork {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const availableForms = timesOfDay.map(timesOfDay => ({ formId: 1, initialFormId: 1, timesOfDay }));
  holdState({ formState: { availableForms }, networkStatus: true, userState: {} });
  return TestBed.inject(SameWork);
}

/** The record with which a new form goes on. */
const find = (sameWork: SameWork, instance: FormInstance) =>
  firstValueFrom(sameWork.load(instance, 1000)).then(record => record?.formInstanceId);

it('goes on with what a colleague has begun where there are no sites, whichever way the server says so', async () => {
  server.replies['/api/formInstances'] = of([begun('09:00', { formInstanceId: 9, localId: 5, siteId: null })]);
  expect(await find(startSameWork(), begun('09:10', { duePeriod: 'daily', localId: 7 }))).toBe(9);
});

it.each([
  ['not with that of the morning', '09:32', '14:05', undefined],
  ['with that of the afternoon', '14:01', '14:05', 9],
  ['with the last one after midnight', '17:50', '23:59', 9],
])('of a check that is due three times a day, goes on %s', async (_, theirs, mine, expected) => {
  const timesOfDay = '9:30 AM';
  server.replies['/api/formInstances'] = of([begun(theirs, { formInstanceId: 9, localId: 5, timesOfDay })]);
  // what is begun at night for the day before counts for its last minute
  const whenCreatedInMobile = mine === '23:59' ? at(mine) + 21 * 60_000 : at(mine);
  const instance = begun(mine, { duePeriod: 'daily', localId: 7, timesOfDay, whenCreatedInMobile });
  expect(await find(startSameWork(['9:30 AM', '2:00 PM', '6:00 PM']), instance)).toBe(expected);
});

it('tells a new form from one that has gone on with a colleague’s, and had the same local id', async () => {
  const theirs = begun('09:00', { formInstanceId: 9, localId: 5 });
  server.replies = { '/api/formInstances': of([]), '/api/formInstances/detail': of(theirs) };
  const sameWork = startSameWork();
  const [mine, next] = ['09:10', '11:00'].map(time => begun(time, { duePeriod: 'daily', localId: 7 }));
  sameWork.join(mine, theirs);
  expect(await Promise.all([mine, next].map(form => find(sameWork, form)))).toEqual([9, undefined]);
});

const answer = (answerText: string, more = {}): Answer => ({ questionId: 1, repeatId: 0, answerText, ...more });
const given = { changedFrom: [{ answerText: null, additions: [] }], changedParts: ['value'] };

it.each([
  ['its own record, whose reply was lost, also after a colleague has changed it', { localId: 7 }, 'A', 9],
  ['no colleague’s who has answered otherwise', { localId: 5, whenCreatedInMobile: at('09:00') }, 'A', undefined],
  ['a colleague’s', { localId: 5, whenCreatedInMobile: at('09:00') }, 'B', 9],
  ['none of another site', { localId: 5, whenCreatedInMobile: at('09:00'), siteId: 4 }, 'B', undefined],
])('goes on with %s, for a task that waited offline', async (_, theirs, answerText, expected) => {
  const record = begun('09:10', { formInstanceId: 9, siteId: 3, answers: [answer(answerText)], ...theirs });
  server.replies = {
    '/api/tasks': of([{ bulletinId: 2, completedFormId: 1, completedFormInstanceId: 9 }]),
    '/api/formInstances/detail': of(record),
  };
  const task = { sourceTypeId: Configuration.ACTION_PARENT_TYPE_ID, sourceId: 2 };
  const answers = [answer('B', given)];
  const mine = begun('09:10', { ...task, answers, isSavedOffline: true, localId: 7, siteId: 3 });
  expect(await find(startSameWork(), mine)).toBe(expected);
});

const entry = {
  formId: 1,
  initialFormId: 1,
  formName: '',
  formCategory: '',
  status: 'To Do',
  assignee: 'First aiders',
};

it.each([
  ['once that has been begun', [{ ...entry, formInstanceId: 9, status: 'Draft' }], 9],
  ['and begins it where a colleague has added the same form', [entry, { ...entry, formInstanceId: 9 }], undefined],
])('goes on with the entry of a workflow %s', async (_, childDetails, expected) => {
  const former = { ...entry, formInstanceId: 8 };
  server.replies = {
    '/api/workflowContainer': of([{ workflowContainerId: 6, childDetails: [former, ...childDetails] }]),
    '/api/formInstances/detail': of(begun('09:00', { formInstanceId: 9, localId: 5 })),
  };
  const mine = begun('09:10', { followOn: { entry, known: [8, undefined] }, localId: 7, workflowContainerId: 6 });
  expect(await find(startSameWork(), mine)).toBe(expected);
});
