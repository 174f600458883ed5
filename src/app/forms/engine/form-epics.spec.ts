import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import dayjs from 'dayjs';
import { defer, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { LoginActions } from '../../signin/login-actions';
import type { Site } from '../../sites/site';
import { SiteActions } from '../../sites/site-actions';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../../testing/stand-ins';
import type { Form, FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormEpics } from './form-epics';
import { TodoListEpics } from './todo-list-epics';

const bridge = { siteId: 1 } as Site;
const depot = { siteId: 2 } as Site;
const checklist: Form = {
  formId: 6,
  initialFormId: 6,
  name: 'Site walk',
  questions: [],
  isCheckList: true,
  formFrequencyIdentifier: 'Daily',
};
const today = dayjs().format('YYYY-MM-DD');
const instance = (localId: number, more: Partial<FormInstance> = {}) =>
  ({
    formInstanceId: localId,
    localId,
    formId: 6,
    initialFormId: 6,
    siteId: 1,
    organisationId: 3,
    answerDate: String(Date.now()),
    ...more,
  }) as FormInstance;

let store: AppStore;
let formActions: FormActions;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const { loadFormInstanceList, loadFormList, loadFormInstancesForPeriod, loadPinnedFormList, emptyPinnedFormList } =
    TestBed.inject(FormEpics);
  const { configureSiteInductionForm } = TestBed.inject(TodoListEpics);
  formActions = TestBed.inject(FormActions);
  store = openStore(
    loadFormInstanceList,
    loadFormList,
    loadFormInstancesForPeriod,
    loadPinnedFormList,
    emptyPinnedFormList,
    configureSiteInductionForm,
  );
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 1, staffId: 40 } } as never);
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as never);
  const organisation = { organisationId: 3, startOfWeekDay: 1, useScheduledFormsInTeamMode: true };
  store.dispatch({
    type: 'ORGANISATION_DETAIL_LOADED',
    organisationDetails: { organisation, resourceCategories: [] },
  } as never);
  TestBed.inject(AppActions).setCurrentDate(today);
  TestBed.inject(AppActions).setSelectedDate(today);
  selectSite(bridge);
});

/** As the handlers of the site do. */
const selectSite = (site: Site) => {
  TestBed.inject(SiteActions).selectSite(site);
  store.dispatch(TestBed.inject(SiteActions).siteSelected(site));
};
const loadPeriod = () => {
  store.dispatch(formActions.availableFormListLoaded([checklist]));
  formActions.loadFormInstanceForPeriod('All', [checklist], null);
  return settled();
};
const slot = () => store.getState().formState.scheduledForms.daily[0];

const PERIODS = '/api/formInstances/formInstancesForPeriods';

it.each([
  ['there is no network', () => setOnline(false)],
  ['the server refuses', () => (server.replies[PERIODS] = throwError(() => new HttpErrorResponse({ status: 500 })))],
  ['the server is under maintenance', () => (server.replies[PERIODS] = of(null))],
])('fills the checklists from the device when %s', async (_, prepare) => {
  device.stored['formInstances'] = [instance(21), instance(22, { siteId: 2 })];
  prepare();
  await loadPeriod();
  expect(slot().formInstanceId).toBe(21);
  expect(store.getState().formState.formInstances).toHaveLength(1);
  expect(device.stored['formInstances']).toHaveLength(2);
});

it('shows what waits on the device instead of the server’s copy, and what the server does not know yet', async () => {
  const waiting = [
    instance(5, { formInstanceId: 21, isComplete: true, isSavedOffline: true }),
    instance(6, { formInstanceId: null, formId: 7, initialFormId: 7 }),
  ];
  TestBed.inject(AppActions).setOfflineData(waiting);
  server.replies[PERIODS] = of([{ ...instance(21), localId: undefined, localid: 400 }]);
  await loadPeriod();
  expect(store.getState().formState.formInstances).toEqual(waiting);
  expect(slot().isComplete).toBe(true);
});

it('gives up what loads for a site or a day that is no longer selected', async () => {
  const late = new Subject<unknown>();
  server.replies[PERIODS] = late;
  for (const leave of [
    () => selectSite(depot),
    () => TestBed.inject(AppActions).setSelectedDate('2026-01-05'),
    () => TestBed.inject(LoginActions).logout(false),
  ]) {
    await loadPeriod();
    expect(late.observed).toBe(true);
    leave();
    expect(late.observed).toBe(false);
  }
  expect(store.getState().formState.isLoadingData.loadingFormInstances).toBe(false);
});

it('asks for no forms of all sites while the first one is about to be selected', async () => {
  const siteActions = TestBed.inject(SiteActions);
  const late = new Subject<unknown>();
  server.replies[PERIODS] = late;
  for (const { end, isAsking } of [
    { end: () => selectSite(depot), isAsking: false },
    { end: () => store.dispatch(siteActions.siteLoadError('No site available')), isAsking: true },
  ]) {
    store.dispatch(siteActions.siteSelected(null));
    siteActions.loadSiteList(3);
    await loadPeriod();
    expect(late.observed).toBe(false);
    end();
    await settled();
    expect(late.observed).toBe(isAsking);
  }
});

