import { expect, it } from 'vitest';
import type { Bulletin } from '../bulletins/bulletin';
import type { FormAndInstance, FormInstance } from '../forms/engine/form';
import { isClosedOn } from '../forms/engine/scheduled-forms';
import type { AppState } from '../store/app-state';
import type { Task } from '../tasks/task';
import { countWork, openCountOf, type Work, workOf } from './work-list';

const at = (text: string) => new Date(text).getTime();
/** A Friday; the selected day is the Wednesday before, in a week that begins on Monday. */
const now = at('2026-12-18T10:00');
const dayStart = at('2026-12-16T00:00');
const dayEnd = at('2026-12-17T00:00') - 1;
const weekEnd = at('2026-12-21T00:00') - 1;
const endOfToday = at('2026-12-19T00:00') - 1;

interface Records {
  bulletins?: Partial<Bulletin>[];
  tasks?: Partial<Task>[];
  formInstances?: Partial<FormInstance>[];
}

const stateWith = ({ bulletins = [], tasks = [], formInstances = [] }: Records, more: object = {}) =>
  ({
    appName: 'Kelvo',
    selectedDate: '2026-12-16',
    globalConstant: { checkInCheckOutInitialFormId: 9 },
    organisationState: { startOfWeekDay: 1 },
    userState: { user: { userId: 1, staffId: 2 } },
    staffState: { staffList: [{ staffId: 2, position: 'Crane crew' }] },
    siteState: { selectedSite: { siteId: 3, pinnedInitialFormIds: '' } },
    bulletinState: { bulletins },
    tasksState: { tasksList: tasks },
    formState: {
      availableForms: [{ initialFormId: 8, isCheckList: true, formFrequencyIdentifier: 'Daily' }],
      formInstances,
      scheduledForms: { daily: [], weekly: [], monthly: [] },
      pinnedFormInstances: [],
    },
    ...more,
  }) as unknown as AppState;

const find = (records: Records, more?: object): Work => workOf(stateWith(records, more), now);

/** Where the record is listed. */
function placesOf(records: Records): string[] {
  const { daily, monthly, weekly, ...work } = find(records);
  const lists = { ...work, daily: Object.values(daily).flat(), weekly: Object.values(weekly).flat() };
  return Object.entries({ ...lists, monthly: Object.values(monthly).flat() }).flatMap(([name, list]) =>
    Array.isArray(list) && list.length ? name : [],
  );
}

const item = (itemType: string, state: string, more: Partial<Bulletin>) => ({
  bulletins: [
    { type: 'Workflow', itemType, message: `Hot (west) 4 (${state}) : A : B`, targetUserId: 1, siteId: 3, ...more },
  ] as Partial<Bulletin>[],
});
const followOn = (whenDue: number | null, state = 'In Progress', more: Partial<Bulletin> = {}) =>
  item('Form', state, { status: 'To Do', whenDue, ...more });
const approval = (state: string, whenCreated?: number) =>
  item('ApprovalTask', state, { status: 'Approved', whenCreated });
const update = (more: Partial<Bulletin> = {}, state = 'Approved') =>
  item('ApprovalUpdate', state, { status: 'Approved', ...more });
const action = (whenDue: number | null, more: Partial<Bulletin> = {}) => ({
  bulletins: [{ isAction: true, staffId: 2, status: 'To Do', message: 'Fix it', whenDue, ...more }] as Bulletin[],
});
const task = (whenDue: number | null, more: Partial<Task> = {}) => ({
  tasks: [{ status: 'To Do', whenDue, assignments: [{ parentTypeId: 7, parentId: 2 }], ...more }] as Task[],
});
const form = (more: Partial<FormInstance>) => ({
  formInstances: [{ localId: 5, siteId: 3, createdByStaffId: 2, initialFormId: 1, ...more }],
});

