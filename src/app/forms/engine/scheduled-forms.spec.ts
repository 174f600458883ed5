import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import type { Form, FormInstance } from './form';
import { periodsOf } from './instance-list';
import { buildScheduledForms, getAnswerDateRange, type ScheduleSources } from './scheduled-forms';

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

const range = getAnswerDateRange('2026-03-04', 1);
const wednesday: ScheduleSources = {
  availableForms: [
    form(1, 'Daily', { timesOfDay: '4:30 PM' }),
    form(1, 'Daily', { timesOfDay: '8:00 AM' }),
    form(2, 'Daily'),
    form(3, 'Daily', { daysOfWeek: 'Mon,Tue' }),
    form(4, 'Weekly'),
    form(5, 'Monthly', { monthsOfYear: 'Mar,Sep' }),
    form(6, 'Monthly', { monthsOfYear: 'Apr' }),
  ],
  formInstances: [],
  listedPeriods: periodsOf({ organisationId: 7, range, weeklyFormIds: [4], monthlyFormIds: [] }, 'device'),
  selectedDate: '2026-03-04',
  startOfWeekDay: 1,
  siteId: 1,
  staffId: 5,
  staffIdToFilterScheduledForms: -1,
  preStartInitialFormId: undefined,
};
/** Form, time and instance of every slot. */
const slotsOf = (sources: Partial<ScheduleSources>) => {
  const { daily, weekly, monthly } = buildScheduledForms({ ...wednesday, ...sources });
  return [daily, weekly, monthly].map(list =>
    list.map(slot => [slot.form.formId, slot.form.timesOfDay, slot.formInstanceId]),
  );
};

it('builds the checklists that are due, by time, and fills them in the order of the answers', () => {
  const formInstances = [
    instance(10, 1, '2026-03-04 08:00', { whenDeleted: 1 }),
    instance(12, 1, '2026-03-04 15:00', { isComplete: true }),
    instance(13, 1, '2026-03-04 08:30'), // a third for two times of the day, half done
    instance(11, 1, '2026-03-04 09:00', { isComplete: true }),
    instance(17, 1, '2026-03-04 16:00', { isComplete: true }), // one more
    instance(14, 2, '2026-03-04 00:00'), // belongs to no day
    instance(15, 40, '2026-03-02 10:00', { initialFormId: 4 }), // an earlier version
    instance(16, 5, '2026-03-30 10:00', { siteId: 2 }),
  ];
  expect(slotsOf({ formInstances })).toEqual([
    [
      [1, '8:00 AM', 11],
      [2, undefined, undefined],
      [1, '4:30 PM', 12],
    ],
    [[40, undefined, 15]],
    [[5, undefined, undefined]],
  ]);
});

it.each<[string, [id: number, time: string, isComplete: boolean, timesOfDay?: string][], number, number | undefined]>([
  [
    'leaves the afternoon round due where the morning’s was done twice',
    [
      [11, '08:05', true],
      [12, '08:20', true],
    ],
    11,
    undefined,
  ],
  [
    'leaves it due where somebody else has begun the morning’s',
    [
      [11, '08:05', false],
      [12, '08:20', true],
    ],
    12,
    undefined,
  ],
  [
    'has it half done where the morning’s was done twice',
    [
      [11, '08:05', true],
      [12, '08:20', true],
      [13, '16:35', false, '4:30 PM'],
    ],
    11,
    13,
  ],
  [
    'knows it, begun early from a list that lacked the morning’s',
    [
      [11, '08:05', true],
      [12, '15:40', false],
    ],
    11,
    12,
  ],
  [
    'has the morning’s half done beside the afternoon’s, done on a phone that lacked it',
    [
      [11, '08:05', false],
      [12, '16:10', true],
    ],
    11,
    12,
  ],
  [
    'has the afternoon’s done by somebody whose list lacked the morning’s, beside a half-done one',
    [
      [11, '08:05', true],
      [12, '16:32', false, '4:30 PM'],
      [13, '16:35', true],
    ],
    11,
    13,
  ],
  [
    'has the afternoon’s half done where the morning’s was done again, hours late',
    [
      [11, '08:05', true],
      [12, '14:40', true],
      [13, '16:35', false, '4:30 PM'],
    ],
    11,
    13,
  ],
  [
    'has it half done where the morning’s was done right before it',
    [
      [11, '15:40', true],
      [12, '16:35', false, '4:30 PM'],
    ],
    11,
    12,
  ],
  [
    'has both done where the morning’s was deleted, and done again after it',
    [
      [12, '16:35', true, '4:30 PM'],
      [13, '17:00', true, '4:30 PM'],
    ],
    12,
    13,
  ],
])('%s', (_, rounds, morning, afternoon) => {
  const formInstances = rounds.map(([id, time, isComplete, timesOfDay = '8:00 AM']) =>
    instance(id, 1, `2026-03-04 ${time}`, { isComplete, timesOfDay }),
  );
  expect(slotsOf({ formInstances })[0]).toEqual([
    [1, '8:00 AM', morning],
    [2, undefined, undefined],
    [1, '4:30 PM', afternoon],
  ]);
});

it('has what waits on this device, where a colleague has begun the same', () => {
  const formInstances = [
    instance(11, 2, '2026-03-04 08:30'),
    instance(12, 2, '2026-03-04 09:00', { isSavedOffline: true }),
  ];
  expect(slotsOf({ formInstances })[0]).toContainEqual([2, undefined, 12]);
});

it('has none before anybody has said what is done', () => {
  expect(slotsOf({ listedPeriods: [] })).toEqual([[], [], []]);
});

it.each<[string, Partial<FormInstance>, Partial<ScheduleSources>, preStart: boolean, checklist: boolean]>([
  ["a colleague's in a team", { createdByStaffId: 6, lastModifiedByStaffId: 6 }, {}, false, true],
  ["a colleague's that the user has signed", { createdByStaffId: 6, lastModifiedByStaffId: 5 }, {}, false, true],
  ["the user's own that a colleague has signed", { lastModifiedByStaffId: 6 }, {}, true, true],
  ["a colleague's", { createdByStaffId: 6 }, { staffIdToFilterScheduledForms: 5 }, false, false],
  ["the user's own", {}, { staffIdToFilterScheduledForms: 5 }, true, true],
  [
    'one that is saved for the first time',
    { createdByStaffId: null, formInstanceId: null },
    { staffIdToFilterScheduledForms: 5 },
    true,
    true,
  ],
])('knows whose checklist is done by %s', (_, more, sources, isPreStartDone, isChecklistDone) => {
  const [preStart, checklist] = [form(8, 'None'), form(9, 'Daily')];
  const { daily } = buildScheduledForms({
    ...wednesday,
    availableForms: [preStart, checklist],
    preStartInitialFormId: 8,
    formInstances: [instance(21, 8, '2026-03-04 07:00', more), instance(22, 9, '2026-03-04 07:00', more)],
    ...sources,
  });
  expect(daily.map(({ localId }) => !!localId)).toEqual([isPreStartDone, isChecklistDone]);
});

it.each([
  ['of a colleague is open for everybody else', 6, undefined],
  ['counts for an account that belongs to nobody', undefined, 21],
])('a quiz %s', (_, staffId, expected) => {
  const availableForms = [form(9, 'Daily', { formPurpose: 'Quiz' })];
  const formInstances = [instance(21, 9, '2026-03-04 07:00')];
  expect(slotsOf({ availableForms, formInstances, staffId })[0]).toEqual([[9, undefined, expected]]);
});
