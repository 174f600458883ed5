import { TestBed } from '@angular/core/testing';
import { of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import type { Form, FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { FormOpening } from '../forms/engine/form-opening';
import { FormSaving } from '../forms/engine/form-saving';
import { FormService } from '../forms/engine/form-service';
import { FormsBeingSaved } from '../forms/engine/forms-being-saved';
import type { ListedPeriod } from '../forms/engine/listed-periods';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { Overlays } from '../services/overlays';
import { PositionService } from '../services/position-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { device, deviceAndServer, openStore, settled } from '../../testing/stand-ins';
import { CheckIn } from './check-in';
import { CheckInOutEpics } from './check-in-out-epics';
import { LoginActions } from '../signin/login-actions';
import { OrganisationActions } from '../signin/organisation-actions';
import type { Site } from './site';
import { SiteActions } from './site-actions';
import type { User } from '../signin/user';

const form = {
  formId: 9,
  initialFormId: 9,
  name: 'Check in',
  questions: [1, 2, 3, 4].map(questionId => ({ questionId, answerType: 'Numeric', answerTypeId: 2 })),
} as Form;
const sites = [
  { siteId: 1, name: 'Lab', latitude: -36.8, longitude: 174.7, distanceMetres: 25_000 },
  { siteId: 2, name: 'Depot' },
] as Site[];

let store: AppStore;
let formActions: FormActions;
let saved$: Subject<FormInstance>;
const getPosition = vi.fn();
const openForm = vi.fn();
const saveFormInstance = vi.fn((_: FormInstance) => saved$);
/** What a phone keeps until then. */
const keep = vi.fn();
const getLatest = vi.fn();
const retrieveForm = vi.fn();
let waiting: FormInstance[];
const visit = () => store.getState().formState.lastCheckInFormInstance;

function signIn(staffId: number | null): void {
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 8, staffId } as User);
}

function select(site: Site): void {
  store.dispatch(TestBed.inject(SiteActions).siteSelected(site));
}

beforeEach(() => {
  saved$ = new Subject();
  openForm.mockClear();
  saveFormInstance.mockClear();
  getLatest.mockReset();
  getLatest.mockReturnValue(of(null));
  getPosition.mockResolvedValue({ coords: { latitude: -36.8001, longitude: 174.7 } });
  waiting = [];
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: FormOpening, useValue: { open: openForm } },
      { provide: FormSaving, useValue: { saveFormInstance, send: saveFormInstance } },
      { provide: FormsBeingSaved, useValue: { keep, inTurn: (_: FormInstance, save: () => unknown) => save() } },
      {
        provide: FormService,
        useValue: { getLatestFormInstancesForForm: getLatest, retrieveCheckInOutFormDetail: retrieveForm },
      },
      { provide: Overlays, useValue: { closeAll: async () => true } },
      { provide: WaitingForms, useValue: { load: async () => waiting } },
    ],
  });
  vi.spyOn(TestBed.inject(PositionService), 'getPosition').mockImplementation(getPosition);
  const epics = TestBed.inject(CheckInOutEpics);
  store = openStore(
    epics.loadCheckInForm,
    epics.checkInOrOut,
    epics.loadCheckInFormInstances,
    epics.followOtherDevices,
    epics.presentPreStartForm,
    epics.followCheckInForm,
  );
  formActions = TestBed.inject(FormActions);
  signIn(80);
  const organisation = { organisationId: 7, ianaTimezone: 'Pacific/Auckland', useCheckInFeature: true };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
  store.dispatch(TestBed.inject(SiteActions).siteListLoaded(sites));
  store.dispatch(formActions.checkInFormLoaded(form));
  select(sites[0]);
});

it('completes the visit that was begun, once, wherever the user has turned to since', async () => {
  const tapped = Date.now();
  const checkIn = TestBed.inject(CheckIn);
  void checkIn.checkIn();
  void checkIn.checkIn();
  await settled();
  expect(saveFormInstance).toHaveBeenCalledOnce();
  const begun = saveFormInstance.mock.lastCall![0];
  expect(begun).toMatchObject({ siteId: 1, siteName: 'Lab', createdByStaffId: 80 });
  saved$.next({ ...begun, formInstanceId: 5 });
  saved$.complete();

  select(sites[1]);
  getPosition.mockResolvedValue(null);
  checkIn.checkOut();
  // the app may be closed before the phone knows where it is
  expect(keep).toHaveBeenCalledWith(expect.objectContaining({ formInstanceId: 5, isComplete: true }));
  await settled();
  const ended = saveFormInstance.mock.lastCall![0];
  expect(ended).toMatchObject({ formInstanceId: 5, siteId: 1, isComplete: true });
  expect(ended.answers!.map(({ questionId, unitSymbol }) => [questionId, unitSymbol])).toEqual([
    [1, undefined],
    [2, 'm'],
    [3, undefined],
    [4, 'm'],
  ]);
  // as far as the device is now, not as it was when the sites were listed
  expect(ended.answers!.map(({ answerNumeric }) => answerNumeric)).toEqual([
    expect.closeTo(tapped, -3),
    11,
    expect.closeTo(tapped, -3),
    null,
  ]);
});

