/*
 * Does the arithmetic behind the dashboard's charts and cards, without state of its own. A chart
 * is made in two halves: one method lays out a point at 0 for each day, week or month, another
 * sums the server's rows by date, and the merge fits the sums into the laid-out points. The
 * laid-out points supply the names and dates, the summed ones only the figures. Card counts are
 * summed over all rows and labelled by edition or by the organisation's own texts. Ranges of
 * inactivity can be joined first and then used to mark points.
 */
import dayjs, { type Dayjs } from 'dayjs';
import { groupBy } from '../store/group-by';
import { OZT_PRODUCT_CODE } from '../store/configuration';
import type {
  CardCount,
  CompletionRatePoint,
  DashboardBucketKey,
  DashboardStatistic,
  InactiveRange,
  PeriodType,
  ReportingPeriod,
} from './dashboard';
import { KVO_DASHBOARD_CARDS, OZT_DASHBOARD_CARDS } from './dashboard-cards';

const DAY_PATTERN = 'ddd MMM DD';
const stepUnit = { daily: 'day', weekly: 'week', monthly: 'month' } as const;

/** The stretch of time that a point of a series stands for. */
interface Span {
  /**
   * The moment that the point carries, by which processed figures are matched to it.
   */
  date: Dayjs;
  name: string;
  from: Dayjs;
  to: Dayjs;
}

/**
 * Turns one step through the period into its span. The weekday on which weeks start matters only
 * to weeks, and today only to the names of days.
 */
const spanAt: Record<PeriodType, (step: Dayjs, weekStartDay: number, today: Dayjs) => Span> = {
  daily: (step, _, today) => ({
    date: step,
    name: nameOfDay(step, today),
    from: step.startOf('day'),
    to: step.endOf('day'),
  }),
  weekly: (step, weekStartDay) => {
    // `day` stays within the week that begins on Sunday, so the result can lie before or after the
    // step: for a Wednesday, 1 gives the Monday before and 4 the Thursday after.
    const from = step.day(weekStartDay);
    // The minute taken off keeps the end on the seventh day; otherwise the name would run to the
    // first day of the next week.
    const to = from.add(7, 'day').subtract(1, 'minute');
    return { date: from, name: `From ${from.format(DAY_PATTERN)} to ${to.format(DAY_PATTERN)}`, from, to };
  },
  monthly: step => ({ date: step, name: step.format('MMM'), from: step.startOf('month'), to: step.endOf('month') }),
};

export class DashboardStatisticsHelper {
  /** The series of a period before anything is known of it: a point for each day, week or month, all at 0. */
  static initialiseForPeriod(
    { timeRange: { start, end }, today }: ReportingPeriod,
    periodType: PeriodType,
    inactiveRanges: InactiveRange[] = [],
    weekStartDay = 0,
  ): CompletionRatePoint[] {
    const spans: Span[] = [];
    // Each step is counted from the start and not from the step before. From January 31 that gives
    // February 28 and then March 31, where adding to February 28 would give March 28.
    for (let step = dayjs(start); !step.isAfter(end); step = dayjs(start).add(spans.length, stepUnit[periodType])) {
      spans.push(spanAt[periodType](step, weekStartDay, dayjs(today)));
    }
    // A week's start can be moved past the end of the period: if the period is a single Wednesday
    // and weeks start on Thursday, the point is dropped.
    return spans
      .filter(({ date }) => !date.isAfter(end))
      .map(({ date, name, from, to }) => ({
        date: date.valueOf(),
        completionPercentage: { name, value: 0 },
        requiredForms: 0,
        completedForms: 0,
        dateInactive: DashboardStatisticsHelper.isDateRangeInRangeSet(from.valueOf(), to.valueOf(), inactiveRanges),
      }));
  }

