import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { NEVER, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { FormActions } from '../forms/engine/form-actions';
import { ResourceActions } from '../library/resource-actions';
import { StaffActions } from '../people/staff-actions';
import { SupplierActions } from '../people/supplier-actions';
import { KeyValueStore } from '../services/key-value-store';
import { NetworkService } from '../services/network-service';
import { PopUpService } from '../services/pop-up-service';
import { SiteActions } from '../sites/site-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { KVO_PRODUCT_CODE, OZT_PRODUCT_CODE } from '../store/configuration';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import { LoginActions } from './login-actions';
import { OrganisationActions } from './organisation-actions';
import { OrganisationEpics } from './organisation-epics';
import type { User } from './user';

const MINUTE = 60_000;
const ORGANISATION = '/api/organisations';
const details = (more: object = {}) => ({ organisation: { organisationId: 7, name: 'Harbour Works', ...more } });

let store: AppStore;
const navigateRoot = vi.fn();
const ask = (product = KVO_PRODUCT_CODE) => {
  store.dispatch(TestBed.inject(OrganisationActions).loadOrganisationInfo(7));
  store.dispatch(TestBed.inject(AppActions).globalConstantLoaded({ product } as never, 7));
};
const load = async (product?: string) => {
  ask(product);
  await settled();
};

beforeEach(() => {
  server.replies[ORGANISATION] = of(details());
  navigateRoot.mockReset();
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: NavController, useValue: { navigateRoot } },
      { provide: PopUpService, useValue: { showLoading: vi.fn() } },
    ],
  });
  const epics = TestBed.inject(OrganisationEpics);
  store = openStore(
    epics.loadOrganisationInfo,
    epics.organisationInfoLoaded,
    epics.renewDaily,
    epics.uploadUserAvatar,
    epics.saveUserAvatarPath,
  );
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 8, organisationId: 7 } as User);
});

it('opens the first page when a restart without a network would find the organisation', async () => {
  let write!: () => void;
  vi.spyOn(TestBed.inject(KeyValueStore), 'flush').mockReturnValue(new Promise(resolve => (write = resolve)));
  await load();
  expect(device.stored).toHaveProperty('staticOrganisationDetails');
  expect(navigateRoot).not.toHaveBeenCalled();
  write();
  await settled();
  expect(navigateRoot).toHaveBeenCalledOnce();
});

it.each([
  [KVO_PRODUCT_CODE, null, '/home'],
  [KVO_PRODUCT_CODE, 'checkIn', '/home'],
  [KVO_PRODUCT_CODE, 'x', '/to-do-list'],
  [OZT_PRODUCT_CODE, null, '/checklist'],
  [OZT_PRODUCT_CODE, 'x', '/checklist'],
  [OZT_PRODUCT_CODE, 'checkIn', '/home'],
])('%s with the home page %s starts at %s', async (product, mobileHomePage, page) => {
  server.replies[ORGANISATION] = of(details({ mobileHomePage }));
  await load(product);
  expect(navigateRoot).toHaveBeenCalledExactlyOnceWith(page);
});

it('leaves the line to the first page, and asks for the other lists once it is open', async () => {
  const isAskingForTasks = () => store.getState().tasksState.isLoadingData;
  let open!: () => void;
  navigateRoot.mockReturnValue(new Promise<void>(resolve => (open = resolve)));
  await load();
  expect(navigateRoot).toHaveBeenCalledOnce();
  expect(isAskingForTasks()).toBe(false);
  open();
  await settled();
  expect(isAskingForTasks()).toBe(true);
});

it('asks for its lists again on each day of a device that is never closed, once it has a network', async () => {
  const ask = [
    vi.spyOn(TestBed.inject(FormActions), 'loadAvailableFormList'),
    vi.spyOn(TestBed.inject(StaffActions), 'loadStaffList'),
    vi.spyOn(TestBed.inject(SupplierActions), 'loadSupplierList'),
    vi.spyOn(TestBed.inject(ResourceActions), 'loadResourceListFromEpic'),
    vi.spyOn(TestBed.inject(SiteActions), 'renewSiteList'),
  ];
  const asked = () => ask.map(({ mock }) => mock.calls.length);
  const setDate = (date: string) => TestBed.inject(AppActions).setCurrentDate(date);
  TestBed.inject(LoginActions).firebaseLoggedIn({ uid: 'u1' });
  // at the start, the organisation has yet to come
  setDate('2026-12-31');
  await load();
  onTestFinished(() => void vi.useRealTimers());
  vi.useFakeTimers({ now: new Date('2026-12-31T23:50') });
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  vi.advanceTimersByTime(10 * MINUTE);
  expect(asked()).toEqual([1, 1, 1, 1, 0]);
  setDate('2027-01-01');
  setOnline(false);
  vi.advanceTimersByTime(10 * MINUTE);
  expect(asked()).toEqual([1, 1, 1, 1, 0]);
  setOnline(true);
  vi.advanceTimersByTime(MINUTE);
  // those that nobody waits for come some minutes later
  expect(asked()).toEqual([2, 2, 1, 1, 0]);
  vi.advanceTimersByTime(5 * MINUTE);
  expect(asked()).toEqual([2, 2, 2, 2, 1]);
  // whoever wakes a phone in the morning is about to use them
  vi.setSystemTime(new Date('2027-01-02T09:30'));
  setDate('2027-01-02');
  vi.advanceTimersByTime(MINUTE);
  expect(asked()).toEqual([3, 3, 3, 3, 2]);
});