it('ends the visit that the user was asked about, and knows of the one on the selected site', async () => {
  const answers = [{ questionId: 1 }];
  const onLab = { formInstanceId: 5, siteId: 1, answers } as FormInstance;
  const onDepot = { formInstanceId: 6, siteId: 2, answers } as FormInstance;
  formActions.updateLastCheckInFormInstance(true, onDepot);
  select(sites[1]);
  getLatest.mockReturnValue(of({ ...onDepot, whenLastModified: 7 }));
  formActions.checkInOrOut(false, onLab);
  await settled();
  expect(saveFormInstance.mock.lastCall![0]).toMatchObject({ formInstanceId: 5, isComplete: true });
  saved$.next(saveFormInstance.mock.lastCall![0]);
  expect(visit()).toMatchObject({ formInstanceId: 6, whenLastModified: 7 });
});

it('begins no visit twice, and ends none again, that the user began or ended with another device', async () => {
  const visitOf = (rest: Partial<FormInstance>) => ({ formInstanceId: 5, siteId: 1, answers: [{}], ...rest });
  getLatest.mockReturnValue(of(visitOf({})));
  await TestBed.inject(CheckIn).checkIn();
  expect(visit()).toMatchObject({ formInstanceId: 5 });
  getLatest.mockReturnValue(of(visitOf({ isComplete: true })));
  TestBed.inject(CheckIn).checkOut();
  await settled();
  expect(visit()).toBeNull();
  expect(saveFormInstance).not.toHaveBeenCalled();
});

it('holds nobody at a site where the organisation has given check-in up', () => {
  const checkIn = TestBed.inject(CheckIn);
  formActions.updateLastCheckInFormInstance(true, { siteId: 1 } as FormInstance);
  expect(checkIn.visit()).toMatchObject({ siteId: 1 });
  const organisation = { organisationId: 7, useCheckInFeature: false };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
  expect(checkIn.visit()).toBeNull();
});

function requirePreStart(): void {
  const organisation = { organisationId: 7, forcePreStartOnCheckIn: true };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
  store.dispatch(TestBed.inject(AppActions).globalConstantLoaded({ dailyPrestartInitialFormId: 9 } as never, 7));
  store.dispatch(formActions.availableFormListLoaded([form]));
}
const always: ListedPeriod = { start: 0, end: Infinity, formIds: [], source: 'device', isWhole: false };

it.each([
  ['leads to the pre-start', 'home', null, 1],
  ['leaves alone whoever fills in another form by then', 'formPage', null, 0],
  ['leads to no second pre-start', 'home', 80, 0],
])('%s once the user has checked in', async (_, page, begunBy, times) => {
  requirePreStart();
  formActions.checkInOrOut(true, null);
  await settled();
  TestBed.inject(AppActions).setCurrentPage(page);
  saved$.next(saveFormInstance.mock.lastCall![0]);
  await settled();
  expect(openForm).not.toHaveBeenCalled();

  const begun = {
    ...form,
    formInstanceId: 6,
    siteId: 1,
    answerDate: String(Date.now()),
    createdByStaffId: begunBy,
  };
  formActions.formInstanceListLoaded(begunBy ? [begun as never] : [], true, [always]);
  await settled();
  expect(openForm).toHaveBeenCalledTimes(times);
});

it('leads nobody to the pre-start who was checked in before the start', async () => {
  requirePreStart();
  formActions.formInstanceListLoaded([], true, [always]);
  formActions.updateLastCheckInFormInstance(true, { localId: 3, siteId: 1 } as FormInstance);
  await settled();
  expect(openForm).not.toHaveBeenCalled();
});

it('stays as it was when nobody could keep the visit', async () => {
  formActions.checkInOrOut(true, null);
  await settled();
  saved$.error(new Error('no network'));
  expect(visit()).toBeNull();
  expect(store.getState()).toMatchObject({ toastMessage: null, formState: { isCheckingInOrOut: false } });
});

