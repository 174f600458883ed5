// @vitest-environment happy-dom
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { NEVER, type Observable, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { FormInstanceTable } from '../forms/waiting/form-instance-table';
import { IdentityService } from '../services/identity-service';
import { NetworkService } from '../services/network-service';
import { PopUpService } from '../services/pop-up-service';
import { settingKeys } from '../settings/local-settings';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { device, deviceAndServer, openStore, setOnline, settled } from '../../testing/stand-ins';
import { LoginActions } from './login-actions';
import { LoginEpics } from './login-epics';
import { SiteActions } from '../sites/site-actions';
import type { Site } from '../sites/site';
import { type User, UserModel } from './user';

const maya = { userId: 1, firebaseId: 'maya', email: 'maya@works.example', organisationId: 7 } as User;

let answers: Observable<unknown>[];
let server: Record<'get' | 'post' | 'mayFollow' | 'setServer' | 'resetServer', ReturnType<typeof vi.fn>>;
let identity: Record<'signIn' | 'signOut', ReturnType<typeof vi.fn>>;
let openModal: ReturnType<typeof vi.fn>;
let store: AppStore;
let actions: LoginActions;

beforeEach(() => {
  answers = [];
  server = {
    get: vi.fn(() => answers.shift()),
    post: vi.fn(() => of(null)),
    mayFollow: vi.fn(() => true),
    setServer: vi.fn(),
    resetServer: vi.fn(),
  };
  identity = { signIn: vi.fn(async () => ({ user: { uid: 'maya' } })), signOut: vi.fn(async () => undefined) };
  openModal = vi.fn(async () => ({ present: async () => undefined, onDidDismiss: async () => ({}) }));
  const attributionLinks = { NZ: 'https://join.nz', default: 'https://join.world' };
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: APP_ENVIRONMENT, useValue: { attributionLinks } },
      { provide: ModalController, useValue: { create: openModal } },
      { provide: PopUpService, useValue: { untilLoadingHasClosed: async () => undefined } },
      { provide: FormInstanceTable, useValue: { clear: async () => 0 } },
      { provide: NetworkService, useValue: { serverUrl: 'https://server', ...server } },
      { provide: IdentityService, useValue: identity },
      { provide: NavController, useValue: { navigateBack: vi.fn() } },
    ],
  });
  actions = TestBed.inject(LoginActions);
  const epics = TestBed.inject(LoginEpics);
  store = openStore(
    epics.loginToFirebase,
    epics.loadUser,
    epics.loggedIn,
    epics.saveUserMobileSettings,
    epics.logout,
    epics.createNewUser,
  );
});

const message = () => store.getState().loginState.loginMessage;
const signedIn = () => store.getState().userState.user?.userId;

it.each([
  { code: 'auth/wrong-password', title: 'Password is incorrect ' },
  { code: 'auth/internal-error', title: 'Something went wrong ' },
])('says why the identity service refuses: $code', async ({ code, title }) => {
  identity.signIn.mockRejectedValue(Object.assign(new Error(), { code }));
  actions.firebaseLogin('maya@works.example', 'secret');
  await settled();
  expect(message()?.split('|')[0]).toBe(title);
  expect(device.stored).not.toHaveProperty('loginCredential');
});

it('follows an account to the server on which it lives', async () => {
  answers = [of({ environment: 'kvo_uat_au', domain: 'https://au.server' }), of([maya])];
  actions.loadUser('maya');
  await settled();
  expect(server.setServer).toHaveBeenCalledWith('Demo', 'https://au.server');
  expect(signedIn()).toBe(1);
});

it('does not follow an account to a server that may be anybody', async () => {
  server.mayFollow.mockReturnValue(false);
  answers = [of({ environment: 'kvo_prod_au', domain: 'http://au.server' })];
  actions.loadUser('maya');
  await settled();
  expect(message()).toBe('This account is not available for this environment.');
  expect(server.setServer).not.toHaveBeenCalled();
});

