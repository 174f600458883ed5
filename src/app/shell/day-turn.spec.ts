import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import type { FormAndInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { Overlays } from '../services/overlays';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { DayTurn } from './day-turn';

const navigateBack = vi.fn(() => TestBed.inject(FormActions).editingFormDone());

beforeEach(() => {
  navigateBack.mockClear();
  vi.useFakeTimers({ now: new Date('2026-06-10T21:00') });
  onTestFinished(() => void vi.useRealTimers());
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: NavController, useValue: { navigateBack } },
      { provide: Overlays, useValue: { closeAll: async () => true } },
    ],
  });
  openStore();
  TestBed.inject(DayTurn);
});

const shown = () => TestBed.inject(AppStore).getState().selectedDate;
const choose = (day: string) => TestBed.inject(AppActions).setSelectedDate(day);
const wait = (hours: number) => vi.advanceTimersByTime(hours * 3_600_000);
const touch = () => dispatchEvent(new Event('pointerdown'));

it('turns to the new day at midnight, under no open form', () => {
  expect(shown()).toBe('2026-06-10');
  wait(3);
  expect(shown()).toBe('2026-06-11');
  wait(23);
  TestBed.inject(FormActions).editingForm();
  wait(2);
  expect(shown()).toBe('2026-06-11');
  TestBed.inject(FormActions).editingFormDone();
  expect(shown()).toBe('2026-06-12');
});

it('comes back from another day once the night is over, or the device has lain there', () => {
  choose('2026-06-08');
  for (let hour = 21; hour < 27; hour += 1) {
    touch();
    wait(1);
  }
  expect(shown()).toBe('2026-06-08');
  touch();
  wait(1);
  expect(shown()).toBe('2026-06-11');

  touch();
  choose('2026-06-10');
  wait(2.9);
  expect(shown()).toBe('2026-06-10');
  TestBed.inject(FormActions).editingForm();
  wait(0.2);
  expect(shown()).toBe('2026-06-10');
  touch();
  TestBed.inject(FormActions).editingFormDone();
  expect(shown()).toBe('2026-06-11');
});

/** Without a touch, as from a reminder. */
function openForm(more: Partial<FormAndInstance> = {}): void {
  const formActions = TestBed.inject(FormActions);
  formActions.openFormAndInstance({ formId: 1 } as never);
  formActions.editingForm();
  const open = { questionsAndAnswers: [], ...more } as unknown as FormAndInstance;
  TestBed.inject(AppStore).dispatch(formActions.formAndInstanceProcessed(open) as never);
}

function openEditor(): void {
  const modal = Object.assign(document.createElement('ion-modal'), { presented: true, canDismiss: async () => true });
  document.body.append(modal);
  onTestFinished(() => modal.remove());
}

const hoursPass = (hours: number) => vi.advanceTimersByTimeAsync(hours * 3_600_000);

it.each<[name: string, isClosed: boolean, more?: Partial<FormAndInstance>, act?: () => void]>([
  ['an empty form', true],
  ['one that was begun', false, { formInstanceId: 5 }],
  ['one that waits on the device', false, { isSavedOffline: true }],
  ['one with an open editor', false, {}, openEditor],
])('closes in the morning what was forgotten in the evening: %s', async (_, isClosed, more, act) => {
  openForm(more);
  act?.();
  await hoursPass(6.9);
  expect(navigateBack).not.toHaveBeenCalled();
  await hoursPass(3);
  expect(navigateBack).toHaveBeenCalledTimes(Number(isClosed));
  expect(shown()).toBe(isClosed ? '2026-06-11' : '2026-06-10');
});

it('leaves open what somebody has just opened from a reminder', async () => {
  wait(10);
  openForm();
  await hoursPass(1);
  expect(navigateBack).not.toHaveBeenCalled();
});
