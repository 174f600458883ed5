import dayjs from 'dayjs';
import { isSame } from '../../services/same-list';
import { startOfDayIn } from '../../services/time-zones';
import type { Organisation } from '../../signin/organisation';
import type { AppState } from '../../store/app-state';
import { groupBy } from '../../store/group-by';
import { hasSameFields } from '../../store/has-same-fields';
import { findInUse } from './available-forms';
import type { Form, FormAndInstance, FormInstance, ScheduledForms } from './form';
import { createFormAndInstance } from './form-and-instance';
import { sourceOf } from './listed-periods';
import { beginningOf } from './past-midnight';
import { isCreatedBy, isOwnQuiz, staffIdToFilterScheduledForms } from './schedule-filter';

export const NO_SCHEDULED_FORMS: ScheduledForms = { daily: [], weekly: [], monthly: [] };
const HOUR = 60 * 60_000;
const PERIODS = ['daily', 'weekly', 'monthly'] as const;

/** The selected day, its week and its month, each with its first and last millisecond. */
export interface AnswerDateRange {
  dailyStart: number;
  dailyEnd: number;
  weeklyStart: number;
  weeklyEnd: number;
  monthlyStart: number;
  monthlyEnd: number;
}

/** The week is the seven days from the organisation's first weekday (0 is Sunday) that hold the date. */
export function getAnswerDateRange(date: string | null, startOfWeekDay = 0): AnswerDateRange {
  const day = dayjs(date ?? undefined);
  const firstOfWeek = day.subtract((day.day() - startOfWeekDay + 7) % 7, 'day');
  return {
    dailyStart: day.startOf('day').valueOf(),
    dailyEnd: day.endOf('day').valueOf(),
    weeklyStart: firstOfWeek.startOf('day').valueOf(),
    weeklyEnd: firstOfWeek.add(6, 'day').endOf('day').valueOf(),
    monthlyStart: day.startOf('month').valueOf(),
    monthlyEnd: day.endOf('month').valueOf(),
  };
}

/**
 * Whether the organisation is closed for the whole of the day, as it passes where its office is. Its periods are
 * "start|end", joined by commas.
 */
export function isClosedOn(
  date: string | null,
  organisation: Pick<Organisation, 'closedDates' | 'ianaTimezone'> | null,
): boolean {
  const { closedDates, ianaTimezone } = organisation ?? {};
  if (!closedDates) return false;
  const day = dayjs(date ?? undefined);
  const [first, next] = [day, day.add(1, 'day')].map(day => startOfDayIn(ianaTimezone, day.format('YYYY-MM-DD')));
  return closedDates.split(',').some(period => {
    const [start, end] = period.split('|');
    return !!end && first >= Number(start) && next - 1 <= Number(end);
  });
}

type Dated = Pick<FormInstance, 'answerDate' | 'whenCreated'>;

/** What an instance counts for: its answer date, without one the moment of its creation. */
export const momentOf = ({ answerDate, whenCreated }: Dated): number => Number(answerDate || whenCreated);

export function isDateInRange(instance: Dated, start: number, end: number): boolean {
  const time = momentOf(instance);
  return time > start && time < end;
}

/** What the checklists of the selected day, its week and its month depend on. */
const sourcesOf = (state: AppState) => {
  const { formState, globalConstant, organisationState, selectedDate, siteState, userState } = state;
  return {
    availableForms: formState.availableForms,
    formInstances: formState.formInstances,
    listedPeriods: formState.listedPeriods,
    selectedDate,
    startOfWeekDay: organisationState?.startOfWeekDay,
    siteId: siteState.selectedSite?.siteId,
    staffId: userState.user?.staffId,
    staffIdToFilterScheduledForms: staffIdToFilterScheduledForms(state),
    preStartInitialFormId: globalConstant?.dailyPrestartInitialFormId,
  };
};
export type ScheduleSources = ReturnType<typeof sourcesOf>;

/** The state with its checklists as everything that is known makes them, whichever action has brought it. */
export function withScheduledForms(state: AppState, former?: AppState): AppState {
  const sources = sourcesOf(state);
  if (former && hasSameFields(sources, sourcesOf(former))) return state;
  const { scheduledForms: held } = state.formState;
  const built = buildScheduledForms(sources);
  const scheduledForms = {
    daily: keepUnchanged(held.daily, built.daily),
    weekly: keepUnchanged(held.weekly, built.weekly),
    monthly: keepUnchanged(held.monthly, built.monthly),
  };
  if (hasSameFields(scheduledForms, held)) return state;
  return { ...state, formState: { ...state.formState, scheduledForms } };
}

