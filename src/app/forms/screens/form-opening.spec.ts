/*
 * Checks how FormOpening decides which day a form belongs to just after midnight, and how it opens
 * the form behind a task. The store and the actions are the app's own, while navigation and the
 * action sheet are mocks, so the tests read the outcome from the store and from the calls on those
 * mocks. The last cases hold back the server's reply to change the state in the middle of an
 * opening.
 */
import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { of, Subject } from 'rxjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../../testing/stand-ins';
import { LoginActions } from '../../signin/login-actions';
import { AppActions } from '../../store/app-actions';
import { Configuration } from '../../store/configuration';
import { FormService } from '../engine/form-service';
import { DateMismatchChoice, FormOpening } from './form-opening';

const navigateForward = vi.fn();
const createSheet = vi.fn();

// The mocks are shared by all tests here, so their calls and results are wiped before each one.
beforeEach(() => {
  navigateForward.mockReset();
  createSheet.mockReset();
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: NavController, useValue: { navigateForward } },
      { provide: ActionSheetController, useValue: { create: createSheet } },
    ],
  });
});

const { CANCEL, COMPLETE_FOR_YESTERDAY, LOAD_TODAY, NO_MISMATCH } = DateMismatchChoice;
/**
 * "today" has to match the clock that the test sets below.
 */
const [earlier, yesterday, today] = ['2026-12-20', '2026-12-22', '2026-12-23'];

// A row without "asks" expects the sheet to appear, and one without "answersFor" expects no answer
// date. The second row has a selected day other than the current one: the user picked it on
// purpose, so nothing is asked.
it.each([
  { selected: today, current: today, asks: false, choice: NO_MISMATCH, becomes: [today, today], answersFor: today },
  {
    selected: earlier,
    current: today,
    asks: false,
    choice: NO_MISMATCH,
    becomes: [earlier, today],
    answersFor: earlier,
  },
  {
    selected: yesterday,
    current: yesterday,
    choice: COMPLETE_FOR_YESTERDAY,
    becomes: [yesterday, today],
    answersFor: yesterday,
  },
  { selected: yesterday, current: yesterday, choice: LOAD_TODAY, becomes: [today, today] },
  { selected: yesterday, current: yesterday, choice: CANCEL, becomes: [yesterday, yesterday] },
])('knows the day of a form at 00:10, with $selected on show since $current: $choice', async example => {
  const { selected, current, asks = true, choice, becomes, answersFor } = example;
  // Months count from zero, so 11 is December. Faking Date alone leaves timers running as usual.
  vi.useFakeTimers({ now: new Date(2026, 11, 23, 0, 10), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const store = openStore();
  const actions = TestBed.inject(AppActions);
  actions.setSelectedDate(selected);
  actions.setCurrentDate(current);
  createSheet.mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => ({ data: choice }) });

  expect(await TestBed.inject(FormOpening).handleNonHistoryModeDateMismatch()).toBe(choice);
  expect(createSheet).toHaveBeenCalledTimes(asks ? 1 : 0);
  const { selectedDate, currentDate, formState } = store.getState();
  expect([selectedDate, currentDate]).toEqual(becomes);
  // A date and time without a zone is read as local time, like the clock above. For the 22nd this
  // expects 00:10 on the 22nd: the chosen day with the present time of day.
  const time = answersFor ? String(+new Date(`${answersFor}T00:10`)) : null;
  expect(formState.answerDate).toBe(time);
});

/**
 * For this parent type, parentId names the answer: 5 is the answer to look for, 9 the instance to
 * load and 3 the related action.
 */
const task = { parentTypeId: Configuration.ANSWER_PARENT_TYPE_ID, parentId: 5, formInstanceId: 9, bulletinId: 3 };

it('opens the form behind a task at its answer', async () => {
  openStore();
  server.reply$ = of({
    formInstanceId: 9,
    formId: 1,
    answers: [
      { questionId: 1, answerId: 4 },
      { questionId: 2, answerId: 5 },
    ],
  });
  await TestBed.inject(FormOpening).openFIFromAction(null, task);
  expect(navigateForward).toHaveBeenCalledWith('dynamic-form');
  // Answer 5 belongs to question 2 in the reply, so that is the one to highlight.
  expect(TestBed.inject(FormService)).toMatchObject({ answerToHighlight: { questionId: 2 }, relatedActionId: 3 });
});

it.each([
  ['the next user', () => TestBed.inject(LoginActions).userLoadedFromServer({ userId: 2 } as never)],
  ['somebody who fills in another form by then', () => TestBed.inject(AppActions).setCurrentPage('formPage')],
])('opens nothing for %s', async (_, change) => {
  openStore();
  const reply$ = new Subject<unknown>();
  server.reply$ = reply$;
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 1 } as never);
  // Not awaited yet: the call notes user and page before its first wait, and the change must come
  // after that and before the reply.
  const opened = TestBed.inject(FormOpening).openFIFromAction(null, task);
  change();
  reply$.next({ formInstanceId: 9, formId: 1, answers: [] });
  await opened;
  await settled();
  expect(navigateForward).not.toHaveBeenCalled();
});
