import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import type { Site } from '../../sites/site';
import type { Form, FormInstance } from './form';
import { buildScheduledForms, getAnswerDateRange, NO_SCHEDULED_FORMS, placeInstance } from './scheduled-forms';

const text = (time: number) => dayjs(time).format('YYYY-MM-DD HH:mm:ss.SSS');

// 2026-03-04 is a Wednesday
it.each([
  ['2026-03-04', 1, '2026-03-02', '2026-03-08'],
  ['2026-03-08', 1, '2026-03-02', '2026-03-08'],
  ['2026-03-02', 1, '2026-03-02', '2026-03-08'],
  ['2026-03-07', undefined, '2026-03-01', '2026-03-07'],
  ['2026-03-04', 6, '2026-02-28', '2026-03-06'],
])('finds the week of %s that begins on weekday %s', (date, startOfWeekDay, first, last) => {
  const { weeklyStart, weeklyEnd } = getAnswerDateRange(date, startOfWeekDay);
  expect([text(weeklyStart), text(weeklyEnd)]).toEqual([`${first} 00:00:00.000`, `${last} 23:59:59.999`]);
});

const form = (formId: number, formFrequencyIdentifier: string, more: Partial<Form> = {}): Form => ({
  formId,
  initialFormId: formId,
  name: `Form ${formId}`,
  questions: [],
  isCheckList: true,
  formFrequencyIdentifier,
  ...more,
});
const instance = (formInstanceId: number, formId: number, answeredAt: string, more: Partial<FormInstance> = {}) =>
  ({
    formInstanceId,
    localId: formInstanceId,
    formId,
    initialFormId: formId,
    answerDate: String(dayjs(answeredAt).valueOf()),
    siteId: 1,
    createdByStaffId: 5,
    ...more,
  }) as FormInstance;

const wednesday = {
  availableForms: [
    form(1, 'Daily', { timesOfDay: '4:30 PM' }),
    form(1, 'Daily', { timesOfDay: '8:00 AM' }),
    form(2, 'Daily'),
    form(3, 'Daily', { daysOfWeek: 'Mon,Tue' }),
    form(4, 'Weekly'),
    form(5, 'Monthly', { monthsOfYear: 'Mar,Sep' }),
    form(6, 'Monthly', { monthsOfYear: 'Apr' }),
  ],
  formInstances: [] as FormInstance[],
  selectedDate: '2026-03-04',
  startOfWeekday: 1,
  selectedSite: { siteId: 1 } as Site,
  staffIdToFilterScheduledForms: -1,
};
/** Form, time and instance of every slot. */
const slots = (scheduled = NO_SCHEDULED_FORMS) =>
  [scheduled.daily, scheduled.weekly, scheduled.monthly].map(list =>
    list.map(slot => [slot.form.formId, slot.form.timesOfDay, slot.formInstanceId]),
  );

it('builds the checklists that are due, by time, and fills them in the order of the answers', () => {
  const formInstances = [
    instance(12, 1, '2026-03-04 15:00'),
    instance(11, 1, '2026-03-04 09:00'),
    instance(13, 1, '2026-03-04 16:00'), // a third for two times of the day
    instance(14, 2, '2026-03-04 00:00'), // belongs to no day
    instance(15, 40, '2026-03-02 10:00', { initialFormId: 4 }), // an earlier version
    instance(16, 5, '2026-03-30 10:00', { siteId: 2 }),
  ];
  expect(slots(buildScheduledForms(NO_SCHEDULED_FORMS, { ...wednesday, formInstances }))).toEqual([
    [
      [1, '8:00 AM', 11],
      [2, undefined, undefined],
      [1, '4:30 PM', 12],
    ],
    [[40, undefined, 15]],
    [[5, undefined, undefined]],
  ]);
});

it('counts only the own checklists where everybody fills in theirs', () => {
  const formInstances = [instance(11, 2, '2026-03-04 09:00', { createdByStaffId: 6 })];
  const due = { ...wednesday, formInstances, staffIdToFilterScheduledForms: 5 };
  expect(slots(buildScheduledForms(NO_SCHEDULED_FORMS, due))[0]).toContainEqual([2, undefined, undefined]);
});

it('takes a saved instance in, then its newer record, and changes nothing for another site’s', () => {
  const due = buildScheduledForms(NO_SCHEDULED_FORMS, wednesday);
  const saved = instance(11, 4, '2026-03-05 09:00', { isComplete: false });
  const begun = placeInstance(due, { ...wednesday, formInstance: saved });
  expect(begun.weekly).toMatchObject([{ formInstanceId: 11, isComplete: false }]);
  expect(begun.daily).toBe(due.daily);

  const done = placeInstance(begun, { ...wednesday, formInstance: { ...saved, isComplete: true } });
  expect(done.weekly).toMatchObject([{ formInstanceId: 11, isComplete: true }]);
  expect(placeInstance(done, { ...wednesday, formInstance: { ...saved, siteId: 2 } })).toBe(done);
});
