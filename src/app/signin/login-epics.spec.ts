// @vitest-environment happy-dom
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { defer, NEVER, type Observable, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { FormInstanceTable } from '../forms/waiting/form-instance-table';
import { IdentityService } from '../services/identity-service';
import { LoginCredentials } from '../services/login-credentials';
import { NetworkService } from '../services/network-service';
import { settingKeys } from '../settings/local-settings';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { device, deviceAndServer, openStore, setOnline, settled } from '../../testing/stand-ins';
import { LoginActions } from './login-actions';
import { LoginEpics } from './login-epics';
import type { User } from './user';

const maya = { userId: 1, firebaseId: 'maya', email: 'maya@works.example', organisationId: 7 } as User;

/**
 * Replies to the server's `get`, taken from the front. A test that leads to a second load queues a
 * second reply.
 */
let answers: Observable<unknown>[];
let server: Record<'get' | 'post' | 'mayFollow' | 'setServer' | 'resetServer', ReturnType<typeof vi.fn>>;
let identity: Record<'signIn' | 'signOut', ReturnType<typeof vi.fn>>;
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
  // The `user` field sends `loginToFirebase` down its online way, and the `uid` equals the
  // `firebaseId` of `maya`, which `goOnOnline` compares.
  identity = { signIn: vi.fn(async () => ({ user: { uid: 'maya' } })), signOut: vi.fn(async () => undefined) };
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: FormInstanceTable, useValue: { clear: async () => 0 } },
      { provide: NetworkService, useValue: { serverUrl: 'https://server', ...server } },
      { provide: IdentityService, useValue: identity },
      { provide: NavController, useValue: { navigateBack: vi.fn() } },
    ],
  });
  actions = TestBed.inject(LoginActions);
  const epics = TestBed.inject(LoginEpics);
  // `getToken` and `globalConstantsLoaded` are not opened here: a test sends the push token
  // itself, and no organisation is asked for after a user has loaded.
  const { loginToFirebase, loadUser, loggedIn, registerToken, saveUserMobileSettings, logout } = epics;
  store = openStore(loginToFirebase, loadUser, loggedIn, registerToken, saveUserMobileSettings, logout);
});

const message = () => store.getState().loginState.loginMessage;
const signedIn = () => store.getState().userState.user?.userId;

// The second code has no entry in the table of messages and so shows the fallback. The titles end
// with a space because the message has one before its "|".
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

// The location makes `takeUser` change the server and load again, which takes the second reply.
// That list holds one user, so they are signed in.
it('follows an account to the server on which it lives', async () => {
  answers = [of({ environment: 'kvo_uat_au', domain: 'https://au.server' }), of([maya])];
  actions.loadUser('maya');
  await settled();
  expect(server.setServer).toHaveBeenCalledWith('Demo', 'https://au.server');
  expect(signedIn()).toBe(1);
});

// The location is passed over and the account turned down. One reply is enough, as no second load
// follows.
it('does not follow an account to a server that may be anybody', async () => {
  server.mayFollow.mockReturnValue(false);
  answers = [of({ environment: 'kvo_prod_au', domain: 'http://au.server' })];
  actions.loadUser('maya');
  await settled();
  expect(message()).toBe('This account is not available for this environment.');
  expect(server.setServer).not.toHaveBeenCalled();
});

// The first empty list resets the server and loads again with `globalRegistryApplied` true; the
// second resets it once more and ends with the message.
it('gives up on an account that no server knows, back at its own server', async () => {
  answers = [of([]), of([])];
  actions.loadUser('maya');
  await settled();
  expect(message()).toBe('This account is not available for this environment.');
  expect(server.resetServer).toHaveBeenCalledTimes(2);
});

// The second body is what Angular's HttpClient reports when a reply is not the JSON it expected:
// the parse error and the raw text. It holds no sentence for a user, so the general message
// appears.
it.each([
  { error: { error: 'Your licence has ended' }, shown: 'Your licence has ended' },
  { error: { error: new SyntaxError(), text: '<html>' }, shown: 'Network error, please check your connection' },
])('says "$shown" when the server refuses the user', async ({ error, shown }) => {
  answers = [throwError(() => new HttpErrorResponse({ status: 500, error }))];
  actions.loadUser('maya');
  await settled();
  expect(message()).toBe(shown);
});

