// @vitest-environment happy-dom
import { HttpErrorResponse } from '@angular/common/http';
import { DOCUMENT } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EMPTY, NEVER, type Observable, of, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { FormsBeingSaved } from '../forms/engine/forms-being-saved';
import { AnalyticService } from '../notifications/analytic-service';
import { DashboardActions } from '../reports/dashboard-actions';
import { Confirmation } from '../services/confirmation';
import { type CloudUser, IdentityService } from '../services/identity-service';
import { NetworkService } from '../services/network-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppStore } from '../store/app-store';
import { device, deviceAndServer, openStore, settled } from '../../testing/stand-ins';
import { LoginActions } from './login-actions';
import { OrganisationActions } from './organisation-actions';
import { Restart } from './restart';
import type { User } from './user';

const maya = {
  userId: 1,
  firebaseId: 'maya',
  organisationId: 7,
  organisationName: 'Harbour Works',
  firstName: 'Maya',
  lastName: 'Reid',
  email: 'maya@works.example',
  roleId: 1,
} as User;
const details = { organisation: { organisationId: 7 } };
const held = {
  signedInAccount: 'maya',
  user: maya,
  globalConstant: { product: 'KVO' },
  staticOrganisationDetails: details,
};
const refusal = (status: number) => throwError(() => new HttpErrorResponse({ status, error: { error: 'Ended' } }));

/** What each server says of the account. */
let answers: Record<string, Observable<unknown>>;
let store: AppStore;
const reload = vi.fn();
const giveUpToken = vi.fn();
const identity = { signOut: async () => undefined, user$: EMPTY as Observable<CloudUser> };
const network = {
  serverUrl: 'https://here',
  get: vi.fn((url: string) => answers[url.split('/api/')[0]] ?? NEVER),
  mayFollow: (url: string) => url.startsWith('https:'),
  ownServerUrl: async () => 'https://home',
  lookAt: (_url: string, ask: () => Promise<unknown>) => ask(),
  setServer: vi.fn(),
  resetServer: vi.fn(),
};

beforeEach(() => {
  vi.clearAllMocks();
  answers = {};
  device.stored = { ...held };
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: AnalyticService, useValue: { setUserId: () => undefined, giveUpToken } },
      { provide: DOCUMENT, useValue: { defaultView: { location: { reload } } } },
      { provide: IdentityService, useValue: identity },
      { provide: NetworkService, useValue: network },
    ],
  });
  store = openStore();
});

/** The app has opened, and the identity service says who is signed in. */
async function start(account: string | null = 'maya'): Promise<void> {
  const restart = TestBed.inject(Restart);
  await restart.open();
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded(details as never));
  restart.confirm(account ?? undefined);
  if (account) TestBed.inject(LoginActions).firebaseLoggedIn({ uid: account });
  await settled();
  await settled();
}

const changeSettings = () =>
  store.dispatch(TestBed.inject(LoginActions).userSavedMobileSettings({ ...maya, mobileSettings: '{}' }));

const user = () => store.getState().userState.user;

it.each(Object.keys(held))('waits for the servers when the device has no %s', async key => {
  delete device.stored[key];
  await TestBed.inject(Restart).open();
  expect(user()).toBeNull();
});

it('takes over what the server says of the user, and changes nothing where that is no news', async () => {
  answers['https://here'] = of([{ ...maya, firstName: 'May' }]);
  await start();
  expect([user()?.firstName, device.stored['user']]).toMatchObject(['May', { firstName: 'May' }]);

  const before = store.getState().userState;
  TestBed.inject(LoginActions).userRenewed({ ...maya, firstName: 'May' }, null);
  expect(store.getState().userState).toBe(before);
});

it('asks again only when the user has changed something meanwhile', async () => {
  await start();
  store.dispatch(TestBed.inject(DashboardActions).engagementScoreLoaded(['{"recordDate":1,"engagementScore":92}']));
  expect(network.get).toHaveBeenCalledTimes(1);
  changeSettings();
  expect(network.get).toHaveBeenCalledTimes(2);
});

it('brings nobody back who signs out while the news is taken over', async () => {
  answers['https://here'] = of([{ ...maya, mobileSettings: '{}' }]);
  const signOutMeanwhile = async () => void TestBed.inject(LoginActions).logout();
  vi.spyOn(TestBed.inject(LocalSettingsService), 'agreeOnSettings').mockImplementation(signOutMeanwhile);
  await start();
  expect(user()).toBeNull();
});

