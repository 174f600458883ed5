import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Answer, Form, FormInstance, Question } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { FormEpics } from '../forms/engine/form-epics';
import { periodsOf } from '../forms/engine/instance-list';
import { getAnswerDateRange } from '../forms/engine/scheduled-forms';
import { EventService } from '../services/event-service';
import { LoginActions } from '../signin/login-actions';
import { OrganisationActions } from '../signin/organisation-actions';
import type { User } from '../signin/user';
import type { Site } from '../sites/site';
import { SiteActions } from '../sites/site-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import type { LocalNotification } from './local-notification';
import { LocalNotificationActions } from './local-notification-actions';
import { LocalNotificationEpics } from './local-notification-epics';
import { LocalNotificationService } from './local-notification-service';

const reminderNotificationSetting = { name: 'Half an hour to go', duration: 30 };
const form = (formId: number, more: Partial<Form> = {}): Form => ({
  formId,
  initialFormId: formId,
  name: `Form ${formId}`,
  questions: [],
  isCheckList: true,
  formFrequencyIdentifier: 'Daily',
  ...more,
});
const daily = form(1, { timesOfDay: '9:00 AM', allDayForm: false, reminderNotificationSetting });

let scheduled: LocalNotification[];
let pause: Promise<void> | undefined;
let store: AppStore;
let formActions: FormActions;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  scheduled = [];
  pause = undefined;
  const service: Partial<LocalNotificationService> = {
    addLocalNotifications: async notifications => {
      await pause;
      scheduled.push(...notifications);
    },
    cancelAll: async () => void (scheduled = []),
    getAllPending: async () => scheduled,
  };
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: LocalNotificationService, useValue: service }],
  });
  const epics = TestBed.inject(LocalNotificationEpics);
  formActions = TestBed.inject(FormActions);
  store = openStore(
    epics.addLocalNotification,
    epics.removeAllLocalNotification,
    epics.rebuildNotifications,
    epics.getAllScheduled,
    epics.localNotificationAdded,
    TestBed.inject(FormEpics).formInstanceListLoaded,
  );
  store.dispatch({ type: 'GLOBAL_CONSTANT_LOADED', globalConstant: { monthlyFormDueTime: '5:00 PM' } } as never);
});
afterEach(() => vi.useRealTimers());

/** On a Tuesday. */
async function rebuild(
  forms: Form[],
  instances: Partial<FormInstance>[],
  now: string,
  selectedDate = '2026-02-10',
): Promise<string[]> {
  vi.setSystemTime(new Date(`2026-02-10T${now}`));
  TestBed.inject(AppActions).setSelectedDate(selectedDate);
  const list = instances.map((instance, index) => ({ localId: index + 1, ...instance })) as FormInstance[];
  store.dispatch(formActions.availableFormListLoaded(forms));
  const wanted = { organisationId: 1, range: getAnswerDateRange(null), weeklyFormIds: [], monthlyFormIds: [] };
  formActions.formInstanceListLoaded(list, false, periodsOf(wanted, 'server'));
  await vi.runAllTimersAsync();
  return texts();
}
const texts = () => scheduled.map(({ schedule, body }) => `${schedule.at.toLocaleString('sv')} ${body}`);

const next = ['11', '12', '13'].map(day => `2026-02-${day} 08:30:00 Half an hour to go - Due at 9:00 AM`);
const today = '2026-02-10 08:30:00 Half an hour to go - Due at 9:00 AM';
const at = (time: string) => String(new Date(time).getTime());

it.each<[string, string, Partial<FormInstance>[], string[]]>([
  ['before the reminder is due', '08:00', [], [today, ...next]],
  ['after it was due', '08:45', [], next],
  ['once it is started', '08:00', [{ formId: 1, timesOfDay: '9:00 AM', answerDate: at('2026-02-10T07:00') }], next],
  [
    'once it was started before it got a new version',
    '08:00',
    [{ formId: 9, initialFormId: 1, timesOfDay: '9:00 AM', answerDate: at('2026-02-10T07:00') }],
    next,
  ],
  [
    "when only yesterday's is done",
    '08:00',
    [{ formId: 1, timesOfDay: '9:00 AM', answerDate: at('2026-02-09T07:00') }],
    [today, ...next],
  ],
])('reminds of a daily checklist today and on the next three days: %s', async (_, time, instances, expected) => {
  expect(await rebuild([daily], instances, time)).toEqual(expected);
  expect(store.getState().localNotificationState).toHaveLength(expected.length);
});

