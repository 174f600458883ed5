import { Injectable } from '@angular/core';
import dayjs, { type Dayjs } from 'dayjs';
import type { PopoverMenuItem } from './popover-menu.component';

/** A number counts months back from the day worked on. */
export type DateRangeKey = 'thisWeek' | 'lastWeek' | 'last7' | 'last30' | number;

/** A chosen period; its first and its last instant are epoch milliseconds. */
export interface DateRangeSelection {
  range: DateRangeKey;
  label: string;
  startDate: string;
  endDate: string;
}

const MONTHS_BACK = 12;
const rangeKeys: DateRangeKey[] = [
  'thisWeek',
  'lastWeek',
  'last7',
  'last30',
  ...Array.from({ length: MONTHS_BACK }, (_, index) => index + 1),
];

const labels = { thisWeek: 'This Week', lastWeek: 'Last Week', last7: 'Last 7 days', last30: 'Last 30 days' };

/** The periods that lists of completed forms offer, measured from the day worked on ("YYYY-MM-DD"), else from today. */
@Injectable({ providedIn: 'root' })
export class DateRangeService {
  buildItems(
    date: string | undefined,
    currentKey: DateRangeKey,
    startOfWeekDay = 0,
  ): (PopoverMenuItem & { value: DateRangeSelection })[] {
    return rangeKeys.map(key => {
      const value = this.getInitialPayload(date, key, startOfWeekDay);
      return { label: value.label, value, selected: key === currentKey };
    });
  }

  getInitialPayload(date: string | undefined, range: DateRangeKey, startOfWeekDay = 0): DateRangeSelection {
    const [startDate, endDate] = this.computePeriodRange(date, range, startOfWeekDay);
    const label = this.getDisplayValue(date, range);
    // of another day than today, the name alone would promise what was done since
    const isClear = typeof range === 'number' || dayjs(date).isSame(dayjs(), 'day');
    const until = isClear ? '' : ` until ${dayjs(Number(endDate)).format('D MMM')}`;
    return { range, label: label + until, startDate, endDate };
  }

  computePeriodRange(date: string | undefined, range: DateRangeKey, startOfWeekDay = 0): [string, string] {
    const [first, last] = findDays(dayjs(date), range, startOfWeekDay);
    return [String(first.startOf('day').valueOf()), String(last.endOf('day').valueOf())];
  }

  getDisplayValue(date: string | undefined, range: DateRangeKey): string {
    return typeof range === 'number' ? dayjs(date).subtract(range, 'month').format('MMMM YYYY') : labels[range];
  }
}

/** The first and the last day of a period. */
function findDays(day: Dayjs, range: DateRangeKey, startOfWeekDay: number): [Dayjs, Dayjs] {
  if (typeof range === 'number') {
    const month = day.subtract(range, 'month');
    return [month.startOf('month'), month.endOf('month')];
  }
  const weekStart = day.subtract((day.day() - startOfWeekDay + 7) % 7, 'day');
  const days: Record<typeof range, [Dayjs, Dayjs]> = {
    thisWeek: [weekStart, weekStart.add(6, 'day')],
    lastWeek: [weekStart.subtract(7, 'day'), weekStart.subtract(1, 'day')],
    last7: [day.subtract(6, 'day'), day],
    last30: [day.subtract(29, 'day'), day],
  };
  return days[range];
}
