/*
 * Builds the store actions through which dashboard figures are asked for and delivered. The
 * methods that start a load dispatch their action at once, while those that report a result or an
 * error only return it, for the caller to emit. `as const` keeps each type a literal, so that
 * reducers and epics can tell from it which fields an action carries.
 */
import { inject, Injectable } from '@angular/core';
import type { Equipment } from '../equipment/equipment';
import type { User } from '../signin/user';
import { AppStore } from '../store/app-store';
import { OZT_PRODUCT_CODE } from '../store/configuration';
import type { ChartSeriesGroup } from './chart-series';
import type {
  DashboardStatistic,
  ManualTemperature,
  PeriodType,
  ProcessedDashboardStatistics,
  ReportingPeriod,
  SensorAdmin,
} from './dashboard';

@Injectable({ providedIn: 'root' })
export class DashboardActions {
  private readonly store = inject(AppStore);

  loadStatistics(reportingPeriod: ReportingPeriod, periodType: PeriodType) {
    return this.store.dispatch({ type: 'DASHBOARD_LOAD_STATISTICS', reportingPeriod, periodType } as const);
  }

  /**
   * The period type travels with the rows because the reducer files them under it. The product
   * decides the card labels once the rows are processed.
   */
  statisticsLoaded(statistics: DashboardStatistic[], periodType: PeriodType, product = OZT_PRODUCT_CODE) {
    return { type: 'DASHBOARD_STATISTICS_LOADED', statistics, periodType, product } as const;
  }

  statisticsError(message: string) {
    return { type: 'DASHBOARD_STATISTICS_ERROR', message } as const;
  }

  statisticsProcessed(statistics: ProcessedDashboardStatistics) {
    return { type: 'DASHBOARD_STATISTICS_PROCESSED', statistics } as const;
  }

  loadTemperatures(reportingPeriod: ReportingPeriod) {
    return this.store.dispatch({ type: 'DASHBOARD_LOAD_TEMPERATURES', reportingPeriod } as const);
  }

  temperaturesLoaded(temperatures: ManualTemperature[]) {
    return { type: 'DASHBOARD_TEMPERATURES_LOADED', temperatures } as const;
  }

  temperaturesError(message: string) {
    return { type: 'DASHBOARD_TEMPERATURES_ERROR', message } as const;
  }

  loadSensors() {
    return this.store.dispatch({ type: 'DASHBOARD_LOAD_SENSORS' } as const);
  }

  sensorsLoaded(sensors: SensorAdmin[]) {
    return { type: 'DASHBOARD_SENSORS_LOADED', sensors } as const;
  }

  equipmentLoaded(equipment: Equipment[]) {
    return { type: 'DASHBOARD_EQUIPMENT_LOADED', equipment } as const;
  }

  /**
   * The data is null when there was no equipment list to draw the readings against.
   */
  sensorDataLoaded(sensorData: ChartSeriesGroup[] | null) {
    return { type: 'DASHBOARD_SENSOR_DATA_LOADED', sensorData } as const;
  }

  /** To have none is no failure. */
  sensorsError(message: string, areNone = false) {
    // With `areNone` the reducer empties the list of sensors and keeps the earlier message;
    // without it the sensors stay and this message is stored.
    return { type: 'DASHBOARD_SENSORS_ERROR', message, areNone } as const;
  }

  loadEngagementScore(user: User) {
    return this.store.dispatch({ type: 'USER_LOAD_ENGAGEMENT_SCORE', user } as const);
  }

  /** JSON texts of one `EngagementRecord` each, the current one first. */
  engagementScoreLoaded(engagementRecords: string[]) {
    return { type: 'USER_ENGAGEMENT_SCORE_LOADED', engagementRecords } as const;
  }
}