it('keeps to the days of the week, and is silent in a closed period', async () => {
  const midweek = { ...daily, daysOfWeek: 'Wed,Thu' };
  expect(await rebuild([midweek], [], '08:00')).toEqual(next.slice(0, 2));
  const organisation = { organisationId: 1, closedDates: `${at('2026-02-11T00:00')}|${at('2026-02-12T00:00')}` };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
  expect(await rebuild([midweek], [], '08:00')).toEqual(next.slice(1, 2));
});

it('reminds of a monthly checklist on the last day of a short month', async () => {
  const monthly = form(2, { formFrequencyIdentifier: 'Monthly', dateOfMonth: 31, reminderNotificationSetting });
  expect(await rebuild([monthly], [], '08:00')).toEqual(['2026-02-28 16:30:00 Half an hour to go - Due at 5:00 PM']);
});

it('reminds of what is due now while the user looks at a closed day of another month', async () => {
  const organisation = { organisationId: 1, closedDates: `${at('2026-01-01T00:00')}|${at('2026-01-02T00:00')}` };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
  TestBed.inject(AppActions).isTodayClosed(true);
  const ofFebruary = { monthsOfYear: 'Feb', dateOfMonth: 28, reminderNotificationSetting };
  const monthly = form(2, { formFrequencyIdentifier: 'Monthly', ...ofFebruary });
  expect(await rebuild([daily, monthly], [], '08:00', '2026-01-01')).toEqual([
    today,
    ...next,
    '2026-02-28 16:30:00 Half an hour to go - Due at 5:00 PM',
  ]);
});

it.each([
  ['open questions, and before times that were entered', true],
  ['those of a form that has got a new version since', false],
])('reminds of %s', async (_, isInUse) => {
  const question = (questionId: number, questionText: string, questionMetaData: Question['questionMetaData']) =>
    ({ questionId, questionText, questionMetaData }) as Question;
  const cooling = form(3, {
    questions: [
      question(1, 'Cold?', { reminderNotificationSetting, minutesAfterInstanceCreation: 120 }),
      question(2, 'Stirred?', { reminderNotificationSetting, minutesAfterInstanceCreation: 60 }),
      question(3, 'Out of the oven at', { reminderBeforeAnswerTime: 0 }),
    ],
  });
  const answer = (questionId: number, more: Partial<Answer>) => ({ questionId, repeatId: 0, ...more }) as Answer;
  const time = { answerTypeIdentifier: 'Time', answerNumeric: new Date('2026-02-10T09:15').getTime() };
  const instance = { formId: 3, formInstanceId: 77, answerDate: at('2026-02-10T08:00') };
  await rebuild(
    isInUse ? [cooling] : [],
    [{ ...instance, answers: [answer(2, {}), answer(3, time), answer(3, { ...time, useSystemTime: true })] }],
    '08:10',
  );
  // those come later than the list
  if (!isInUse) formActions.availableFormAdditionalFormsLoaded([cooling]);
  await vi.runAllTimersAsync();
  expect(texts()).toEqual([
    '2026-02-10 09:30:00 Cold?: Half an hour to go - Due at 10:00 AM',
    '2026-02-10 09:15:00 Out of the oven at: 0min Reminder - Due at 9:15 AM',
  ]);
  expect(scheduled[0].extra).toMatchObject({ formInstanceId: 77, questionId: 1, isRelativeToAnswerTime: false });
});