it('offers the other organisations of the account, and stays in this one', async () => {
  const users = [maya, { ...maya, userId: 2, organisationId: 8 }];
  answers['https://here'] = of(users);
  await start();
  expect([user()?.userId, store.getState().userState.multipleUser]).toMatchObject([1, users]);
});

it.each([
  { answer: { environment: 'kvo_uat_au', domain: 'https://au' }, other: 'https://au', move: network.setServer },
  { answer: [], other: 'https://home', move: network.resetServer },
])('moves to $other only with the user whom that server knows', async ({ answer, other, move }) => {
  answers['https://here'] = of(answer);
  await start();
  expect(move).not.toHaveBeenCalled();
  answers[other] = of([maya]);
  changeSettings();
  await settled();
  expect(move).toHaveBeenCalledOnce();
  expect(reload).not.toHaveBeenCalled();
});

it.each([
  { says: 'refuses the account', answer: refusal(403), reason: 'Ended' },
  { says: 'has another user for it', answer: of([{ ...maya, userId: 2 }]), reason: 'This account is not available' },
  { says: 'knows nobody, and no other does', answer: of([]), reason: 'This account is not available' },
])('leads to the sign-in page, after the saves, when the server $says', async ({ answer, reason }) => {
  answers = { 'https://here': answer, 'https://home': of([]) };
  device.stored['loginCredential'] = { id: maya.email, password: 'secret' };
  device.stored['staffs'] = [{ staffId: 1, pin: '1001' }];
  const count = vi.spyOn(TestBed.inject(FormsBeingSaved), 'count', 'get').mockReturnValue(1);
  await start();
  expect(reload).not.toHaveBeenCalled();
  count.mockReturnValue(0);
  await vi.waitFor(() => expect(reload).toHaveBeenCalled(), 10_000);
  // the next start says why, and the password opens nothing any more
  expect(device.stored).toMatchObject({ user: maya, refusal: expect.stringContaining(reason) });
  for (const key of ['loginCredential', 'staffs']) expect(device.stored).not.toHaveProperty(key);
  expect(giveUpToken).toHaveBeenCalled();
  await TestBed.inject(Restart).open();
  expect(store.getState().loginState.loginMessage).toContain(reason);
});

it('goes on when the server fails', async () => {
  answers['https://here'] = refusal(500);
  await start();
  expect([user(), reload.mock.calls]).toEqual([expect.objectContaining({ userId: 1 }), []]);
});

it('leaves when the identity service no longer knows the account, and the next start says why', async () => {
  device.stored['staffs'] = [{ staffId: 1, pin: '1001' }];
  await start(null);
  await vi.waitFor(() => expect(reload).toHaveBeenCalled(), 10_000);
  expect(device.stored).not.toHaveProperty('signedInAccount');
  // they have only changed their password
  expect(device.stored).toHaveProperty('staffs');
  expect(device.stored['refusal']).toContain('Your sign-in has ended');
});

it('stays when somebody signs in at the sign-in page before the identity service has answered', async () => {
  const restart = TestBed.inject(Restart);
  await restart.open();
  // as the page does
  delete device.stored['signedInAccount'];
  void restart.confirm();
  await settled();
  await settled();
  expect(reload).not.toHaveBeenCalled();
});

it('asks whoever lost the account while they worked to sign in again, and nobody who signs out or in anew', async () => {
  const ask = vi.spyOn(TestBed.inject(Confirmation), 'ask').mockResolvedValue(true).mockResolvedValueOnce(false);
  await start();
  identity.user$ = of({ uid: 'maya' });
  TestBed.inject(Restart).confirm();
  await settled();
  expect(ask).not.toHaveBeenCalled();

  identity.user$ = EMPTY;
  vi.useFakeTimers();
  TestBed.inject(Restart).confirm();
  await vi.advanceTimersByTimeAsync(1000);
  expect([ask.mock.calls.length, reload.mock.calls.length]).toEqual([1, 0]);
  // "Later"
  await vi.advanceTimersByTimeAsync(900_000);
  vi.useRealTimers();
  await vi.waitFor(() => expect(reload).toHaveBeenCalled(), 10_000);

  TestBed.inject(LoginActions).logout();
  TestBed.inject(Restart).confirm();
  await settled();
  expect(ask).toHaveBeenCalledTimes(2);
});
