/*
 * Checks the dashboard's figures from the reducer down to the helpers, with the clock held at a
 * fixed afternoon so that names such as "Today" stay the same. Some tests send plain actions
 * through the reducer; the others call the statistics helper or the sensor charts directly. Inputs
 * are cut down to the fields that matter and cast to the full types.
 */
import dayjs from 'dayjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Equipment } from '../equipment/equipment';
import type { CompletionRatePoint, DashboardStatistic, SensorReading } from './dashboard';
import { dashboardReducer } from './dashboard-reducer';
import { DashboardStatisticsHelper } from './dashboard-statistics-helper';
import { sensorCharts } from './sensor-charts';

/**
 * A Thursday. The text has no zone, so it is read as local time and the tests do not depend on
 * where they run.
 */
const now = dayjs('2026-03-12T15:00');
beforeEach(() => void vi.useFakeTimers({ now: now.valueOf() }));
afterEach(() => void vi.useRealTimers());

/**
 * Today and the six days before it, from the first midnight to the last millisecond of today.
 */
const lastSevenDays = {
  period: 'last7Days',
  timeRange: { start: now.startOf('day').subtract(6, 'day').valueOf(), end: now.endOf('day').valueOf() },
};
/**
 * The name must not come through: merging keeps the name of the prepared point and takes only the
 * figures from here.
 */
const processed = (date: dayjs.Dayjs, value: number): CompletionRatePoint => ({
  date: date.valueOf(),
  completionPercentage: { name: 'not shown', value },
  requiredForms: 4,
  completedForms: 3,
});

it('shows each day by its name and at nothing until its figures come', () => {
  // Starting from `undefined` gives the reducer's initial state, and loading then lays out seven
  // points at 0.
  const loading = dashboardReducer(undefined, {
    type: 'DASHBOARD_LOAD_STATISTICS',
    reportingPeriod: lastSevenDays,
    periodType: 'daily',
  } as { type: string });
  const today = now.startOf('day');
  // Daily points are matched by their exact moment. The 75 at midnight fits today's point, the 50
  // at 15:00 fits none, and the 30 belongs to yesterday.
  const dailyStatistics = [processed(today, 75), processed(now, 50), processed(today.subtract(1, 'day'), 30)];
  const { dailyCompletionStatistics } = dashboardReducer(loading, {
    type: 'DASHBOARD_STATISTICS_PROCESSED',
    statistics: { dailyStatistics },
  } as { type: string });
  expect(dailyCompletionStatistics?.map(({ completionPercentage: { name, value } }) => `${name} ${value}`)).toEqual([
    'Friday 0',
    'Saturday 0',
    'Sunday 0',
    'Monday 0',
    'Tuesday 0',
    'Yesterday 30',
    'Today 75',
  ]);
});

// In the first case 3 + 2 = 5 were done and the larger need is 5, hence 100. 1 of 8 is 12.5 and
// becomes 13, 9 of 4 would be 225 and is capped, and a need of 0 gives 0 instead of a division by
// zero.
it.each([
  [
    'of several rows adds what was done to the larger need',
    [
      [3, 5],
      [2, 4],
    ],
    100,
  ],
  ['rounds a half up', [[1, 8]], 13],
  ['ends at 100', [[9, 4]], 100],
  ['is nothing where nothing was to do', [[2, 0]], 0],
])('the completion of a day %s', (_, counts, value) => {
  // The shared date puts all rows of a case into one point.
  const rows = counts.map(([completedForms, requiredForms]) => ({
    date: 1,
    completedForms,
    requiredForms,
    deliveries: 2,
  }));
  const [point] = DashboardStatisticsHelper.accumulateForPeriod(rows as DashboardStatistic[], 'daily')!;
  expect(point.completionPercentage.value).toBe(value);
});

it('counts what happened under the labels of the edition, or under those of the organisation', () => {
  // Fields that a row lacks count as 0, so deliveries add up to 5 and incidents to 1.
  const rows = [{ deliveries: 2 }, { deliveries: 3, incidents: 1 }] as DashboardStatistic[];
  const cards = (...labels: [string?, string?]) =>
    DashboardStatisticsHelper.accumulateBucketStatistics(rows, ...labels)!.map(({ name, value }) => `${name} ${value}`);
  expect(cards()).toEqual([
    'New Staff 0',
    'Inductions 0',
    'Deliveries 5',
    'Staff Sickness 0',
    'Complaints 0',
    'Incidents 1',
  ]);
  // Own labels replace the whole standard set, so the product no longer matters. "incidents" has
  // no "|" and is dropped, which leaves its count of 1 without a name, like the keys that are not
  // mentioned.
  expect(cards('any', 'deliveries|Loads,incidents')).toEqual([' 0', ' 0', 'Loads 5', ' 0', ' 0', ' 1']);
});

