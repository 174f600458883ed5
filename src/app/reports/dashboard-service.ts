import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { forkJoin, map, type Observable } from 'rxjs';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf, text } from '../services/shape';
import { startOfDayIn, timeIn } from '../services/time-zones';
import { AppStore } from '../store/app-store';
import type { DashboardStatistic, ManualTemperature, PeriodType, SensorAdmin, SensorReading } from './dashboard';

/** An address with more of them would be too long for some servers. */
const MOST_SENSORS_IN_REQUEST = 500;
const HALF_DAY = 12 * 3_600_000;
/** After that, the page says that figures are missing. */
const terms = { limit: 120_000, copyAfter: 'none' } as const;

@Injectable({ providedIn: 'root' })
export class DashboardService {
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** Null, as below, when there is no news from the server, whose days pass where the organisation is. */
  getStatistics(
    organisationId: number,
    periodStart: number,
    periodEnd: number,
    periodType: PeriodType = 'daily',
  ): Observable<DashboardStatistic[] | null> {
    const path = `/api/dashboardStatistics?organisationId=${organisationId}&${this.period(periodStart, periodEnd)}`;
    return this.serverOrDevice
      .ask(`${path}&periodType=${periodType}`, listOf(records.dashboardStatistic), terms)
      .pipe(map(rows => rows && rows.map(row => ({ ...row, date: this.dayOf(row.date) }))));
  }

  /** What people measured and entered. */
  getTemperatures(
    organisationId: number,
    periodStart: number,
    periodEnd: number,
  ): Observable<ManualTemperature[] | null> {
    const path = `/api/dashboardTemperatures?organisationId=${organisationId}&${this.period(periodStart, periodEnd)}`;
    return this.serverOrDevice.ask(path, listOf(records.manualTemperature), terms);
  }

  /** Those that the device knows first, then those of the server. */
  getSensors(organisationId: number): Observable<SensorAdmin[] | null> {
    const path = `/api/sensorAdmins?organisationId=${organisationId}`;
    const isShown = !!this.store.getState().dashboardState.sensors;
    return this.serverOrDevice.follow('sensors', path, { isShown, ...terms }).pipe(map(({ value }) => value));
  }

  /** JSON texts of one `EngagementRecord` each, the current one first. */
  getEngagementScore(userId: number): Observable<string[] | null> {
    return this.serverOrDevice.ask(`/api/users/engagementScore?userId=${userId}`, listOf(text), { copyAfter: 'none' });
  }

  /** What the sensors measured between two moments, oldest first. */
  getSensorLakeReadings(sensorIds: string[], start: number, end: number): Observable<SensorReading[] | null> {
    const requests: Observable<SensorReading[] | null>[] = [];
    for (let first = 0; first < sensorIds.length; first += MOST_SENSORS_IN_REQUEST) {
      const ids = sensorIds
        .slice(first, first + MOST_SENSORS_IN_REQUEST)
        .map(encodeURIComponent)
        .join(',');
      const path = `/api/sensorReadings/dataLake?sensorIds=${ids}&start=${start}&end=${end}`;
      requests.push(this.serverOrDevice.ask(path, listOf(records.sensorReading), terms));
    }
    return forkJoin(requests).pipe(
      map(replies => (replies.some(readings => !readings) ? null : replies.flatMap(readings => readings!))),
    );
  }

  /** From the first of the days to the last, in the organisation's time. */
  private period(start: number, end: number): string {
    const firstMoment = (day: dayjs.Dayjs) => startOfDayIn(this.zone, day.format('YYYY-MM-DD'));
    return `periodStart=${firstMoment(dayjs(start))}&periodEnd=${firstMoment(dayjs(end).add(1, 'day')) - 1}`;
  }

  /** The first moment of that day here; the server may count by the clocks of yet another place. */
  private dayOf(date: number): number {
    return dayjs(timeIn(this.zone, date + HALF_DAY).format('YYYY-MM-DD')).valueOf();
  }

  private get zone(): string | undefined {
    return this.store.getState().organisationState?.ianaTimezone;
  }
}
