import dayjs from 'dayjs';

const units = ['years', 'months', 'weeks', 'days', 'hours', 'minutes', 'seconds', 'milliseconds'] as const;

/** The time between two moments, in the largest unit that meets the later one exactly. */
export function durationBetween(start: number, end: number): { duration: number; durationUnits: string } {
  const durationIn = (unit: (typeof units)[number]) => dayjs(end).diff(start, unit);
  const durationUnits = units.find(unit => dayjs(start).add(durationIn(unit), unit).valueOf() === end)!;
  return { duration: durationIn(durationUnits), durationUnits };
}
