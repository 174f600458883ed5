import { TestBed } from '@angular/core/testing';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import dayjs from 'dayjs';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { device, deviceAndServer, openStore } from '../../testing/stand-ins';
import type { Form, FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { createFormAndInstance } from '../forms/engine/form-and-instance';
import { FormService } from '../forms/engine/form-service';
import type { Organisation } from '../signin/organisation';
import { AppActions } from '../store/app-actions';
import { DateMismatchChoice, MidnightQuestion } from './midnight-question';

const createSheet = vi.fn();
const { CANCEL, COMPLETE_FOR_YESTERDAY, LOAD_TODAY, NO_MISMATCH } = DateMismatchChoice;
const [tuesday, wednesday, thursday] = ['2026-06-09', '2026-06-10', '2026-06-11'];

const closing = {
  formId: 6,
  initialFormId: 6,
  name: 'Closing checks',
  isCheckList: true,
  formFrequencyIdentifier: 'Daily',
  timesOfDay: '10:00 PM',
  questions: [] as Form['questions'],
} as Form;

beforeEach(() => {
  createSheet.mockReset();
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: ActionSheetController, useValue: { create: createSheet } }],
  });
});

/** On Thursday at night, with the device's copy of Wednesday's forms. */
function openAtNight({ time = '00:18', day = thursday, form = {} as Partial<Form>, done = '', startOfWeekDay = 1 }) {
  vi.useFakeTimers({ now: new Date(`${thursday}T${time}`), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const store = openStore();
  store.getState().organisationState = { startOfWeekDay } as Organisation;
  const actions = TestBed.inject(AppActions);
  actions.setCurrentDate(thursday);
  actions.setSelectedDate(day);
  const listed = { ...closing, ...form };
  store.dispatch(TestBed.inject(FormActions).availableFormListLoaded([listed]));
  const answerDate = String(+dayjs(`${wednesday}T22:00`));
  const instance = { formInstanceId: 1, localId: 1, formId: 6, initialFormId: 6, answerDate, isComplete: true };
  device.stored['formInstances'] = done ? [instance as FormInstance] : [];
  const answer = (choice: DateMismatchChoice) => {
    createSheet.mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => ({ data: choice }) });
    const period = listed.formFrequencyIdentifier === 'Weekly' ? 'weekly' : 'daily';
    return TestBed.inject(MidnightQuestion).handleNonHistoryModeDateMismatch(
      createFormAndInstance(listed, null),
      period,
    );
  };
  return { store, answer };
}

it.each([
  ['that was due last night', {}, true],
  ['that is due at no time', { form: { timesOfDay: null } }, true],
  ['that is due in the morning', { form: { timesOfDay: '8:00 AM' } }, false],
  ['that was not due the day before', { form: { daysOfWeek: 'Thu' } }, false],
  ['that somebody has finished', { done: 'yes' }, false],
  ['once the night is over', { time: '04:00' }, false],
  ['of a day that was chosen', { day: tuesday }, false],
  ['of the week that has just ended', { form: { formFrequencyIdentifier: 'Weekly' }, startOfWeekDay: 4 }, true],
  ['of a week that goes on', { form: { formFrequencyIdentifier: 'Weekly' } }, false],
])('asks about a form %s: %s', async (_, circumstances, asks) => {
  const { answer } = openAtNight(circumstances);
  expect(await answer(CANCEL)).toBe(asks ? CANCEL : NO_MISMATCH);
});

it('turns to the day before, whose last minute keeps the forms of the night in their order', async () => {
  const { store, answer } = openAtNight({});
  expect(await answer(COMPLETE_FOR_YESTERDAY)).toBe(COMPLETE_FOR_YESTERDAY);
  expect(store.getState().selectedDate).toBe(wednesday);
  const formService = TestBed.inject(FormService);
  const moments = ['00:18', '00:19', '03:59'].map(time => {
    vi.setSystemTime(new Date(`${thursday}T${time}`));
    return Number(formService.getAnswerDate(wednesday));
  });
  expect(moments.map(moment => dayjs(moment).format('YYYY-MM-DD HH:mm'))).toEqual(Array(3).fill(`${wednesday} 23:59`));
  expect(moments).toEqual(moments.toSorted());
  // what is begun there without having been due
  expect(formService.getAnswerDate()).toBe(String(Date.now()));
});

it('asks nobody again who has turned to the new day, until the phone has lain there for a while', async () => {
  const { answer } = openAtNight({});
  expect(await answer(LOAD_TODAY)).toBe(LOAD_TODAY);
  const touchAt = (time: string) => {
    vi.setSystemTime(new Date(`${thursday}T${time}`));
    dispatchEvent(new Event('pointerdown'));
  };
  touchAt('00:27');
  expect(await answer(CANCEL)).toBe(NO_MISMATCH);
  touchAt('00:37');
  expect(await answer(CANCEL)).toBe(CANCEL);
});