  /** The initialised series with the processed figures of the same periods. */
  static mergeCompletionRates(
    processed: CompletionRatePoint[],
    initialised: CompletionRatePoint[],
    periodType: PeriodType,
  ): CompletionRatePoint[] {
    // The result has the points of the prepared series in their order; processed figures that fit
    // none of them are left out.
    return initialised.map(point => {
      // Days and months must agree to the millisecond, while a week takes the first figure dated
      // anywhere within it.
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
    // The start belongs to the week and the start of the next does not, so a figure at the
    // boundary is found for one week only.
    const nextWeek = dayjs(weekStart).add(1, 'week').valueOf();
    return processed.find(({ date }) => date >= weekStart && date < nextWeek);
  }

  static isDateRangeInRangeSet(start: number, end: number, ranges: InactiveRange[]): boolean {
    // One range must cover the whole span. For a span from 2 to 4, the ranges 1 to 3 and 3 to 4 do
    // not count singly, but joined by `mergeRanges` into 1 to 4 they do.
    return ranges.some(({ startDate, endDate }) => startDate <= start && end <= endDate);
  }

  /** What was done and what was to do on each date; null when nothing is known. */
  static accumulateForPeriod(
    rows: DashboardStatistic[] | null | undefined,
    periodType: PeriodType,
    multiplier = 1,
  ): CompletionRatePoint[] | null {
    if (!rows?.length) return null;
    return [...groupBy(rows, ({ date }) => date)].map(([date, ofDate]) => {
      const completedForms = ofDate.reduce((sum, row) => sum + row.completedForms, 0);
      // What was done is summed, but the need is the largest of the rows. Rows of 3 of 5 and 2 of
      // 4 make 5 of 5.
      const requiredForms = multiplier * Math.max(0, ...ofDate.map(row => row.requiredForms));
      // The check for a need above 0 avoids dividing by zero. 1 of 8 is 12.5 and rounds to 13;
      // doing more than was needed stays at 100.
      const value = requiredForms > 0 ? Math.min(100, Math.round((100 * completedForms) / requiredForms)) : 0;
      // A moment in milliseconds written as text, not a label for the page; merging puts the
      // prepared point's name in its place.
      const name = DashboardStatisticsHelper.getNameForPeriod(date, periodType);
      return { date, completionPercentage: { name, value }, requiredForms, completedForms };
    });
  }

  /** Tells the days, weeks or months of a series apart. */
  static getNameForPeriod(date: number, periodType: PeriodType): string {
    return String(
      dayjs(date)
        .startOf(periodType === 'monthly' ? 'month' : 'day')
        .valueOf(),
    );
  }

  /** The sums over all rows, each with its label; null when nothing is known. */
  static accumulateBucketStatistics(
    rows: DashboardStatistic[] | null | undefined,
    product = OZT_PRODUCT_CODE,
    customLabels?: string,
  ): CardCount[] | null {
    if (!rows?.length) return null;
    // The keys come from this list whatever the product, which works because both editions have
    // the same keys in the same order. The product only changes the names.
    return OZT_DASHBOARD_CARDS.map(({ key }) => ({
      key,
      name: DashboardStatisticsHelper.translateName(key, product, customLabels),
      value: rows.reduce((sum, row) => sum + (row[key] || 0), 0),
    }));
  }

  /** The label of a count. An organisation's own ones are written "key|label,key|label". */
  static translateName(key: DashboardBucketKey, product = OZT_PRODUCT_CODE, customLabels?: string): string {
    // An empty text counts as no own labels. Entries without exactly one "|" are dropped:
    // "deliveries|Loads,incidents" leaves only the label for deliveries.
    const ownCards = (customLabels || undefined)
      ?.split(',')
      .map(entry => entry.split('|'))
      .filter(parts => parts.length === 2)
      .map(([key, label]) => ({ key, label }));
    // Own labels replace the standard ones altogether, so a key that they lack gets an empty name
    // and not the standard one.
    const cards = ownCards ?? (product === OZT_PRODUCT_CODE ? OZT_DASHBOARD_CARDS : KVO_DASHBOARD_CARDS);
    return cards.find(card => card.key === key)?.label ?? '';
  }

  /** Joins the ranges that overlap or touch. */
  static mergeRanges(ranges: InactiveRange[]): InactiveRange[] {
    const merged: InactiveRange[] = [];
    // Sorting by start means that a range can only join the last one merged. `toSorted` leaves the
    // caller's list in its order.
    for (const range of ranges.toSorted((one, other) => one.startDate - other.startDate)) {
      const last = merged.at(-1);
      // A copy is stored because its end may be moved later, which would otherwise change the
      // caller's range.
      if (!last || range.startDate > last.endDate) merged.push({ ...range });
      else last.endDate = Math.max(last.endDate, range.endDate);
    }
    return merged;
  }
}

function nameOfDay(day: Dayjs, today: Dayjs): string {
  // Counted in fractions of a day from today's midnight, so 15:00 today is 0.625 and yesterday's
  // midnight is -1.
  const fromToday = day.diff(today.startOf('day'), 'day', true);
  // A weekday's name is clear only within six days either way. Seven days off it would be the same
  // name as today's, so the date is written out.
  if (fromToday < -6 || fromToday >= 7) {
    return day.format(DAY_PATTERN);
  }
  // What is left after this lies from -1 up to but not including 2, which is yesterday, today and
  // tomorrow.
  if (fromToday < -1 || fromToday >= 2) {
    return day.format('dddd');
  }
  return fromToday < 0 ? 'Yesterday' : fromToday < 1 ? 'Today' : 'Tomorrow';
}
