import type { FormInstance } from './form';
import { findInstance } from './instance-identity';
import type { ListedPeriod, ListSource } from './listed-periods';
import { type AnswerDateRange, isDateInRange } from './scheduled-forms';

/** A list of instances as it is announced. */
export interface InstanceList {
  formInstances: FormInstance[];
  /** What it covers; nothing while more of it is to come. */
  periods: ListedPeriod[];
  /** Known when it was asked for, and no longer there. */
  goneInstances: FormInstance[];
}

/** Which instances a list holds. */
export interface Covered {
  periods: ListedPeriod[];
  organisationId: number;
  /** Without one, those of all sites. */
  siteId?: number | null;
  /** Without one, everybody's. */
  staffId?: number | null;
}

/** The periods of the checklists. */
export interface PeriodsToLoad extends Omit<Covered, 'periods'> {
  range: AnswerDateRange;
  /** The day brings the instances of every form, the week and the month only of these. */
  weeklyFormIds: number[];
  monthlyFormIds: number[];
}

export function periodsOf(
  { range, staffId, weeklyFormIds, monthlyFormIds }: PeriodsToLoad,
  source: ListSource,
): ListedPeriod[] {
  const from = { source, isWhole: source === 'server' && !staffId };
  const week = { ...from, start: range.weeklyStart, end: range.weeklyEnd, formIds: weeklyFormIds };
  const month = { ...from, start: range.monthlyStart, end: range.monthlyEnd, formIds: monthlyFormIds };
  return [
    { ...from, start: range.dailyStart, end: range.dailyEnd, formIds: [] },
    ...[week, month].filter(({ formIds }) => formIds.length),
  ];
}

/**
 * Those that the server's list should hold and does not: somebody has deleted them. What waits on the device, and what
 * has never reached the server, is none of them.
 */
export function findGone(
  known: readonly FormInstance[],
  listed: readonly FormInstance[],
  { periods, siteId, staffId }: Covered,
): FormInstance[] {
  const isOwn = (id: number | null | undefined) => !staffId || id === staffId;
  return known.filter(
    instance =>
      !!instance.formInstanceId &&
      !instance.isSavedOffline &&
      (!siteId || instance.siteId === siteId) &&
      isOwn(instance.createdByStaffId) &&
      isOwn(instance.lastModifiedByStaffId ?? staffId) &&
      periods.some(
        ({ start, end, formIds }) =>
          (!formIds.length || formIds.includes(instance.formId)) && isDateInRange(instance, start, end),
      ) &&
      !findInstance(listed, instance),
  );
}