// Status 0 means that no reply arrived; status 200 in an error means that a reply came which could
// not be parsed. Neither these nor silence refuses the account, so the stored user counts.
it.each([
  { server: 'is out of reach', answer: throwError(() => new HttpErrorResponse({ status: 0 })) },
  { server: 'keeps silent', answer: NEVER },
  { server: 'hides behind the page of a hotel', answer: throwError(() => new HttpErrorResponse({ status: 200 })) },
])('lets the user of this device in when the server $server', async ({ answer }) => {
  // Needed before the load begins: timers already started on the real clock would not move with
  // the ten seconds below.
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

// The first case ends the load by `takeUntil`, the second by `switchMap`. `next` is a function
// because `actions` is set in `beforeEach`, after this table has been built.
it.each([
  { when: 'signs in', next: () => actions.firebaseLogin('sina@works.example', 'secret') },
  { when: 'has signed in', next: () => actions.loadUser('sina') },
])('never signs in the user who is still loading when somebody else $when', async ({ next }) => {
  const late = new Subject<User[]>();
  answers = [late, NEVER];
  actions.loadUser('maya');
  await settled();
  next();
  await settled();
  late.next([maya]);
  await settled();
  expect(signedIn()).toBeUndefined();
});

// User 2 is not the stored user 1, so the device changes hands: the lists and the setting go, and
// so do the organisations offered in the state.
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

// Three entries come in and two go out: null is dropped, and a missing name becomes an empty
// string.
it('offers the organisations of an account although one has no name and another no user', async () => {
  answers = [
    of([{ ...maya, organisationName: 'Harbour Works' }, { ...maya, userId: 2, organisationName: null }, null]),
  ];
  actions.loadUser('maya');
  await settled();
  const { multipleUser } = store.getState().userState;
  expect(multipleUser?.map(user => user.organisationName)).toEqual(['Harbour Works', '']);
});

// The first load leaves user 1 in the state without an organisation. The `uid` then matches that
// user's `firebaseId`, so `goOnOnline` adds a load, which brings user 2.
it('loads the user again when the last sign-in found no organisation', async () => {
  answers = [of([maya]), of([{ ...maya, userId: 2 }])];
  actions.loadUser('maya');
  await settled();
  actions.firebaseLogin('maya@works.example', 'secret');
  await settled();
  expect(signedIn()).toBe(2);
});

// The stored id and the stored user's email differ in a capital letter and still match, while the
// password must match to the letter. In the third case the credential fits what is typed, but the
// stored user has another email.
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

// The password goes when the account is refused or no longer includes the stored user. Status 500
// proves nothing about the account and keeps it.
it.each([
  { who: 'whom the server refuses', reply: throwError(() => new HttpErrorResponse({ status: 403 })), isKept: false },
  { who: 'whom no server knows', reply: of([]), isKept: false },
  { who: 'whom only others know', reply: of([2, 3].map(userId => ({ ...maya, userId }))), isKept: false },
  { who: 'who has joined others', reply: of([1, 2].map(userId => ({ ...maya, userId }))), isKept: true },
  { who: 'whom the identity service no longer knows', code: 'auth/user-not-found', isKept: false },
  { who: 'who mistypes their password', code: 'auth/wrong-password', isKept: true },
  {
    who: 'whom the server cannot look up',
    reply: throwError(() => new HttpErrorResponse({ status: 500 })),
    isKept: true,
  },
])('keeps the password for a sign-in without a network of somebody $who: $isKept', async ({ code, reply, isKept }) => {
  const remove = vi.spyOn(TestBed.inject(LoginCredentials), 'removeLoginCredential');
  device.stored = { user: maya, loginCredential: { id: 'Maya@works.example', password: 'secret' } };
  if (code) identity.signIn.mockRejectedValue(Object.assign(new Error(), { code }));
  // Queued twice because an empty list makes the epic load a second time.
  answers = [reply ?? NEVER, reply ?? NEVER];
  if (code) actions.firebaseLogin('maya@works.example', 'secret');
  else actions.loadUser('maya');
  // The end is a message or a choice of organisations, which brings no message. The epic does not
  // await the removal after a failed sign-in, so `settled` has to follow before calls are counted.
  await vi.waitFor(() => expect(message() ?? store.getState().userState.multipleUser).toBeTruthy(), 10_000);
  await settled();
  expect(remove).toHaveBeenCalledTimes(isKept ? 0 : 1);
});

it('tells the server of the push token again after a failure, until the user has gone', async () => {
  vi.useFakeTimers();
  actions.userLoadedFromServer(maya);
  const send = vi.fn(() => throwError(() => new HttpErrorResponse({ status: 0 })));
  // `retry` subscribes again to the same observable and does not call `post` again. With `defer`,
  // each subscription calls `send`, so the tries can be counted.
  server.post.mockReturnValue(defer(send));
  store.dispatch(actions.registerToken(maya.userId, 'token'));
  // The first try is made at once, the second after 60 seconds. A third would come 120 seconds
  // later, well within the ten minutes after the sign-out, so a count that stays at 2 shows that
  // the pause was cut short.
  await vi.advanceTimersByTimeAsync(60_000);
  const { length: beforeSignOut } = send.mock.calls;
  actions.logout();
  await vi.advanceTimersByTimeAsync(600_000);
  vi.useRealTimers();
  expect([beforeSignOut, send.mock.calls.length]).toEqual([2, 2]);
});

it('keeps settings changed on this device over the older ones of the server', async () => {
  device.stored = { user: maya, unsentSettingsOfUser: 1, autoRefresh: true };
  answers = [of([maya])];
  // Echoes the settings it is sent, since the epic stores the `mobileSettings` of the reply with
  // the user.
  server.post.mockImplementation((_url, { mobileSettings }) => of({ ...maya, mobileSettings }));
  actions.userLoadedFromServer({ ...maya, mobileSettings: '{"autoRefresh":false}' });
  await settled();
  expect(device.stored['autoRefresh']).toBe(true);
  expect(JSON.parse((device.stored['user'] as User).mobileSettings!)).toMatchObject({ autoRefresh: true });
  expect(device.stored).not.toHaveProperty('unsentSettingsOfUser');
});

it('sends settings one after the other, and still has those whose save has failed', async () => {
  device.stored = { user: maya, unsentSettingsOfUser: 1 };
  store.getState().userState.user = maya;
  // Holds the first save open. `concatMap` starts the second when the first completes, so `next`
  // alone would not be enough.
  const first = new Subject<User>();
  server.post.mockReturnValueOnce(first).mockReturnValueOnce(throwError(() => new HttpErrorResponse({ status: 0 })));
  actions.userSaveMobileSettings(1, 7, '{"autoRefresh":true}');
  actions.userSaveMobileSettings(1, 7, '{"autoRefresh":false}');
  await settled();
  expect(server.post).toHaveBeenCalledTimes(1);
  first.next(maya);
  first.complete();
  await settled();
  expect(server.post).toHaveBeenCalledTimes(2);
  // The first reply arrived while the second save was still counted and so left the marker; the
  // second save failed.
  expect(device.stored).toHaveProperty('unsentSettingsOfUser');
});

it('leaves nothing of the organisation on the device', async () => {
  // These outlast a sign-out. They are stored first because Object.keys gives such keys in order
  // of insertion, and the comparison below minds the order.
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

// Comparing the two dates with each other spares the test from knowing on which day it runs.
it('shows whoever signs in past midnight the new day as today', async () => {
  TestBed.inject(AppActions).setCurrentDate('2026-01-01');
  actions.logout();
  await settled();
  const { currentDate, selectedDate } = store.getState();
  expect(currentDate).toBe(selectedDate);
});
