import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { NEVER, type Observable, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { KeyValueStore } from '../services/key-value-store';
import { NetworkService } from '../services/network-service';
import { PopUpService } from '../services/pop-up-service';
import { SecureStore } from '../services/secure-store';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { combineEpics } from '../store/combine-epics';
import { KVO_PRODUCT_CODE, OZT_PRODUCT_CODE } from '../store/configuration';
import { rootReducer } from '../store/root-reducer';
import { LoginActions } from './login-actions';
import { OrganisationActions } from './organisation-actions';
import { OrganisationEpics } from './organisation-epics';
import type { User } from './user';

const details = (more: object = {}) => ({ organisation: { organisationId: 7, name: 'Harbour Works', ...more } });

let stored: Record<string, unknown>;
/** Once what was set is on the disk. */
let flushed: Promise<void>;
let reply$: Observable<unknown>;
let store: AppStore;
let post: ReturnType<typeof vi.fn>;
let postFile: ReturnType<typeof vi.fn>;
const navigateRoot = vi.fn();
const settled = () => new Promise(resolve => setTimeout(resolve));
const setOnline = (isOnline: boolean) =>
  TestBed.inject(AppActions).setNetworkConnectionType('wifi', isOnline, false, null);
const load = async () => {
  store.dispatch(TestBed.inject(OrganisationActions).loadOrganisationInfo(7));
  await settled();
};

beforeEach(() => {
  stored = {};
  flushed = Promise.resolve();
  reply$ = of(details());
  navigateRoot.mockReset();
  const keyValueStore = {
    get: async (key: string) => stored[key] ?? null,
    set: async (key: string, value: unknown) => void (stored[key] = value),
    flush: () => flushed,
  };
  post = vi.fn((_url, user) => of(user));
  postFile = vi.fn(() => of([{ filepath: 'photo.jpg' }]));
  const get = (url: string) => (url.includes('/api/organisations?') ? reply$ : NEVER);
  TestBed.configureTestingModule({
    providers: [
      { provide: KeyValueStore, useValue: keyValueStore },
      { provide: SecureStore, useValue: keyValueStore },
      { provide: NavController, useValue: { navigateRoot } },
      { provide: PopUpService, useValue: { showLoading: vi.fn() } },
      { provide: NetworkService, useValue: { serverUrl: 'https://server.example', get, post, postFile } },
    ],
  });
  const epics = TestBed.inject(OrganisationEpics);
  store = TestBed.inject(AppStore);
  store.open(
    rootReducer,
    combineEpics([
      epics.loadOrganisationInfo,
      epics.organisationInfoLoaded,
      epics.uploadUserAvatar,
      epics.saveUserAvatarPath,
    ]),
  );
  setOnline(true);
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 8, organisationId: 7 } as User);
});

it('opens the first page when a restart without a network would find the organisation', async () => {
  let write!: () => void;
  flushed = new Promise(resolve => (write = resolve));
  await load();
  expect(stored).toHaveProperty('staticOrganisationDetails');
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
  store.dispatch(TestBed.inject(AppActions).globalConstantLoaded({ product } as never, 7));
  reply$ = of(details({ mobileHomePage }));
  await load();
  expect(navigateRoot).toHaveBeenCalledExactlyOnceWith(page);
});

it('leaves the user where they are when the reply to an earlier sign-in arrives after all', async () => {
  const late$ = new Subject();
  reply$ = late$;
  await load();
  reply$ = of(details());
  await load();
  late$.next(details());
  await settled();
  expect(navigateRoot).toHaveBeenCalledOnce();
});

it('says so when the server keeps silent about an organisation that the device does not know', async () => {
  vi.useFakeTimers();
  reply$ = NEVER;
  store.dispatch(TestBed.inject(OrganisationActions).loadOrganisationInfo(7));
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(store.getState().alertMessage).toBe('There was an error loading organisation details');
});

it('opens an organisation whose only form category cannot be used', async () => {
  reply$ = of({ ...details(), formCategories: [null] });
  await load();
  expect(store.getState().formState.formCategoryList).toEqual([{ name: 'All' }]);
});

it('opens the organisation from the device when the server cannot be reached', async () => {
  await load();
  reply$ = throwError(() => new HttpErrorResponse({ status: 503 }));
  await load();
  expect(store.getState().organisationState?.name).toBe('Harbour Works');
  setOnline(false);
  await load();
  expect(store.getState().organisationState?.name).toBe('Harbour Works');
});

it('keeps the stored organisation when the server knows none, and says so', async () => {
  await load();
  reply$ = of(null);
  await load();
  expect(store.getState().organisationState).toBeNull();
  expect(store.getState().alertMessage).toBe('There was an error loading organisation details');
  setOnline(false);
  await load();
  expect(store.getState().organisationState?.name).toBe('Harbour Works');
});

const changePhoto = () =>
  TestBed.inject(OrganisationActions).uploadUserAvatar(store.getState().userState.user!, 'data:image/jpeg;base64,AA==');

it('puts a new photo on the profile as it is by then', async () => {
  const upload = new Subject();
  postFile.mockReturnValue(upload);
  changePhoto();
  await settled();
  store.dispatch(TestBed.inject(LoginActions).userSavedMobileSettings({ userId: 8, mobileSettings: 'new' } as User));
  upload.next([{ filepath: 'photo.jpg' }]);
  await settled();
  expect(store.getState().userState.user).toMatchObject({ userId: 8, avatarPath: 'photo.jpg', mobileSettings: 'new' });
});

it.each([
  { trouble: 'the upload fails', upload$: throwError(() => new HttpErrorResponse({ status: 500 })), saved: {} },
  { trouble: 'maintenance swallows the profile', upload$: of([{ filepath: 'photo.jpg' }]), saved: null },
])('keeps the old photo and says so when $trouble', async ({ upload$, saved }) => {
  postFile.mockReturnValue(upload$);
  post.mockReturnValue(of(saved));
  changePhoto();
  await settled();
  expect(store.getState().userState.user?.avatarPath).toBeUndefined();
  expect(store.getState().toastMessage).toContain('could not be saved');
});
