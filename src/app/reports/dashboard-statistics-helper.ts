import dayjs, { type Dayjs } from 'dayjs';
import type { CompletionRatePoint, InactiveRange, PeriodType, ReportingPeriod } from './dashboard';

const DAY_PATTERN = 'ddd MMM DD';
const stepUnit = { daily: 'day', weekly: 'week', monthly: 'month' } as const;

/** The stretch of time that a point of a series stands for. */
interface Span {
  date: Dayjs;
  name: string;
  from: Dayjs;
  to: Dayjs;
}

const spanAt: Record<PeriodType, (step: Dayjs, weekStartDay: number) => Span> = {
  daily: step => ({ date: step, name: nameOfDay(step), from: step.startOf('day'), to: step.endOf('day') }),
  weekly: (step, weekStartDay) => {
    const from = step.day(weekStartDay);
    const to = from.add(7, 'day').subtract(1, 'minute');
    return { date: from, name: `From ${from.format(DAY_PATTERN)} to ${to.format(DAY_PATTERN)}`, from, to };
  },
  monthly: step => ({ date: step, name: step.format('MMM'), from: step.startOf('month'), to: step.endOf('month') }),
};

export class DashboardStatisticsHelper {
  /** The series of a period before anything is known of it: a point for each day, week or month, all at 0. */
  static initialiseForPeriod(
    { timeRange: { start, end } }: ReportingPeriod,
    periodType: PeriodType,
    inactiveRanges: InactiveRange[] = [],
    weekStartDay = 0,
  ): CompletionRatePoint[] {
    const spans: Span[] = [];
    for (let step = dayjs(start); !step.isAfter(end); step = dayjs(start).add(spans.length, stepUnit[periodType])) {
      spans.push(spanAt[periodType](step, weekStartDay));
    }
    return spans
      .filter(({ date }) => !date.isAfter(end))
      .map(({ date, name, from, to }) => ({
        date: date.valueOf(),
        completionPercentage: { name, value: 0 },
        requiredForms: 0,
        completedForms: 0,
        dateInactive: inactiveRanges.some(
          ({ startDate, endDate }) => !from.isBefore(startDate) && !to.isAfter(endDate),
        ),
      }));
  }

  /** The initialised series with the processed figures of the same periods. */
  static mergeCompletionRates(
    processed: CompletionRatePoint[],
    initialised: CompletionRatePoint[],
    periodType: PeriodType,
  ): CompletionRatePoint[] {
    return initialised.map(point => {
      const found =
        periodType === 'weekly'
          ? DashboardStatisticsHelper.searchForWeeklyStatistic(point.date, processed)
          : processed.find(({ date }) => date === point.date);
      const { name, value } = point.completionPercentage;
      return {
        ...point,
        completionPercentage: { name, value: found?.completionPercentage.value ?? value },
        requiredForms: found?.requiredForms ?? 0,
        completedForms: found?.completedForms ?? 0,
      };
    });
  }

  static searchForWeeklyStatistic(
    weekStart: number,
    processed: CompletionRatePoint[],
  ): CompletionRatePoint | undefined {
    const nextWeek = weekStart + 7 * 24 * 60 * 60 * 1000;
    return processed.find(({ date }) => date >= weekStart && date < nextWeek);
  }
}

function nameOfDay(day: Dayjs): string {
  const fromToday = day.diff(dayjs().startOf('day'), 'day', true);
  if (fromToday < -6 || fromToday >= 7) {
    return day.format(DAY_PATTERN);
  }
  if (fromToday < -1 || fromToday >= 2) {
    return day.format('dddd');
  }
  return fromToday < 0 ? 'Yesterday' : fromToday < 1 ? 'Today' : 'Tomorrow';
}