it.each<[name: string, records: Records, places: string[]]>([
  ['a follow-on form from long ago', followOn(1), ['daily']],
  ['one without a date', followOn(null), ['daily']],
  ['one due as the selected day ends', followOn(dayEnd), ['weekly']],
  ['one due as the week ends', followOn(weekEnd), ['monthly']],
  ['one due next month', followOn(at('2027-01-02T09:00')), []],
  ['one at another site', followOn(1, 'In Progress', { siteId: 4 }), []],
  ['one for somebody else', followOn(1, 'In Progress', { targetUserId: 4 }), []],
  ['one that is filled in', followOn(1, 'In Progress', { status: 'Complete' }), []],
  ['one of a void workflow', followOn(dayStart, 'Void'), []],
  ['one that expired the afternoon before', followOn(at('2026-12-15T12:00'), 'Expired'), ['daily']],
  ['one that expired earlier', followOn(at('2026-12-15T12:00') - 1, 'Expired'), []],

  ['an approval task', approval('Submitted', 1), ['daily']],
  ['one of a void workflow from that day', approval('Void', dayStart), ['daily']],
  ['one of a void workflow from the day before', approval('Void', dayStart - 1), []],
  ['one of a closed workflow from nobody knows when', approval('Closed'), []],
  ['news of an approval', update(), ['approvalUpdates']],
  ['news of a closed workflow', update({}, 'Closed'), []],
  ['news without a decision', update({ status: 'To Do' }), []],
  ['a workflow item without a text', update({ message: undefined }), ['approvalUpdates']],

  ['an action that is late', action(1), ['daily']],
  ['one without a date', action(null), ['daily']],
  ['one due as today ends', action(endOfToday), ['daily']],
  ['one due in three days', action(now + 3 * 86_400_000), ['weekly']],
  ['one due in a week to the minute', action(at('2026-12-25T10:00')), []],
  ['one that is done', action(1, { status: 'Done' }), []],
  ["somebody else's", action(1, { staffId: 4 }), []],

  ['a task without a date', task(null), ['daily']],
  ['one due as today ends', task(endOfToday), ['daily', 'weekly']],
  ['one due in a week to the minute', task(at('2026-12-25T10:00')), ['weekly']],
  ['one on hold', task(1, { status: 'On Hold' }), ['daily']],
  ['one that is only planned', task(1, { status: 'Planned' }), []],
  ['one for the crew', task(1, { assignments: [{ parentTypeId: 11, parentCategoryName: 'Crane crew' }] }), ['daily']],
  ['one for nobody', task(1, { assignments: [] }), []],

  ['a form in progress', form({}), ['formsInProgress']],
  ["a colleague's", form({ createdByStaffId: 4 }), []],
  ['a complete one', form({ isComplete: true }), []],
  ['a check-in', form({ initialFormId: 9 }), []],
  ['a register', form({ pinnedInstance: true }), []],
  ['one at another site', form({ siteId: 4 }), []],
])('finds the place of %s', (_, records, places) => {
  expect(placesOf(records)).toEqual(places);
});

const others = [{ parentTypeId: 7, parentId: 4 }];
const me = { parentTypeId: 7, parentId: 2 };
const crew = { parentTypeId: 11, parentCategoryName: 'Crane crew' };

it.each<[name: string, action: Partial<Bulletin>, task: Partial<Task>, daily: string[], weekly: string[]]>([
  ['once', {}, {}, ['actions'], []],
  ['on the day to which its task was moved', {}, { whenDue: now + 3 * 86_400_000 }, [], ['actions']],
  ['no more for whom it was taken from', {}, { assignments: others }, [], []],
  [
    'at once for whom it was given to, before its task is loaded again',
    { whenLastModified: 5 },
    { assignments: others },
    ['actions'],
    [],
  ],
  ['for the second person that it is assigned to', { staffId: 4 }, { assignments: [...others, me] }, ['tasks'], []],
  ['for a team', { staffId: null }, { assignments: [crew] }, ['tasks'], []],
  ['no more once its task is done', {}, { status: 'Completed' }, [], []],
  ['no more once it is done, whatever its task says yet', { status: 'Done' }, {}, [], []],
])('lists an action that is known as a task, too, %s', (_, actionFields, taskFields, daily, weekly) => {
  const { bulletins } = action(1, { bulletinId: 8, ...actionFields });
  const work = find({ bulletins, ...task(1, { bulletinId: 8, ...taskFields }) });
  const listsOf = (lists: object) => Object.entries(lists).flatMap(([name, { length }]) => (length ? name : []));
  expect([listsOf(work.daily), listsOf(work.weekly)]).toEqual([daily, weekly]);
});

