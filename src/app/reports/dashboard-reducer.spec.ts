import dayjs from 'dayjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Equipment } from '../equipment/equipment';
import type { CompletionRatePoint, SensorReading } from './dashboard';
import { dashboardReducer } from './dashboard-reducer';
import { DashboardStatisticsHelper } from './dashboard-statistics-helper';
import { sensorCharts } from './sensor-charts';

const now = dayjs('2026-03-12T15:00');
beforeEach(() => void vi.useFakeTimers({ now: now.valueOf() }));
afterEach(() => void vi.useRealTimers());

const lastSevenDays = {
  period: 'last7Days',
  timeRange: { start: now.startOf('day').subtract(6, 'day').valueOf(), end: now.endOf('day').valueOf() },
};
const processed = (date: dayjs.Dayjs, value: number): CompletionRatePoint => ({
  date: date.valueOf(),
  completionPercentage: { name: 'not shown', value },
  requiredForms: 4,
  completedForms: 3,
});

it('shows each day by its name and at nothing until its figures come', () => {
  const loading = dashboardReducer(undefined, {
    type: 'DASHBOARD_LOAD_STATISTICS',
    reportingPeriod: lastSevenDays,
    periodType: 'daily',
  } as { type: string });
  const dailyStatistics = [processed(now.startOf('day'), 75), processed(now, 50)];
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
    'Yesterday 0',
    'Today 75',
  ]);
});

it('draws weeks from the chosen weekday and months by name', () => {
  const timeRange = { start: dayjs('2026-01-31').valueOf(), end: dayjs('2026-03-31').valueOf() };
  const names = (...[periodType, weekStartDay]: ['weekly' | 'monthly', number?]) =>
    DashboardStatisticsHelper.initialiseForPeriod({ period: '', timeRange }, periodType, [], weekStartDay).map(
      point => point.completionPercentage.name,
    );
  expect(names('monthly')).toEqual(['Jan', 'Feb', 'Mar']);
  expect(names('weekly', 1)[0]).toBe('From Mon Jan 26 to Sun Feb 01');
  const weeks = DashboardStatisticsHelper.initialiseForPeriod(lastSevenDays, 'weekly');
  const merged = DashboardStatisticsHelper.mergeCompletionRates(
    [processed(now.subtract(5, 'day'), 20)],
    weeks,
    'weekly',
  );
  expect(merged.map(point => point.completionPercentage.value)).toEqual([20]);
});

it('draws the sensors of each category, switched off only among the timed ones', () => {
  const item = (name: string, plantCategoryName: string, sensorId: string | null, sensorActive: boolean) =>
    ({ plantId: 1, name, plantCategoryName, sensorId, sensorActive, entityLimit: null }) as Equipment;
  const reading = (sensorId: string, temperature: number): SensorReading => ({
    sensorId,
    receivedTime: String(now.valueOf()),
    temperature,
    voltage: 2.75,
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
    [reading('M1', 4), reading('M1', 3.25)],
  );
  expect(charts.map(({ categoryName, chartData }) => [categoryName, ...chartData.map(({ name }) => name)])).toEqual([
    ['Fridges', 'Fridge 1 (M1)'],
    ['Timed Sensors', 'Oven | Inactive (M2)'],
  ]);
  expect(charts[0].chartData[0]).toMatchObject({
    series: [{ name: now.toDate(), value: 4 }, { value: 3.25 }],
    latestReadingTime: '12 Mar 3:00 pm',
    latestTemperature: '3.3',
    latestSignalStrength: 61,
  });
  expect(charts[1].chartData[0]).toMatchObject({ series: [], latestTemperature: '' });
});
