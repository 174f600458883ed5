import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import { FormActions } from '../forms/engine/form-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { DayTurn } from './day-turn';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-10T21:00') });
  onTestFinished(() => void vi.useRealTimers());
  TestBed.configureTestingModule({ providers: deviceAndServer });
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