it('joins the times at which an organisation was closed', () => {
  // Out of order on purpose. Sorted, 1 to 3 and 3 to 4 touch and become 1 to 4, 5 starts a new
  // range because it lies after 4, and 6 to 6 disappears inside 5 to 7.
  const ranges = [
    [5, 7],
    [1, 3],
    [3, 4],
    [6, 6],
  ].map(([startDate, endDate]) => ({ startDate, endDate }));
  expect(DashboardStatisticsHelper.mergeRanges(ranges)).toEqual([
    { startDate: 1, endDate: 4 },
    { startDate: 5, endDate: 7 },
  ]);
});

it('draws weeks from the chosen weekday and months by name', () => {
  // Starting on the 31st shows that a short month is neither skipped nor shifts the ones after it:
  // the steps are January 31, February 28 and March 31.
  const timeRange = { start: dayjs('2026-01-31').valueOf(), end: dayjs('2026-03-31').valueOf() };
  const names = (...[periodType, weekStartDay]: ['weekly' | 'monthly', number?]) =>
    DashboardStatisticsHelper.initialiseForPeriod({ period: '', timeRange }, periodType, [], weekStartDay).map(
      point => point.completionPercentage.name,
    );
  expect(names('monthly')).toEqual(['Jan', 'Feb', 'Mar']);
  // January 31 is a Saturday, and the Monday of its week is January 26.
  expect(names('weekly', 1)[0]).toBe('From Mon Jan 26 to Sun Feb 01');
  // The range starts on Friday, March 6, so its single week is dated back to Sunday, March 1. The
  // figure of March 7 falls within that week although the dates differ.
  const weeks = DashboardStatisticsHelper.initialiseForPeriod(lastSevenDays, 'weekly');
  const merged = DashboardStatisticsHelper.mergeCompletionRates(
    [processed(now.subtract(5, 'day'), 20)],
    weeks,
    'weekly',
  );
  expect(merged.map(point => point.completionPercentage.value)).toEqual([20]);
});

// "Fridge 2" is switched off outside the timed category and "Bench" has no sensor, so neither is
// drawn, and the category of "Bench" gets no chart at all.
it('draws the sensors of each category, switched off only among the timed ones', () => {
  const item = (name: string, plantCategoryName: string, sensorId: string | null, sensorActive: boolean) =>
    ({ plantId: 1, name, plantCategoryName, sensorId, sensorActive, entityLimit: null }) as Equipment;
  const reading = (sensorId: string, temperature: number, voltage: number | null = 2.75): SensorReading => ({
    sensorId,
    receivedTime: now.valueOf(),
    temperature,
    voltage,
    signalStrength: 61,
    hubId: 'H1',
  });
  const charts = sensorCharts(
    [
      item('Fridge 1', 'Fridges', 'M1', true),
      item('Oven', 'Timed Sensors', 'M2', false),
      item('Fridge 2', 'Fridges', 'M3', false),
      item('Bench', 'Benches', null, false),
    ],
    [reading('M1', 4), reading('M1', 3.25, null)],
  );
  expect(charts.map(({ categoryName, chartData }) => [categoryName, ...chartData.map(({ name }) => name)])).toEqual([
    ['Fridges', 'Fridge 1 (M1)'],
    ['Timed Sensors', 'Oven | Inactive (M2)'],
  ]);
  // The latest texts come from the second reading: 3.25 is shown as 3.3, and its missing voltage
  // as an empty text.
  expect(charts[0].chartData[0]).toMatchObject({
    series: [{ name: now.valueOf(), value: 4 }, { value: 3.25 }],
    latestReadingTime: '12 Mar 3:00 pm',
    latestTemperature: '3.3',
    latestBatteryVoltage: '',
    latestSignalStrength: 61,
  });
  // A sensor without readings keeps its place in the chart, with no points and empty texts.
  expect(charts[1].chartData[0]).toMatchObject({ series: [], latestTemperature: '' });
});