it('gives up on an account that no server knows, back at its own server', async () => {
  answers = [of([]), of([])];
  actions.loadUser('maya');
  await settled();
  expect(message()).toBe('This account is not available for this environment.');
  expect(server.resetServer).toHaveBeenCalledTimes(2);
});

it.each([
  { error: { error: 'Your licence has ended' }, shown: 'Your licence has ended' },
  { error: { error: new SyntaxError(), text: '<html>' }, shown: 'Network error, please check your connection' },
])('says "$shown" when the server refuses the user', async ({ error, shown }) => {
  answers = [throwError(() => new HttpErrorResponse({ status: 500, error }))];
  actions.loadUser('maya');
  await settled();
  expect(message()).toBe(shown);
});

it.each([
  { server: 'is out of reach', answer: throwError(() => new HttpErrorResponse({ status: 0 })) },
  { server: 'keeps silent', answer: NEVER },
  { server: 'hides behind the page of a hotel', answer: throwError(() => new HttpErrorResponse({ status: 200 })) },
])('lets the user of this device in when the server $server', async ({ answer }) => {
  vi.useFakeTimers();
  device.stored = { user: maya };
  answers = [answer];
  actions.loadUser('maya');
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(signedIn()).toBe(1);
});

it('says so when the server keeps silent about a user whom the device does not know', async () => {
  vi.useFakeTimers();
  answers = [NEVER];
  actions.loadUser('maya');
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(message()).toBe('Network error, please check your connection');
});

it('never signs in the user who was still loading when somebody else signed in', async () => {
  const late = new Subject<User[]>();
  answers = [late];
  actions.loadUser('maya');
  actions.firebaseLogin('sina@works.example', 'secret');
  await settled();
  late.next([maya]);
  await settled();
  expect(signedIn()).toBeUndefined();
});

it("never shows a user what the device holds of somebody else who didn't sign out", async () => {
  device.stored = { user: maya, sites: ['harbour'], equipmentSequenceList: ['cranes'], autoRefresh: true };
  store.dispatch(actions.multipleUserLoadedFromDB([maya]));
  answers = [of([{ ...maya, userId: 2 }])];
  actions.loadUser('sina');
  await settled();
  expect(signedIn()).toBe(2);
  expect(store.getState().userState.multipleUser).toBeNull();
  expect(Object.keys(device.stored)).toEqual(['user']);
});

it('offers the organisations of an account although one has no name and another no user', async () => {
  answers = [
    of([{ ...maya, organisationName: 'Harbour Works' }, { ...maya, userId: 2, organisationName: null }, null]),
  ];
  actions.loadUser('maya');
  await settled();
  const { multipleUser } = store.getState().userState;
  expect(multipleUser?.map(user => user.organisationName)).toEqual(['Harbour Works', '']);
});

it('loads the user again when the last sign-in found no organisation', async () => {
  answers = [of([maya]), of([{ ...maya, userId: 2 }])];
  actions.loadUser('maya');
  await settled();
  actions.firebaseLogin('maya@works.example', 'secret');
  await settled();
  expect(signedIn()).toBe(2);
});

it.each([
  { who: 'the person stored here', email: 'Maya@works.example', password: 'secret', user: 1 },
  { who: 'nobody with another password', email: 'Maya@works.example', password: 'Secret', user: undefined },
  { who: "nobody as somebody else's user", email: 'sina@works.example', password: 'secret', user: undefined },
])('without a network signs in $who', async ({ email, password, user }) => {
  setOnline(false);
  device.stored = { user: maya, loginCredential: { id: email, password: 'secret' } };
  actions.firebaseLogin(email, password);
  await settled();
  expect(signedIn()).toBe(user);
  expect(!!message()).toBe(!user);
});

