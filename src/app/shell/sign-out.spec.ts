import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular/alert-controller';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { FormsBeingSaved } from '../forms/engine/forms-being-saved';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { Outbox } from '../services/outbox';
import { PopUpService } from '../services/pop-up-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import { SignOut } from './sign-out';

const visit = { localId: 1, formId: 4 } as FormInstance;

let questions: string[];
/** Of each question, in turn. */
let answers: string[];
/** Whose organisation is chosen. */
let chosenUserId: number;
let onDevice: FormInstance[];
let beingSent: number;
let store: AppStore;
let signOut: SignOut;

beforeEach(() => {
  vi.useFakeTimers();
  questions = [];
  answers = [];
  chosenUserId = 8;
  onDevice = [];
  beingSent = 0;
  const onDidDismiss = async () => ({ role: answers.shift(), data: { values: { userId: chosenUserId } } });
  const alertController = {
    create: async ({ message }: { message: string }) => {
      questions.push(message);
      return { present: async () => undefined, onDidDismiss };
    },
  };
  const formsBeingSaved = {
    get count() {
      return beingSent;
    },
  };
  const popUpService = {
    showLoading: async () => 'loading',
    dismiss: async () => true,
    untilLoadingHasClosed: async () => undefined,
  };
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: AlertController, useValue: alertController },
      { provide: FormsBeingSaved, useValue: formsBeingSaved },
      { provide: PopUpService, useValue: popUpService },
      { provide: WaitingForms, useValue: { load: async () => onDevice } },
    ],
  });
  store = openStore();
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 7 } } as never);
  signOut = TestBed.inject(SignOut);
});
afterEach(() => vi.useRealTimers());

const isSignedIn = () => store.getState().userState.user !== null;
const checkIn = () => TestBed.inject(FormActions).updateLastCheckInFormInstance(true, visit);
const checkedOut = () => TestBed.inject(FormActions).updateLastCheckInFormInstance(false, visit);
const loss = (count: number) => expect.stringContaining(`You have ${count} offline form(s).`);

it('asks before unsent forms are lost, and then checks nobody out', async () => {
  checkIn();
  onDevice = [visit, visit, visit];
  TestBed.inject(AppActions).setOfflineData(onDevice);
  answers = ['cancel', 'confirm'];
  await signOut.signOut();
  expect(isSignedIn()).toBe(true);

  void signOut.signOut();
  // a second tap asks nothing
  void signOut.signOut();
  await vi.advanceTimersByTimeAsync(5000);
  expect(questions).toEqual([loss(3), loss(3)]);
  expect(isSignedIn()).toBe(false);
});

it.each([
  ['reaches the server', [], 'confirm', false],
  ['stays on the device, and the user with it', [visit], 'cancel', true],
  ['stays on the device, and is given up', [visit], 'confirm', false],
])('signs out after a check-out that %s', async (_, kept, answer, staysSignedIn) => {
  checkIn();
  answers = ['confirm', answer];
  void signOut.signOut();
  await vi.advanceTimersByTimeAsync(6000);
  expect(isSignedIn()).toBe(true);
  onDevice = kept;
  checkedOut();
  await vi.advanceTimersByTimeAsync(0);
  expect(questions.slice(1)).toEqual(kept.length ? [loss(1)] : []);
  expect(isSignedIn()).toBe(staysSignedIn);
});

it('waits for a check-in that is being saved before it asks whether to check out', async () => {
  TestBed.inject(FormActions).checkInOrOut(true, null);
  void signOut.signOut();
  await vi.advanceTimersByTimeAsync(8000);
  expect([questions, isSignedIn()]).toEqual([[], true]);
  answers = ['cancel'];
  store.dispatch(TestBed.inject(FormActions).checkedInOrOut(true, visit));
  await vi.advanceTimersByTimeAsync(0);
  expect(questions).toEqual([expect.stringContaining('You are checked in')]);
});

it.each(['signOut', 'switchOrganisation'] as const)('asks when the check-out is saved nowhere (%s)', async leave => {
  checkIn();
  for (const answer of ['cancel', 'confirm']) {
    answers = leave === 'signOut' ? ['confirm', answer] : ['confirm', 'checkOut', answer];
    void signOut[leave]();
    await vi.advanceTimersByTimeAsync(1000);
    store.dispatch(TestBed.inject(FormActions).dynamicFormSaveError('no network'));
    await vi.advanceTimersByTimeAsync(5000);
    expect(questions.at(-1)).toContain('still checked in');
    expect(store.getState().userState.user?.userId === 7).toBe(answer === 'cancel');
  }
});

it.each([
  { what: 'the organisation that is open already is chosen', user: 7, choice: [], next: 7 },
  { what: 'the user stays on site', user: 8, choice: ['stay'], next: 8 },
  { what: 'the user stays in the organisation, too', user: 8, choice: ['cancel'], next: 7 },
])('ends no visit when $what', async ({ user, choice, next }) => {
  checkIn();
  chosenUserId = user;
  answers = ['confirm', ...choice];
  void signOut.switchOrganisation();
  // the other tabs have a second to say whether they hold unsaved work
  await vi.advanceTimersByTimeAsync(1000);
  expect(store.getState().formState.isCheckingInOrOut).toBe(false);
  await vi.advanceTimersByTimeAsync(5000);
  expect(store.getState().userState.user?.userId).toBe(next);
});

it('asks before a form is lost that has not reached the server yet', async () => {
  beingSent = 1;
  answers = ['cancel'];
  void signOut.signOut();
  await vi.advanceTimersByTimeAsync(5000);
  expect(questions).toEqual([loss(1)]);
  expect(isSignedIn()).toBe(true);
});

it('asks before a task or message is lost that has not reached the server yet', async () => {
  vi.spyOn(TestBed.inject(Outbox), 'isEmpty').mockResolvedValue(false);
  for (const answer of ['cancel', 'confirm']) {
    answers = [answer];
    void signOut.signOut();
    await vi.advanceTimersByTimeAsync(5000);
    expect(questions.at(-1)).toContain('A change, task, message or photo');
    expect(isSignedIn()).toBe(answer === 'cancel');
  }
});