it.each<[name: string, begun: string, now: string, isListed: boolean, more?: Partial<FormInstance>]>([
  ['the selected day', '2026-12-16T23:59', '2026-12-18T10:00', true],
  ['another day', '2026-12-17T19:00', '2026-12-18T10:00', false],
  ['the day that has just ended', '2026-12-17T19:00', '2026-12-18T03:59', true],
  ['another day, from the Form Library', '2026-12-17T19:00', '2026-12-18T10:00', true, { isAdHoc: true }],
])('knows whether to go on in this list with a daily checklist of %s', (_, begun, now, isListed, more) => {
  const { formInstances } = form({ initialFormId: 8, answerDate: String(at(begun)), ...more });
  expect(workOf(stateWith({ formInstances }), at(now)).formsInProgress).toHaveLength(Number(isListed));
});

it('lists tasks with a date first, and none where people work as a team', () => {
  const tasks = [...task(null).tasks, ...task(2).tasks, ...task(1).tasks];
  expect(find({ tasks }).daily.tasks.map(({ whenDue }) => whenDue)).toEqual([2, 1, null]);
  const team = { organisationState: { useScheduledFormsInTeamMode: true } };
  expect(find({ tasks, ...form({ createdByStaffId: 4 }) }, team)).toMatchObject({
    daily: { tasks: [] },
    formsInProgress: [{ localId: 5 }],
  });
});

it('counts what is done', () => {
  const { daily } = find(approval('Submitted', 1));
  const forms = [{ isComplete: true }, {}] as FormAndInstance[];
  expect(countWork({ ...daily, forms })).toEqual({ done: 2, total: 3 });
});

it.each([
  [`${dayStart}|${dayEnd}`, true],
  [`1|2,${dayStart - 1}|${weekEnd}`, true],
  [`${dayStart}|${at('2026-12-16T18:00')}`, false],
  [`${dayStart}`, false],
  ['', false],
])('knows by "%s" whether a day is closed', (closedDates, isClosed) => {
  expect(isClosedOn('2026-12-16', { closedDates, ianaTimezone: '' })).toBe(isClosed);
});

it('closes all sites on the day that passes where the organisation is', () => {
  const christmas = [Date.UTC(2026, 11, 24, 11), Date.UTC(2026, 11, 25, 11) - 1].join('|');
  const closedOn = (day: string) => isClosedOn(day, { closedDates: christmas, ianaTimezone: 'Pacific/Auckland' });
  expect(['2026-12-24', '2026-12-25', '2026-12-26'].map(closedOn)).toEqual([false, true, false]);
});

it('counts what waits for the user on the selected day, more strictly than the list', () => {
  const count = (records: Records, more?: object) => openCountOf(stateWith(records, more), now);
  const counted: [records: Records, isCounted: boolean][] = [
    [action(dayEnd - 1), true],
    [action(null), true],
    [action(endOfToday), false],
    [action(null, { status: '' as never }), false],
    [item('ApprovalTask', 'In Progress', { status: 'Submitted' }), true],
    [approval('In Progress'), false],
    [followOn(dayEnd - 1, 'In Progress', { siteId: null }), true],
    [followOn(dayEnd - 1, 'In Progress', { siteId: 4 }), false],
    [task(endOfToday), true],
    [update(), false],
  ];
  for (const [records, isCounted] of counted) expect(count(records), JSON.stringify(records)).toBe(Number(isCounted));

  const daily = [{ isComplete: true }, { isComplete: false }, {}];
  expect(count({}, { formState: { scheduledForms: { daily, weekly: [{}], monthly: [{}] } } })).toBe(2);
});