it('leaves the user where they are when the reply to an earlier sign-in arrives after all', async () => {
  const late$ = new Subject();
  server.replies[ORGANISATION] = late$;
  await load();
  server.replies[ORGANISATION] = of(details());
  await load();
  late$.next(details());
  await settled();
  expect(navigateRoot).toHaveBeenCalledOnce();
});

it('says so when the server keeps silent about an organisation that the device does not know', async () => {
  vi.useFakeTimers();
  server.replies[ORGANISATION] = NEVER;
  ask();
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(store.getState().alertMessage).toBe('There was an error loading organisation details');
});

it('opens an organisation whose only form category cannot be used', async () => {
  server.replies[ORGANISATION] = of({ ...details(), formCategories: [null] });
  await load();
  expect(store.getState().formState.formCategoryList).toEqual([{ name: 'All' }]);
});

it('opens the organisation from the device when the server cannot be reached', async () => {
  await load();
  server.replies[ORGANISATION] = throwError(() => new HttpErrorResponse({ status: 503 }));
  await load();
  expect(store.getState().organisationState?.name).toBe('Harbour Works');
  setOnline(false);
  await load();
  expect(store.getState().organisationState?.name).toBe('Harbour Works');
});

it.each([
  { isOnline: true, message: 'There was an error loading organisation details' },
  { isOnline: false, message: 'Your organisation can only be opened with a network' },
])('says so when neither the server nor the device knows the organisation: $message', async ({ isOnline, message }) => {
  server.replies[ORGANISATION] = of(null);
  setOnline(isOnline);
  await load();
  expect(store.getState().organisationState).toBeNull();
  expect(store.getState().alertMessage).toContain(message);
});

it('opens the organisation of the device once, whatever the line, and takes news of it over in place', async () => {
  device.stored = { staticOrganisationDetails: details() };
  const late$ = new Subject();
  server.replies[ORGANISATION] = late$;
  TestBed.inject(LoginActions).firebaseLoggedIn({ uid: 'u8' });
  const seen: (string | undefined)[] = [];
  await load();
  store.select(({ organisationState }) => organisationState?.name).subscribe(name => seen.push(name));
  late$.next(details({ name: 'Harbour Works Ltd' }));
  await settled();
  expect(seen).toEqual(['Harbour Works', 'Harbour Works Ltd']);
  expect(device.stored).toMatchObject({ staticOrganisationDetails: { organisation: { name: 'Harbour Works Ltd' } } });
  expect(navigateRoot).toHaveBeenCalledOnce();
});

const changePhoto = () =>
  TestBed.inject(OrganisationActions).uploadUserAvatar(store.getState().userState.user!, 'data:image/jpeg;base64,AA==');

it('puts a new photo on the profile as it is by then, and sends nothing that only the device knows', async () => {
  const upload$ = new Subject();
  server.replies['/api/upload'] = upload$;
  const post = vi.spyOn(TestBed.inject(NetworkService), 'post').mockImplementation((_url, user) => of(user as never));
  changePhoto();
  await settled();
  store.dispatch(TestBed.inject(LoginActions).userSavedMobileSettings({ userId: 8, mobileSettings: 'new' } as User));
  upload$.next([{ filepath: 'photo.jpg' }]);
  await settled();
  expect(store.getState().userState.user).toMatchObject({ userId: 8, avatarPath: 'photo.jpg', mobileSettings: 'new' });
  expect(JSON.stringify(post.mock.lastCall![1])).not.toContain('engagement');
});

it.each([
  { trouble: 'the upload fails', upload$: throwError(() => new HttpErrorResponse({ status: 500 })), saved: {} },
  { trouble: 'maintenance swallows the profile', upload$: of([{ filepath: 'photo.jpg' }]), saved: null },
])('keeps the old photo and says so when $trouble', async ({ upload$, saved }) => {
  server.replies['/api/upload'] = upload$;
  server.replies['/api/users'] = of(saved);
  changePhoto();
  await settled();
  expect(store.getState().userState.user?.avatarPath).toBeUndefined();
  expect(store.getState().toastMessage).toContain('could not be saved');
});