it('counts from when a form was really begun at night for the day before', async () => {
  const questionMetaData = { reminderNotificationSetting, minutesAfterInstanceCreation: 120 };
  const cooling = form(3, { questions: [{ questionId: 1, questionText: 'Cold?', questionMetaData } as Question] });
  const [answerDate, whenCreatedInMobile] = [at('2026-02-09T23:59'), Number(at('2026-02-10T00:20'))];
  expect(
    await rebuild([cooling], [{ formId: 3, formInstanceId: 77, answerDate, whenCreatedInMobile }], '00:30'),
  ).toEqual(['2026-02-10 01:50:00 Cold?: Half an hour to go - Due at 2:20 AM']);
});

it('keeps the reminders of a form under way while the user looks at another site, and until it is finished', async () => {
  const [quay, depot] = [{ siteId: 4 }, { siteId: 5 }] as Site[];
  const open = (site: Site) => {
    store.dispatch(TestBed.inject(SiteActions).selectSite(site) as never);
    store.dispatch(TestBed.inject(SiteActions).siteSelected(site) as never);
  };
  const questionMetaData = { reminderNotificationSetting, minutesAfterInstanceCreation: 120 };
  const cooling = form(3, { questions: [{ questionId: 1, questionText: 'Cold?', questionMetaData } as Question] });
  const begin = (formInstanceId: number, time: string) => ({
    ...{ formId: 3, formInstanceId, siteId: 4, localId: formInstanceId },
    answerDate: at(`2026-02-10T${time}`),
  });
  const [first, second] = [begin(77, '08:00'), begin(78, '09:00')];
  const reminders = [
    '2026-02-10 09:30:00 Cold?: Half an hour to go - Due at 10:00 AM',
    '2026-02-10 10:30:00 Cold?: Half an hour to go - Due at 11:00 AM',
  ];
  open(quay);
  expect(await rebuild([cooling], [first, second], '08:10')).toEqual(reminders);
  open(depot);
  expect(await rebuild([cooling], [], '08:20')).toEqual(reminders);
  const answers = [{ questionId: 1, repeatId: 0 } as Answer];
  expect(await rebuild([cooling], [{ ...first, answers }], '08:30')).toEqual(reminders.slice(1));
  // a colleague has deleted the other one
  open(quay);
  expect(await rebuild([cooling], [], '08:50')).toEqual([]);
});

it.each([
  ['while the reminders are rebuilt', () => TestBed.inject(LocalNotificationActions).removeAll(true)],
  ['right after a list has come', () => formActions.formInstanceListLoaded([], false)],
])('leaves none to the next user where somebody signs out %s', async (_, begin) => {
  const login = TestBed.inject(LoginActions);
  login.userLoadedFromServer({ userId: 8 } as User);
  const questionMetaData = { reminderNotificationSetting, minutesAfterInstanceCreation: 120 };
  const cooling = form(3, { questions: [{ questionId: 1, questionText: 'Cold?', questionMetaData } as Question] });
  const instance = { formId: 3, formInstanceId: 77, siteId: 4, answerDate: at('2026-02-10T08:00') };
  expect(await rebuild([cooling], [instance], '08:10')).toHaveLength(1);
  begin();
  login.logout();
  await vi.runAllTimersAsync();
  expect(scheduled).toEqual([]);
});

it('schedules 200 reminders at most, each under an id of its own, and leaves a note for support', async () => {
  const notes: string[] = [];
  TestBed.inject(EventService).logErrorLocallyEvent.subscribe(({ message }) => notes.push(message));
  const forms = Array.from({ length: 250 }, (_, index) => ({ ...daily, formId: index + 1, daysOfWeek: 'Wed' }));
  expect(await rebuild(forms, [], '08:00')).toHaveLength(200);
  expect(new Set(scheduled.map(({ id }) => id)).size).toBe(200);
  expect(notes).toEqual([expect.stringContaining('Truncating 250 down to 200')]);
});

it('does not remind of what was done while the reminders were being scheduled', async () => {
  let goOn!: () => void;
  pause = new Promise(resolve => (goOn = resolve));
  await rebuild([daily], [], '08:00');
  await rebuild([daily], [{ formId: 1, timesOfDay: '9:00 AM', answerDate: at('2026-02-10T07:00') }], '08:00');
  goOn();
  await vi.runAllTimersAsync();
  expect(scheduled).toHaveLength(3);
  expect(store.getState().localNotificationRebuilding).toBe(false);
});