it('lists the available forms, keeps them, and loads what fills them', async () => {
  server.replies['/api/forms/organisation/3'] = of([{ ...checklist, timesOfDay: '9:00 AM,1:00 PM' }]);
  server.replies[PERIODS] = of([instance(21)]);
  formActions.loadAvailableFormList(3);
  await settled();
  expect(store.getState().formState.availableForms).toHaveLength(2);
  expect(slot().formInstanceId).toBe(21);
  expect(device.stored['forms']).toHaveLength(1);
});

it('shows what the device has of today, then what the server says', async () => {
  const yesterday = String(+dayjs().subtract(1, 'day'));
  device.stored = { forms: [checklist], formInstances: [instance(21), instance(20, { answerDate: yesterday })] };
  const [forms, periods] = [new Subject<unknown>(), new Subject<unknown>()];
  server.replies = { '/api/forms/organisation/3': forms, [PERIODS]: periods };
  formActions.loadAvailableFormList(3);
  await settled();
  const { formState, showLoadingStatus } = store.getState();
  expect(formState.formInstances).toMatchObject([{ formInstanceId: 21 }]);
  expect([slot().formInstanceId, showLoadingStatus]).toEqual([21, false]);

  TestBed.inject(AppActions).showLoading();
  forms.next([{ ...checklist, name: 'Site walk, renewed' }]);
  periods.next([instance(21, { isComplete: true })]);
  await settled();
  expect(slot()).toMatchObject({ isComplete: true, form: { name: 'Site walk, renewed' } });
  expect(server.requests.filter(request => request.startsWith(PERIODS))).toHaveLength(1);
  // it is somebody else's
  expect(store.getState().showLoadingStatus).toBe(true);
});

it('changes nothing when the server has no news', async () => {
  const done = instance(21);
  server.replies = {
    '/api/forms/organisation/3': of([checklist]),
    [PERIODS]: defer(() => of([structuredClone(done)])),
  };
  formActions.loadAvailableFormList(3);
  await settled();
  const { formState } = store.getState();
  server.replies['/api/forms/organisation/3'] = of([structuredClone(checklist)]);
  formActions.loadAvailableFormList(3);
  formActions.loadFormInstanceForPeriod('All', [checklist], bridge);
  await settled();
  const { availableForms, formInstances, scheduledForms } = store.getState().formState;
  expect(availableForms).toBe(formState.availableForms);
  expect(formInstances).toBe(formState.formInstances);
  expect(scheduledForms).toBe(formState.scheduledForms);
});

it('does not take the forms that wait on the device for the list of the day', async () => {
  server.replies[PERIODS] = new Subject();
  await loadPeriod();
  formActions.formInstanceListLoaded([instance(5, { formInstanceId: null, isSavedOffline: true })], true);
  expect(slot()).toBeUndefined();
});

it('still loads a list while it shows the copy on the device', async () => {
  device.stored['formInstances'] = [instance(21)];
  const reply = new Subject<unknown>();
  server.replies['/api/formInstances'] = reply;
  const day = dayjs(today);
  formActions.loadFormInstanceList(String(+day.startOf('day')), String(+day.endOf('day')), 3, 6, null, null, null);
  await settled();
  const { formInstances, isLoadingData } = store.getState().formState;
  expect([formInstances?.length, isLoadingData.loadingFormInstances]).toEqual([1, true]);
  reply.next([]);
  reply.complete();
  await settled();
  expect(store.getState().formState.isLoadingData.loadingFormInstances).toBe(false);
});

it('keeps the forms to link to while the server cannot list them anew', async () => {
  const [start, end] = ['0', String(Date.now())];
  const load = () => formActions.loadFormInstanceList(start, end, 3, null, null, null, null, 2);
  device.stored['formInstances'] = [instance(21)];
  server.replies['/api/formInstances'] = of([instance(21), instance(22)]);
  load();
  await settled();
  setOnline(false);
  load();
  await settled();
  expect(store.getState().formState.formInstancesCompact).toHaveLength(2);
});

it('says that there are no forms', async () => {
  server.replies['/api/forms/organisation/3'] = throwError(() => new HttpErrorResponse({ status: 500 }));
  formActions.loadAvailableFormList(3);
  await settled();
  const { alertMessage, formState, showLoadingStatus } = store.getState();
  expect(alertMessage).toBe('Looks like there is a communication problem. Please try again later.');
  expect([formState.isLoadingData.loadingForms, showLoadingStatus]).toEqual([false, false]);
});

it('answers a site’s pinned forms and induction from the device only where they are that site’s', async () => {
  setOnline(false);
  device.stored['pinnedFIList'] = [instance(31), instance(32, { siteId: 2 })];
  device.stored['latestSiteInduction'] = instance(33, { siteId: 2 });
  formActions.loadPinnedFormList(1, '6');
  formActions.configureSiteInduction(1);
  await settled();
  expect(store.getState().formState.pinnedFormInstances).toMatchObject([{ formInstanceId: 31 }]);
  expect(store.getState().formState.siteInductionFormInstance).toBeNull();

  formActions.emptyPinnedFormList();
  await settled();
  expect(device.stored['pinnedFIList']).toHaveLength(2);
});
