import dayjs from 'dayjs';
import type { TimeRange } from './dashboard';

export const TimePeriods = {
  THIS_WEEK: 'TimePeriods.THIS_WEEK',
  LAST_SEVEN_DAYS: 'TimePeriods.LAST_SEVEN_DAYS',
  TODAY: 'TimePeriods.TODAY',
  THIS_MONTH: 'TimePeriods.THIS_MONTH',
  LAST_12_MONTHS: 'TimePeriods.LAST_12_MONTHS',
  THIS_YEAR: 'TimePeriods.THIS_YEAR',
  CUSTOM: 'TimePeriods.CUSTOM',
  SINCE_LAST_INSPECTION: 'TimePeriods.SINCE_LAST_INSPECTION',
  START_OF_WEEK_OF_THIS_MONTH: 'TimePeriods.START_OF_WEEK_OF_THIS_MONTH',
} as const;
export type TimePeriods = (typeof TimePeriods)[keyof typeof TimePeriods];

/** From the first to the last millisecond of a period. Weeks begin on a Sunday; an offset lets this one begin later. */
export function getTimeRange(
  period: TimePeriods,
  customRange?: TimeRange,
  weekStartOffset = -1,
  now = dayjs(),
): TimeRange {
  const today = now.startOf('day');
  const thisWeek = { start: now.startOf('week'), end: now.endOf('week') };
  const upToNow = (start: dayjs.Dayjs) => ({ start, end: now.endOf('day') });
  const chosen = () => ({
    start: customRange ? dayjs(customRange.start).startOf('day') : thisWeek.start,
    end: dayjs(customRange?.end).endOf('day'),
  });
  const ranges: Record<TimePeriods, () => { start: dayjs.Dayjs; end: dayjs.Dayjs }> = {
    [TimePeriods.THIS_WEEK]: () => {
      const offset = Math.max(0, weekStartOffset) * 24;
      return { start: thisWeek.start.add(offset, 'hour'), end: thisWeek.end.add(offset, 'hour') };
    },
    [TimePeriods.LAST_SEVEN_DAYS]: () => upToNow(today.subtract(6, 'day')),
    [TimePeriods.TODAY]: () => upToNow(today),
    [TimePeriods.THIS_MONTH]: () => ({ start: now.startOf('month'), end: now.endOf('month') }),
    [TimePeriods.LAST_12_MONTHS]: () => upToNow(today.subtract(12, 'month')),
    [TimePeriods.THIS_YEAR]: () => upToNow(now.startOf('year')),
    [TimePeriods.CUSTOM]: chosen,
    [TimePeriods.SINCE_LAST_INSPECTION]: chosen,
    [TimePeriods.START_OF_WEEK_OF_THIS_MONTH]: () => ({
      start: now.startOf('month').startOf('week'),
      end: now.endOf('month'),
    }),
  };
  const { start, end } = ranges[period]();
  return { start: start.valueOf(), end: end.valueOf() };
}
