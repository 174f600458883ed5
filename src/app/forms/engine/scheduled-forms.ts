import dayjs from 'dayjs';
import type { Site } from '../../sites/site';
import type { Form, FormAndInstance, FormInstance, ScheduledForms } from './form';
import { createFormAndInstance } from './form-and-instance';
import { isSameInstance } from './instance-identity';

export const NO_SCHEDULED_FORMS: ScheduledForms = { daily: [], weekly: [], monthly: [] };
const PERIODS = ['daily', 'weekly', 'monthly'] as const;

/** What the checklists of a date are built from. */
interface Schedule {
  selectedDate: string | null;
  startOfWeekday: number | undefined;
  selectedSite: Site | null;
}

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

/** An instance counts for its answer date, without one for the moment of its creation. */
export function isDateInRange(
  { answerDate, whenCreated }: Pick<FormInstance, 'answerDate' | 'whenCreated'>,
  start: number,
  end: number,
): boolean {
  const time = Number(answerDate || whenCreated);
  return time > start && time < end;
}

/** The checklists that are due, each filled with the instance that answers it. */
export function buildScheduledForms(
  former: ScheduledForms,
  schedule: Schedule & {
    availableForms: readonly Form[];
    formInstances: readonly FormInstance[] | null;
    /** Only what this staff member created counts; -1 for everybody's. */
    staffIdToFilterScheduledForms: number;
  },
): ScheduledForms {
  const { availableForms, selectedDate, selectedSite, staffIdToFilterScheduledForms: staffId } = schedule;
  const due = dueForms(availableForms, selectedDate);
  const preStart = former.daily.find(slot => slot.isPreStartForm);
  if (preStart) due.daily.unshift(createFormAndInstance(preStart.form, null, true));

  const instances = (schedule.formInstances ?? [])
    .filter(({ siteId }) => !selectedSite || siteId === selectedSite.siteId)
    .filter(({ createdByStaffId }) => staffId <= 0 || createdByStaffId === staffId)
    // the earliest answer goes to the earliest time of the day
    .sort((one, other) => Number(one.answerDate || 1) - Number(other.answerDate || 1));
  return fillSlots(due, instances, schedule);
}

/** The same checklists with one instance more, or with its newer record. */
export function placeInstance(
  scheduled: ScheduledForms,
  schedule: Schedule & { formInstance: FormInstance | null },
): ScheduledForms {
  const { formInstance, selectedSite } = schedule;
  if (!formInstance || (selectedSite && selectedSite.siteId !== formInstance.siteId)) return scheduled;
  const period = PERIODS.find(name => scheduled[name].some(slot => isSameInstance(slot, formInstance)));
  if (!period) return fillSlots(scheduled, [formInstance], schedule);
  return replaceSlots(scheduled, period, slot =>
    isSameInstance(slot, formInstance) ? createFormAndInstance(slot.form, formInstance, slot.isPreStartForm) : slot,
  );
}

export function removeInstance(scheduled: ScheduledForms, formInstanceId: number): ScheduledForms {
  const period = PERIODS.find(name => scheduled[name].some(slot => slot.formInstanceId === formInstanceId));
  if (!period) return scheduled;
  return replaceSlots(scheduled, period, slot =>
    slot.formInstanceId === formInstanceId ? createFormAndInstance(slot.form, null, slot.isPreStartForm) : slot,
  );
}

/** The day's pre-start form stands first. */
export function placePreStartForm(
  scheduled: ScheduledForms,
  preStartForm: Form,
  formInstance: FormInstance | null,
): ScheduledForms {
  const others = scheduled.daily.filter(slot => !slot.isPreStartForm);
  return { ...scheduled, daily: [createFormAndInstance(preStartForm, formInstance, true), ...others] };
}

function replaceSlots(
  scheduled: ScheduledForms,
  period: keyof ScheduledForms,
  replace: (slot: FormAndInstance, place: number) => FormAndInstance,
): ScheduledForms {
  return { ...scheduled, [period]: scheduled[period].map(replace) };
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

/** Each instance takes the first free slot of its form: in the day, else in the week, else in the month. */
function fillSlots(
  scheduled: ScheduledForms,
  instances: readonly FormInstance[],
  { selectedDate, startOfWeekday }: Schedule,
): ScheduledForms {
  const range = getAnswerDateRange(selectedDate, startOfWeekday);
  const periods = PERIODS.map(name => ({
    name,
    start: range[`${name}Start`],
    end: range[`${name}End`],
    free: freeSlots(scheduled[name]),
    taken: new Map<number, FormInstance>(),
  }));
  for (const instance of instances) {
    for (const { start, end, free, taken } of periods) {
      const place = isDateInRange(instance, start, end) ? free(instance) : undefined;
      if (place !== undefined) {
        taken.set(place, instance);
        break;
      }
    }
  }
  return periods
    .filter(({ taken }) => taken.size)
    .reduce(
      (filled, { name, taken }) =>
        replaceSlots(filled, name, (slot, place) => {
          const instance = taken.get(place);
          return instance ? fillSlot(slot, instance) : slot;
        }),
      scheduled,
    );
}

/** An instance of an earlier version of the form keeps that version. */
function fillSlot({ form, isPreStartForm }: FormAndInstance, instance: FormInstance): FormAndInstance {
  const version = form.formId === instance.formId ? form : { ...form, formId: instance.formId };
  return createFormAndInstance(version, instance, isPreStartForm);
}

/** Hands out the places of the free slots, form by form. */
function freeSlots(slots: readonly FormAndInstance[]): (instance: FormInstance) => number | undefined {
  const places = new Map<number, number[]>();
  const firstVersions = new Map<number, number>();
  slots.forEach(({ form: { formId, initialFormId }, formInstanceId, localId }, place) => {
    if (formInstanceId || localId) return;
    firstVersions.set(formId, initialFormId);
    const others = places.get(initialFormId);
    if (others) others.push(place);
    else places.set(initialFormId, [place]);
  });
  return ({ formId, initialFormId }) => places.get(initialFormId ?? firstVersions.get(formId) ?? 0)?.shift();
}
