import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import { FormService } from '../forms/engine/form-service';
import { AppActions } from '../store/app-actions';
import { DateMismatchChoice, MidnightQuestion } from './midnight-question';

const createSheet = vi.fn();

beforeEach(() => {
  createSheet.mockReset();
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: ActionSheetController, useValue: { create: createSheet } }],
  });
});

const { CANCEL, COMPLETE_FOR_YESTERDAY, LOAD_TODAY, NO_MISMATCH } = DateMismatchChoice;
const [earlier, yesterday, today] = ['2026-12-20', '2026-12-22', '2026-12-23'];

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
  vi.useFakeTimers({ now: new Date(2026, 11, 23, 0, 10), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const store = openStore();
  const actions = TestBed.inject(AppActions);
  actions.setSelectedDate(selected);
  actions.setCurrentDate(current);
  createSheet.mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => ({ data: choice }) });

  expect(await TestBed.inject(MidnightQuestion).handleNonHistoryModeDateMismatch()).toBe(choice);
  expect(createSheet).toHaveBeenCalledTimes(asks ? 1 : 0);
  const { selectedDate, currentDate } = store.getState();
  expect([selectedDate, currentDate]).toEqual(becomes);
  if (answersFor) {
    expect(TestBed.inject(FormService).getAnswerDate()).toBe(String(+new Date(`${answersFor}T00:10`)));
  }
});
