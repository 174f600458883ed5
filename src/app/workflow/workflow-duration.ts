import dayjs, { type QUnitType } from 'dayjs';
import type { WorkflowContainer } from './workflow-container';

const units = ['years', 'months', 'weeks', 'days', 'hours', 'minutes', 'seconds', 'milliseconds'] as const;

/** The time between two moments, in the largest unit that meets the later one exactly. */
export function durationBetween(start: number, end: number): { duration: number; durationUnits: string } {
  const durationIn = (unit: (typeof units)[number]) => dayjs(end).diff(start, unit);
  const durationUnits = units.find(unit => dayjs(start).add(durationIn(unit), unit).valueOf() === end)!;
  return { duration: durationIn(durationUnits), durationUnits };
}

/** From when and for how long a form was to hold when it was declined: a start that has passed is not asked for again. */
export function formerTerms(
  container: WorkflowContainer | undefined,
  formInstanceId: number | null | undefined,
  durationUnits: string | undefined,
): { start?: string; duration?: number } | undefined {
  if (!container?.childApprovalTasks.some(({ entityId }) => entityId === formInstanceId)) return undefined;
  const start = dayjs(Number(container.startDate));
  const { endDate } = container;
  return {
    start: start.isAfter(dayjs()) ? start.format() : undefined,
    // days differ in length where the clocks change, as they do elsewhere on other days
    duration: endDate ? Math.round(dayjs(Number(endDate)).diff(start, durationUnits as QUnitType, true)) : undefined,
  };
}
