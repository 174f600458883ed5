import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import { of, throwError } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import type { Form, FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { periodsOf } from '../forms/engine/instance-list';
import { getAnswerDateRange } from '../forms/engine/scheduled-forms';
import { Modals } from '../services/modals';
import { LoginActions } from '../signin/login-actions';
import type { Organisation, OrganisationDetails } from '../signin/organisation';
import { OrganisationActions } from '../signin/organisation-actions';
import type { User } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { OpenWork } from './open-work';

// at night, the app asks for which day a form is meant
vi.useFakeTimers({ now: new Date('2026-06-10T12:00'), toFake: ['Date'] });

const fridges = { formId: 6, initialFormId: 6, name: 'Fridges', isCheckList: true, questions: [] } as unknown as Form;
const today = dayjs().format('YYYY-MM-DD');
const instance = (formInstanceId: number, when = dayjs()) =>
  ({ formInstanceId, localId: formInstanceId, formId: 6, initialFormId: 6, answerDate: String(+when) }) as FormInstance;

const open = vi.fn();
const navigateForward = vi.fn();

function showChecklists(form: Partial<Form> = {}) {
  vi.resetAllMocks();
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: Modals, useValue: { open } },
      { provide: NavController, useValue: { navigateForward } },
    ],
  });
  const store = openStore();
  TestBed.inject(AppActions).setCurrentDate(today);
  TestBed.inject(AppActions).setSelectedDate(today);
  const slots = ['9:30 AM', '2:00 PM', '8:00 PM'].map(timesOfDay => ({ ...fridges, ...form, timesOfDay }));
  const forms = slots.map(slot => ({ formFrequencyIdentifier: 'Daily', ...slot }));
  store.dispatch(TestBed.inject(FormActions).availableFormListLoaded(forms));
  const wanted = { organisationId: 1, range: getAnswerDateRange(today), weeklyFormIds: [], monthlyFormIds: [] };
  TestBed.inject(FormActions).formInstanceListLoaded(
    [{ ...instance(21, dayjs().startOf('day').add(1, 'second')), createdByStaffId: 5 }],
    false,
    periodsOf(wanted, 'server'),
  );
  const { mock } = vi.spyOn(TestBed.inject(FormActions), 'openFormAndInstance');
  return {
    scheduled: () => store.getState().formState.scheduledForms,
    openedForms: () =>
      mock.calls.map(([{ formId, formInstanceId, timesOfDay, forceFormInstanceLoad }]) => [
        formId,
        formInstanceId,
        timesOfDay,
        forceFormInstanceLoad,
      ]),
  };
}

it.each([
  ['the next one, where a colleague has begun another since', '8:00 PM', [22], null, '8:00 PM'],
  ['that one, where a colleague has begun it since', '2:00 PM', [22], 22, '2:00 PM'],
  ['the finished one, where all are done by now', '8:00 PM', [22, 23], 23, '8:00 PM'],
  ['the earliest, where nobody has begun any', '8:00 PM', [], null, '2:00 PM'],
])('opens of a checklist with several times %s', async (_, tapped, begunSince, expected, time) => {
  const { openedForms, scheduled } = showChecklists();
  const yesterday = instance(20, dayjs().subtract(1, 'day'));
  server.replies['/api/formInstances'] = of([yesterday, instance(21), ...begunSince.map(id => instance(id))]);
  const slot = scheduled().daily.find(({ form }) => form.timesOfDay === tapped)!;
  const openWork = TestBed.inject(OpenWork);
  await Promise.all([openWork.openSharedForm(slot, 'daily'), openWork.openSharedForm(slot, 'daily')]);
  expect(openedForms()).toEqual([[6, expected, time, expected !== null]]);
  expect(scheduled().daily.flatMap(({ formInstanceId }) => formInstanceId ?? [])).toEqual([21, ...begunSince]);
});

it.each([
  ['in a team', true, {}, 22],
  ['alone', false, {}, null],
  ['in a team, for a quiz', true, { formPurpose: 'Quiz' }, null],
])('goes on with what a colleague has begun: %s', async (_, useScheduledFormsInTeamMode, form, expected) => {
  const { openedForms, scheduled } = showChecklists(form);
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 1, staffId: 5 } as User);
  const organisation = { useScheduledFormsInTeamMode } as Organisation;
  TestBed.inject(AppStore).dispatch(
    TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as OrganisationDetails),
  );
  server.replies['/api/formInstances'] = of([instance(21), instance(22)]);
  await TestBed.inject(OpenWork).openOrFindEmptyForm(scheduled().daily[1], 'daily');
  expect(openedForms()).toEqual([[6, expected, '2:00 PM', expected !== null]]);
});

it('opens a new one when the server does not say what others do', async () => {
  const { openedForms, scheduled } = showChecklists();
  server.reply$ = throwError(() => new HttpErrorResponse({ status: 500 }));
  await TestBed.inject(OpenWork).openSharedForm(scheduled().daily[1], 'daily');
  expect(openedForms()).toEqual([[6, null, '2:00 PM', false]]);
});

it('opens what somebody wrote in confidence only with their PIN', async () => {
  const { openedForms, scheduled } = showChecklists({ formCategory: 'Training' });
  const openWork = TestBed.inject(OpenWork);
  open.mockResolvedValue({});
  await openWork.openSharedForm(scheduled().daily[0], 'daily');
  expect(openedForms()).toEqual([]);
  open.mockResolvedValue({ data: { staffId: 3, roleId: 2 } });
  await openWork.openSharedForm(scheduled().daily[0], 'daily');
  expect(openedForms()).toHaveLength(1);
});

it('opens a register as everybody has left it, or the copy that has not gone up yet', async () => {
  showChecklists();
  const { mock } = vi.spyOn(TestBed.inject(FormActions), 'openFormAndInstance');
  const register = { ...instance(30), pinnedInstance: true, siteId: 3 };
  const newest = { ...register, formInstanceId: 31, answers: [{ questionId: 1, repeatId: 0, answerText: 'Red' }] };
  server.replies['/api/formInstances/latest'] = of([newest]);
  await TestBed.inject(OpenWork).openPinnedForm(register);
  expect(server.requests).toContain('/api/formInstances/latest?siteId=3&pinned=6');
  expect(mock.lastCall![0].pinnedFormInstance!.answers).toMatchObject([{ answerText: 'Red', answerId: null }]);
  const waiting = { ...register, formInstanceId: null, localId: 5, isRegisterCopy: true, isSavedOffline: true };
  TestBed.inject(AppActions).setOfflineData([waiting]);
  await TestBed.inject(OpenWork).openPinnedForm(register);
  const { formInstanceId, pinnedFormInstance } = mock.lastCall![0];
  expect([formInstanceId, pinnedFormInstance]).toEqual([5, undefined]);
});