const begun = { formId: 9, organisationId: 7, localId: 3, whenCreatedInMobile: 3, createdByStaffId: 80 };
const ended = { ...begun, isComplete: true };
const unsent = { isSavedOffline: true };
const ofSomebodyElse = { ...begun, ...unsent, localId: 4, whenCreatedInMobile: 4, createdByStaffId: 81 };
it.each<[string, FormInstance[], FormInstance | null, FormInstance | null]>([
  ['the visit of the last run', [ofSomebodyElse], begun, begun],
  ['no visit in another organisation', [], { ...begun, organisationId: 6 }, null],
  ['a check-in over which the app was closed', [{ ...begun, ...unsent }], null, { ...begun, ...unsent }],
  ['a check-out over which the app was closed', [{ ...ended, ...unsent }], begun, null],
])('knows of %s before it offers to check in', async (_, onDevice, ofLastRun, expected) => {
  waiting = onDevice;
  device.stored = { lastCheckInOutFI: ofLastRun };
  const known = new Promise(resolve => {
    retrieveForm.mockImplementation(() => {
      resolve(visit());
      return of(form);
    });
  });
  getLatest.mockReturnValue(of(null));
  formActions.loadCheckInForm(9);
  expect(await known).toEqual(expected);
});

it('knows of a check-out over which the app was closed also once it has gone up', async () => {
  device.stored = { lastCheckInOutFI: begun };
  for (waiting of [[{ ...ended, ...unsent }], []]) {
    formActions.loadCheckInForm(9);
    await settled();
    expect(visit()).toBeNull();
  }
});

it('takes the check-in form that the server names after the start', async () => {
  const former$ = new Subject<Form>();
  retrieveForm.mockImplementation(formId => (formId === 10 ? of({ ...form, formId }) : former$));
  getLatest.mockReturnValue(of(null));
  for (const checkInCheckOutFormId of [5, 10]) {
    const organisation = { organisationId: 7, useCheckInFeature: true, checkInCheckOutFormId };
    store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
    await settled();
  }
  former$.next({ ...form, formId: 5 });
  await settled();
  expect(store.getState().formState.checkInCheckOutForm?.formId).toBe(10);
});

it('asks again for a check-in form that could not be loaded, when the user comes back', async () => {
  TestBed.inject(LoginActions).logout();
  signIn(80);
  retrieveForm.mockReturnValueOnce(throwError(() => new Error('No reply'))).mockReturnValueOnce(of(form));
  const organisation = { organisationId: 7, useCheckInFeature: true, checkInCheckOutFormId: 9 };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
  await settled();
  expect(store.getState().formState.checkInCheckOutForm).toBeNull();
  TestBed.inject(SiteActions).updateSiteDistances(sites);
  await settled();
  expect(store.getState().formState.checkInCheckOutForm).toEqual(form);
});

it('offers no check-in before the server has said whether the user is there', () => {
  const latest$ = new Subject<FormInstance | null>();
  getLatest.mockReturnValue(latest$);
  const { isFindingVisit } = TestBed.inject(CheckIn);
  formActions.loadCheckInFormInstance(9, 80, 1);
  expect(isFindingVisit()).toBe(true);
  latest$.next(null);
  formActions.loadCheckInFormInstance(9, 80, 2);
  expect(isFindingVisit()).toBe(false);
});

it("takes nobody else's visit for that of a user who is not on the staff", () => {
  getLatest.mockReturnValue(of({ localId: 3, siteId: 1 }));
  signIn(null);
  formActions.loadCheckInFormInstance(9, null, 1);
  expect(getLatest).not.toHaveBeenCalled();
  expect(visit()).toBeNull();
});

it('learns on return that the user has checked out on another device, wherever they have turned to since', () => {
  const open = { localId: 3, formInstanceId: 5, siteId: 1, answers: [{ questionId: 1 }] } as FormInstance;
  formActions.updateLastCheckInFormInstance(true, open);
  select(sites[1]);
  getLatest.mockImplementation((_form, _staff, siteId) => of(siteId === 1 ? { ...open, isComplete: true } : null));
  TestBed.inject(AppActions).appRunningForeground();
  expect(visit()).toBeNull();
});

it('is not checked in again by a reply from before the check-out', async () => {
  const open = { localId: 3, formInstanceId: 5, siteId: 1, answers: [{ questionId: 1 }] } as FormInstance;
  const reply$ = new Subject<FormInstance>();
  getLatest.mockReturnValueOnce(reply$);
  formActions.updateLastCheckInFormInstance(true, open);
  formActions.loadCheckInFormInstance(9, 80, 1);
  formActions.checkInOrOut(false, open);
  await settled();
  saved$.next({ ...open, isComplete: true });
  reply$.next(open);
  expect(visit()).toBeNull();
});