/**
 * The checklists that are due, each filled with the instance that answers it; none before somebody has said what is done.
 * An instance fills one slot at most: in the day, else in the week, else in the month.
 */
export function buildScheduledForms(sources: ScheduleSources): ScheduledForms {
  const { availableForms, listedPeriods, selectedDate } = sources;
  const range = getAnswerDateRange(selectedDate);
  if (!availableForms || sourceOf(listedPeriods, range.dailyStart, range.dailyEnd) === undefined) {
    return NO_SCHEDULED_FORMS;
  }
  return fillScheduledForms(sources);
}

/** Those of another day, with the instances that this device knows of. */
export const scheduledFormsOn = (
  selectedDate: string,
  formInstances: FormInstance[],
  state: AppState,
): ScheduledForms => fillScheduledForms({ ...sourcesOf(state), formInstances, selectedDate });

function fillScheduledForms(sources: ScheduleSources): ScheduledForms {
  const { preStartInitialFormId, selectedDate, siteId, staffId } = sources;
  const availableForms = sources.availableForms ?? [];
  const range = getAnswerDateRange(selectedDate, sources.startOfWeekDay);
  const [start, end] = [Math.min(range.weeklyStart, range.monthlyStart), Math.max(range.weeklyEnd, range.monthlyEnd)];
  const instances = (sources.formInstances ?? [])
    // one that somebody has deleted stays on this device, and answers nothing
    .filter(instance => !instance.whenDeleted && (!siteId || instance.siteId === siteId))
    .filter(instance => isDateInRange(instance, start, end))
    // the earliest answer goes to the earliest time of the day
    .sort((one, other) => Number(one.answerDate || 1) - Number(other.answerDate || 1));
  const { staffIdToFilterScheduledForms: onlyStaffId } = sources;
  const counted = instances.filter(
    instance =>
      (onlyStaffId <= 0 || isCreatedBy(instance, onlyStaffId)) &&
      // a colleague's quiz answers nobody else's
      (!isOwnQuiz(findInUse(availableForms, instance), staffId) || isCreatedBy(instance, staffId!)),
  );

  const preStartForm =
    preStartInitialFormId && availableForms.find(form => form.initialFormId === preStartInitialFormId);
  if (!preStartForm) return fillSlots(dueForms(availableForms, selectedDate), counted, range);
  // everybody on a site owes one of their own, whoever corrects it later
  const preStart = instances.find(
    instance =>
      instance.initialFormId === preStartInitialFormId &&
      isDateInRange(instance, range.dailyStart, range.dailyEnd) &&
      !!staffId &&
      isCreatedBy(instance, staffId),
  );
  const others = counted.filter(instance => instance !== preStart);
  const { daily, ...later } = fillSlots(dueForms(availableForms, selectedDate), others, range);
  return { daily: [createFormAndInstance(preStartForm, preStart ?? null, true), ...daily], ...later };
}

/** What is as it was stays the same record, so that only news is drawn. */
function keepUnchanged(held: FormAndInstance[], built: FormAndInstance[]): FormAndInstance[] {
  const slots = built.map((slot, place) => (isSame(slot, held[place]) ? held[place] : slot));
  return slots.length === held.length && slots.every((slot, place) => slot === held[place]) ? held : slots;
}

function dueForms(availableForms: readonly Form[], selectedDate: string | null): ScheduledForms {
  const date = dayjs(selectedDate ?? undefined);
  const [day, month] = [date.format('ddd'), date.format('MMM')];
  const checklists = (frequency: string) =>
    availableForms.filter(form => form.isCheckList && form.formFrequencyIdentifier === frequency);
  const emptySlot = (form: Form) => createFormAndInstance(form, null);
  return {
    daily: checklists('Daily')
      .filter(({ daysOfWeek }) => !daysOfWeek || daysOfWeek.includes(day))
      .map(form => ({ form, minutes: minutesOfDay(form.timesOfDay) }))
      .sort((one, other) => one.minutes - other.minutes)
      .map(({ form }) => emptySlot(form)),
    weekly: checklists('Weekly').map(emptySlot),
    monthly: checklists('Monthly')
      .filter(({ monthsOfYear }) => !monthsOfYear || monthsOfYear.includes(month))
      .map(emptySlot),
  };
}

