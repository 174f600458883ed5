/*
 * Runs the epic for new users against a fake server and a fake modal, from the dispatched action
 * to the code or the alert that the user sees. The cases cover an accepted invitation, a refused
 * one and one without an answer. The mocks are made anew before each test, so the counted calls
 * belong to that test alone.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { NEVER, of, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, settled } from '../../testing/stand-ins';
import { NetworkService } from '../services/network-service';
import { PopUpService } from '../services/pop-up-service';
import { UserModel } from '../signin/user';
import type { Site } from '../sites/site';
import { SiteActions } from '../sites/site-actions';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import type { AppStore } from '../store/app-store';
import { InvitationEpics } from './invitation-epics';
import { StaffActions } from './staff-actions';

let post: ReturnType<typeof vi.fn>;
let openModal: ReturnType<typeof vi.fn>;
let store: AppStore;
let actions: StaffActions;

beforeEach(() => {
  post = vi.fn();
  openModal = vi.fn(async () => ({ present: async () => undefined, onDidDismiss: async () => ({}) }));
  const attributionLinks = { NZ: 'https://join.nz', default: 'https://join.world' };
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: APP_ENVIRONMENT, useValue: { attributionLinks } },
      { provide: ModalController, useValue: { create: openModal } },
      { provide: PopUpService, useValue: { untilLoadingHasClosed: async () => undefined } },
      { provide: NetworkService, useValue: { serverUrl: 'https://server', post } },
    ],
  });
  actions = TestBed.inject(StaffActions);
  // Only this epic is handed to the store, so the actions below reach the fake post through it.
  store = openStore(TestBed.inject(InvitationEpics).createNewUser);
});

/**
 * The plus sign in the address is deliberate: left as it is in a query string, it would be read as
 * a space, so the link has to carry it as %2B.
 */
const zoe = { ...UserModel.createUser(7, 'Harbour Works', 0), firstName: 'Zoe', email: 'zoe+site@works.example' };

// NZ has a link of its own, while AU is not in the table and gets the default. The site's
// parameter appears only when a site was selected.
it.each([
  { country: 'NZ', siteId: 5, link: 'https://join.nz/?deep_link_sub1=zoe%2Bsite%40works.example&deep_link_sub3=5' },
  { country: 'AU', siteId: null, link: 'https://join.world/?deep_link_sub1=zoe%2Bsite%40works.example' },
])('invites a new user from $country with a code, and forgets their first password', async each => {
  store.dispatch(TestBed.inject(AppActions).globalConstantLoaded({ country: each.country } as never, 7));
  if (each.siteId) store.dispatch(TestBed.inject(SiteActions).siteSelected({ siteId: each.siteId } as Site));
  // Answers as the server would: the same user with an id, but without the password.
  post.mockImplementation((_url, { password: _, ...user }) => of({ ...user, userId: 9 }));
  const passwords = [];
  // Two rounds are needed to show that the password differs from one invitation to the next.
  for (const _ of [1, 2]) {
    actions.createUser(zoe);
    await vi.waitFor(() => expect(openModal).toHaveBeenCalled(), 10_000);
    const { componentProps } = openModal.mock.lastCall![0];
    expect(componentProps).toMatchObject({ firstName: 'Zoe', qrInvitationUrl: each.link });
    passwords.push(post.mock.lastCall![1].password);
    // Without this the second round's wait would be satisfied by the first round's modal, and the
    // same password could be read twice.
    openModal.mockClear();
  }
  expect(passwords[0]).toMatch(/^[a-z0-9]{10,}$/);
  expect(passwords[1]).not.toBe(passwords[0]);
  // Looks through both the store's state and what was written to the device.
  expect(JSON.stringify([store.getState(), device.stored])).not.toContain(passwords[1]);
});

// The reason may come as an object with a message, as a plain string or not at all; the last falls
// back on a general sentence.
it.each([
  { error: { Error: { message: 'You may not invite managers' } }, shown: 'You may not invite managers' },
  { error: { Error: 'This email is taken' }, shown: 'This email is taken' },
  { error: null, shown: 'Sorry, a user with that email cannot be created' },
])('says "$shown" when the server refuses a new user', async ({ error, shown }) => {
  post.mockReturnValue(throwError(() => new HttpErrorResponse({ status: 400, error })));
  actions.createUser(zoe);
  await settled();
  expect(store.getState()).toMatchObject({ alertTitle: 'ERROR', alertMessage: shown, showLoadingStatus: false });
  expect(openModal).not.toHaveBeenCalled();
});

// NEVER neither emits nor completes, so only a time limit can end the wait. Thirty seconds of fake
// time are enough to reach 'failed'.
it('lets an invitation be tried again that the server never answers', async () => {
  vi.useFakeTimers();
  post.mockReturnValue(NEVER);
  actions.createUser(zoe);
  await vi.advanceTimersByTimeAsync(30_000);
  vi.useRealTimers();
  expect(store.getState().staffState.invitation).toBe('failed');
});