it('keeps settings changed on this device over the older ones of the server', async () => {
  device.stored = { user: maya, unsentSettingsOfUser: 1, autoRefresh: true };
  server.post.mockImplementation((_url, { mobileSettings }) => of({ ...maya, mobileSettings }));
  actions.userLoadedFromServer({ ...maya, mobileSettings: '{"autoRefresh":false}' });
  await settled();
  expect(device.stored['autoRefresh']).toBe(true);
  expect(JSON.parse((device.stored['user'] as User).mobileSettings!)).toMatchObject({ autoRefresh: true });
  expect(device.stored).not.toHaveProperty('unsentSettingsOfUser');
});

const zoe = { ...UserModel.createUser(7, 'Harbour Works', 0), firstName: 'Zoe', email: 'zoe+site@works.example' };

it.each([
  { country: 'NZ', siteId: 5, link: 'https://join.nz/?deep_link_sub1=zoe%2Bsite%40works.example&deep_link_sub3=5' },
  { country: 'AU', siteId: null, link: 'https://join.world/?deep_link_sub1=zoe%2Bsite%40works.example' },
])('invites a new user from $country with a code, and forgets their first password', async each => {
  store.dispatch(TestBed.inject(AppActions).globalConstantLoaded({ country: each.country } as never, 7));
  if (each.siteId) store.dispatch(TestBed.inject(SiteActions).siteSelected({ siteId: each.siteId } as Site));
  server.post.mockImplementation((_url, { password: _, ...user }) => of({ ...user, userId: 9 }));
  const passwords = [];
  for (const _ of [1, 2]) {
    actions.createUser(zoe);
    await vi.waitFor(() => expect(openModal).toHaveBeenCalled(), 10_000);
    const { componentProps } = openModal.mock.lastCall![0];
    expect(componentProps).toMatchObject({ firstName: 'Zoe', qrInvitationUrl: each.link });
    passwords.push(server.post.mock.lastCall![1].password);
    openModal.mockClear();
  }
  expect(passwords[0]).toMatch(/^[a-z0-9]{10,}$/);
  expect(passwords[1]).not.toBe(passwords[0]);
  expect(JSON.stringify([store.getState(), device.stored])).not.toContain(passwords[1]);
});

it.each([
  { error: { Error: { message: 'You may not invite managers' } }, shown: 'You may not invite managers' },
  { error: { Error: 'This email is taken' }, shown: 'This email is taken' },
  { error: null, shown: 'Sorry, a user with that email cannot be created' },
])('says "$shown" when the server refuses a new user', async ({ error, shown }) => {
  server.post.mockReturnValue(throwError(() => new HttpErrorResponse({ status: 400, error })));
  actions.createUser(zoe);
  await settled();
  expect(store.getState()).toMatchObject({ alertTitle: 'ERROR', alertMessage: shown, showLoadingStatus: false });
  expect(openModal).not.toHaveBeenCalled();
});

it('lets an invitation be tried again that the server never answers', async () => {
  vi.useFakeTimers();
  server.post.mockReturnValue(NEVER);
  actions.createUser(zoe);
  await vi.advanceTimersByTimeAsync(30_000);
  vi.useRealTimers();
  expect(store.getState().loginState.invitation).toBe('failed');
});

it('leaves nothing of the organisation on the device', async () => {
  const ofTheDevice = ['user', 'loginCredential', 'globalConstant', 'recentStaff', 'errorLog'];
  const ofTheOrganisation = ['staticOrganisationDetails', 'drovexApiPassword', 'sites', 'siteId', 'forms', 'staffs'];
  const lists = [
    'equipmentSequenceList',
    'formInstances',
    'taskList',
    'bulletins',
    'hazardBoard',
    'equipments',
    'suppliers',
    'resources',
  ];
  for (const key of [...ofTheDevice, ...ofTheOrganisation, ...lists, ...settingKeys]) device.stored[key] = 'something';
  actions.logout();
  await settled();
  expect(Object.keys(device.stored)).toEqual(ofTheDevice);
  expect(identity.signOut).toHaveBeenCalled();
});