/** Of a time such as "9:30 AM"; a form without one counts as due at noon. */
export function minutesOfDay(time: string | null | undefined): number {
  const [, hours, minutes, half] = /(\d+):(\d+) ?([AP])M/i.exec(time ?? '') ?? ['', '12', '0', 'P'];
  return (Number(hours) % 12) * 60 + Number(minutes) + (half.toUpperCase() === 'P' ? 12 * 60 : 0);
}

/** A form may have got a new version since somebody began it. */
export const firstVersionOf = ({ formId, initialFormId }: Pick<FormInstance, 'formId' | 'initialFormId'>): number =>
  initialFormId ?? formId;

/** Each instance fills one slot at most: in the day, else in the week, else in the month. */
function fillSlots(due: ScheduledForms, instances: readonly FormInstance[], range: AnswerDateRange): ScheduledForms {
  const firstVersions = new Map(
    PERIODS.flatMap(name => due[name].map(({ form }) => [form.formId, form.initialFormId])),
  );
  const byForm = groupBy(instances, ({ formId, initialFormId }) => initialFormId ?? firstVersions.get(formId));
  const placed = new Set<FormInstance>();
  const [daily, weekly, monthly] = PERIODS.map(name => {
    const [start, end] = [range[`${name}Start`], range[`${name}End`]];
    const slots = [...due[name]];
    for (const [formId, places] of groupBy([...slots.keys()], place => slots[place].form.initialFormId)) {
      const begun = byForm.get(formId)?.filter(one => !placed.has(one) && isDateInRange(one, start, end)) ?? [];
      const forms = places.map(place => slots[place].form);
      withoutDoubled(begun, forms).forEach((instance, index) => {
        slots[places[index]] = fillSlot(forms[index], instance);
        placed.add(instance);
      });
    }
    return slots;
  });
  return { daily, weekly, monthly };
}

/**
 * Two people may do a round without knowing of each other: a finished one stands for it, and the next one is still due. Of
 * what is half done, that which waits on this device comes first, or its answers would seem to be lost.
 */
function withoutDoubled(instances: readonly FormInstance[], times: readonly Form[]): readonly FormInstance[] {
  if (instances.length < 2) return instances;
  const rounds = new Map<Form | FormInstance, FormInstance[]>();
  for (const instance of instances) {
    const round = roundOf(instance, times, time => !rounds.has(time)) ?? instance;
    rounds.set(round, [...(rounds.get(round) ?? []), instance]);
  }
  const rank = ({ isComplete, isSavedOffline }: FormInstance) => (isComplete ? 0 : isSavedOffline ? 1 : 2);
  const counted = [...rounds.values()]
    .flatMap(all => all.find(({ isComplete }) => isComplete) ?? all)
    .sort((one, other) => rank(one) - rank(other))
    .slice(0, times.length);
  return instances.filter(instance => counted.includes(instance));
}

/**
 * The one that it names, or one before it that nobody has begun. Where there is none, its list lacked what others had
 * begun: it is of the nearest from there on. None for a check that names no time of the form.
 */
function roundOf(instance: FormInstance, times: readonly Form[], isFree: (time: Form) => boolean): Form | undefined {
  const named = times.findIndex(({ timesOfDay }) => timesOfDay === instance.timesOfDay);
  const free = times.slice(0, named + 1).findLast(isFree);
  if (free || named < 0) return free;
  // nobody begins a round much earlier
  const isNear = (time: Form) => dueOnDayOf(instance, time) - beginningOf(instance) < HOUR;
  return placeOf(instance, [times[named], ...times.slice(named + 1).filter(isNear)]);
}

/** Of the times at which a form is due, the one for which somebody has begun it. */
export function placeOf(instance: FormInstance, times: readonly Form[]): Form {
  const distanceTo = (time: Form) => Math.abs(beginningOf(instance) - dueOnDayOf(instance, time));
  return times.toSorted((one, other) => distanceTo(one) - distanceTo(other))[0];
}

const dueOnDayOf = (instance: FormInstance, { timesOfDay }: Form) =>
  +dayjs(momentOf(instance)).startOf('day').minute(minutesOfDay(timesOfDay));

/** An instance of an earlier version of the form keeps that version. */
const fillSlot = (form: Form, instance: FormInstance): FormAndInstance =>
  createFormAndInstance(form.formId === instance.formId ? form : { ...form, formId: instance.formId }, instance);
