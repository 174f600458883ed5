/*
 * Holds the dashboard's part of the store, one leaf reducer for each field. Loading daily
 * statistics lays out a series of days at 0 and clears the card counts; the loaded rows are then
 * stored raw, and the processed figures are merged into the waiting series. Temperatures are
 * turned into charts here, while sensor readings arrive already drawn. Signing out clears the
 * loaded figures and lists.
 */
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { manualTemperatureCharts, type ChartSeriesGroup } from './chart-series';
import type { CardCount, CompletionRatePoint, SensorAdmin, StatisticsByPeriod } from './dashboard';
import { DashboardStatisticsHelper } from './dashboard-statistics-helper';

export interface DashboardState {
  /** As the server sent them; none of a period that is being loaded. */
  statisticsForSelectedPeriod: StatisticsByPeriod | null;
  /**
   * One point for each day of the chosen period, present from the start of a load and filled in
   * when the figures have been processed.
   */
  dailyCompletionStatistics: CompletionRatePoint[] | null;
  cardStatistics: CardCount[] | null;
  /** One chart for each category of equipment, as for the sensors below. */
  temperatures: ChartSeriesGroup[] | null;
  /** Why some of the last load failed. */
  message: string | null;
  loadingData: boolean | null;
  /** Null until they are known; they stay while they are loaded again. */
  sensors: SensorAdmin[] | null;
  /**
   * Null until readings have been drawn, and also when there was no equipment list to draw them
   * against.
   */
  sensorReadings: ChartSeriesGroup[] | null;
}

/**
 * Finds the field of the stored statistics for a period type.
 */
const statisticsOf = {
  daily: 'dailyStatistics',
  weekly: 'weeklyStatistics',
  monthly: 'monthlyStatistics',
} as const;

export const dashboardReducer = combineReducers({
  statisticsForSelectedPeriod: leafReducer<DashboardState['statisticsForSelectedPeriod']>(null, {
    // Clears only the period being loaded and keeps the other two. Spreading the initial null adds
    // nothing, so the first load works as well.
    DASHBOARD_LOAD_STATISTICS: (loaded, { periodType }) => ({ ...loaded, [statisticsOf[periodType]]: null }),
    DASHBOARD_STATISTICS_LOADED: (loaded, { periodType, statistics }) => ({
      ...loaded,
      [statisticsOf[periodType]]: statistics,
    }),
    USER_LOGOUT: () => null,
  }),
  dailyCompletionStatistics: leafReducer<DashboardState['dailyCompletionStatistics']>(null, {
    // A weekly or monthly load leaves the days as they are.
    DASHBOARD_LOAD_STATISTICS: (series, { periodType, reportingPeriod }) =>
      periodType === 'daily' ? DashboardStatisticsHelper.initialiseForPeriod(reportingPeriod, 'daily') : series,
    // The prepared series decides which days are shown. Without one, or without new daily figures,
    // nothing changes.
    DASHBOARD_STATISTICS_PROCESSED: (series, { statistics: { dailyStatistics } }) =>
      series && dailyStatistics?.length
        ? DashboardStatisticsHelper.mergeCompletionRates(dailyStatistics, series, 'daily')
        : series,
    USER_LOGOUT: () => null,
  }),
  cardStatistics: leafReducer<DashboardState['cardStatistics']>(null, {
    // The cards count daily rows, so only a daily load makes them out of date.
    DASHBOARD_LOAD_STATISTICS: (cards, { periodType }) => (periodType === 'daily' ? null : cards),
    // Processing also runs after weekly and monthly loads. If the daily rows are still on their
    // way then, the counts are null and the present cards stay.
    DASHBOARD_STATISTICS_PROCESSED: (cards, { statistics: { cardCountsForPeriod } }) =>
      cardCountsForPeriod?.length ? cardCountsForPeriod : cards,
    USER_LOGOUT: () => null,
  }),
  temperatures: leafReducer<DashboardState['temperatures']>(null, {
    DASHBOARD_LOAD_TEMPERATURES: () => null,
    // No rows gives null and not an empty list of charts.
    DASHBOARD_TEMPERATURES_LOADED: (_, { temperatures }) =>
      temperatures?.length ? manualTemperatureCharts(temperatures) : null,
    USER_LOGOUT: () => null,
  }),
  message: leafReducer<DashboardState['message']>(null, {
    // Only a new load of temperatures takes the last message away; later errors overwrite it.
    DASHBOARD_LOAD_TEMPERATURES: () => null,
    DASHBOARD_TEMPERATURES_ERROR: (_, { message }) => message,
    DASHBOARD_STATISTICS_ERROR: (_, { message }) => message,
    // the sensors come by way of the equipment
    DASHBOARD_SENSORS_ERROR: (earlier, { message, areNone }) => (areNone ? earlier : message),
    EQUIPMENT_LIST_LOAD_ERROR: (_, { message }) => message,
  }),
  loadingData: leafReducer<DashboardState['loadingData']>(false, {
    USER_LOGOUT: () => null,
  }),
  sensors: leafReducer<DashboardState['sensors']>(null, {
    DASHBOARD_SENSORS_LOADED: (_, { sensors }) => sensors,
    // An empty list records that there are no sensors, as opposed to null for not known yet. After
    // a real failure the earlier list stays.
    DASHBOARD_SENSORS_ERROR: (sensors, { areNone }) => (areNone ? [] : sensors),
    USER_LOGOUT: () => null,
  }),
  sensorReadings: leafReducer<DashboardState['sensorReadings']>(null, {
    DASHBOARD_SENSOR_DATA_LOADED: (_, { sensorData }) => sensorData,
    USER_LOGOUT: () => null,
  }),
});
