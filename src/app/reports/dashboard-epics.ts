/*
 * Answers the dashboard's load actions with requests to the service and turns the replies into
 * result or error actions. Statistics take two steps: the reducer stores the loaded rows, then a
 * further epic works out completion rates and card counts from the stored state. Sensors take a
 * longer path: their list comes first, then the equipment list, and only then the readings, which
 * are drawn against that equipment. A null reply is reported as an error, like a failed request.
 * Errors are caught inside each request's own pipe, so that one failure does not end the epic for
 * later actions.
 */
import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { catchError, distinctUntilChanged, filter, map, mergeMap, of } from 'rxjs';
import { LoginActions } from '../signin/login-actions';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';
import { DashboardActions } from './dashboard-actions';
import { DashboardService } from './dashboard-service';
import { DashboardStatisticsHelper } from './dashboard-statistics-helper';
import { sensorCharts } from './sensor-charts';

/**
 * Today counts as one of them: with 3, the readings start at midnight two days ago and run to the
 * end of today.
 */
const DAYS_SHOWN = 3;

@Injectable({ providedIn: 'root' })
export class DashboardEpics {
  private readonly dashboardActions = inject(DashboardActions);
  private readonly dashboardService = inject(DashboardService);
  private readonly loginActions = inject(LoginActions);
  private readonly store = inject(AppStore);

  /**
   * `mergeMap` lets requests overlap: a second load does not cancel the first, and the replies are
   * passed on in the order in which they arrive.
   */
  readonly loadDashboardTemperatures: Epic = action$ =>
    action$.pipe(
      actionsOfType('DASHBOARD_LOAD_TEMPERATURES'),
      mergeMap(({ reportingPeriod: { timeRange } }) =>
        this.dashboardService.getTemperatures(this.organisationId, timeRange.start, timeRange.end).pipe(
          map(temperatures =>
            temperatures
              ? this.dashboardActions.temperaturesLoaded(temperatures)
              : this.dashboardActions.temperaturesError('No temperatures loaded'),
          ),
          catchError((error: Error) =>
            of(this.dashboardActions.temperaturesError(error.message || 'There was an error loading Temperatures')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /**
   * The period type is sent with the request and again with the result, so that daily, weekly and
   * monthly rows can load side by side and still be stored apart.
   */
  readonly loadDashboardStatistics: Epic = action$ =>
    action$.pipe(
      actionsOfType('DASHBOARD_LOAD_STATISTICS'),
      mergeMap(({ reportingPeriod: { timeRange }, periodType }) =>
        this.dashboardService.getStatistics(this.organisationId, timeRange.start, timeRange.end, periodType).pipe(
          map(statistics =>
            statistics
              ? this.dashboardActions.statisticsLoaded(statistics, periodType)
              : this.dashboardActions.statisticsError('No statistics loaded'),
          ),
          catchError((error: Error) =>
            of(this.dashboardActions.statisticsError(error.message || 'There was an error loading Statistics')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /**
   * Emits a different action type from the one it listens to, so it does not set itself off again.
   */
  readonly processDashboardStatistics: Epic = action$ =>
    action$.pipe(
      actionsOfType('DASHBOARD_STATISTICS_LOADED'),
      map(({ product }) => {
        // Read from the state and not from the action, since the other period types are worked out
        // again too. This relies on the reducer having stored the new rows before the epic runs.
        const loaded = this.store.getState().dashboardState.statisticsForSelectedPeriod;
        // A period without rows gives null here, which the reducer takes as no change. The card
        // counts come from the daily rows alone, whichever period was just loaded.
        return this.dashboardActions.statisticsProcessed({
          dailyStatistics: DashboardStatisticsHelper.accumulateForPeriod(loaded?.dailyStatistics, 'daily'),
          weeklyStatistics: DashboardStatisticsHelper.accumulateForPeriod(loaded?.weeklyStatistics, 'weekly'),
          monthlyStatistics: DashboardStatisticsHelper.accumulateForPeriod(loaded?.monthlyStatistics, 'monthly'),
          cardCountsForPeriod: DashboardStatisticsHelper.accumulateBucketStatistics(loaded?.dailyStatistics, product),
        });
      }),
    );

  /**
   * One load may bring two lists, the device's and then the server's. An empty list is truthy, so
   * it is reported with `areNone` set, as having no sensors; a null reply gives false and counts
   * as a failure.
   */
  readonly loadSensors: Epic = action$ =>
    action$.pipe(
      actionsOfType('DASHBOARD_LOAD_SENSORS'),
      mergeMap(() =>
        this.dashboardService.getSensors(this.organisationId).pipe(
          // without news, the readings are on their way already
          distinctUntilChanged(),
          map(sensors =>
            sensors?.length
              ? this.dashboardActions.sensorsLoaded(sensors)
              : this.dashboardActions.sensorsError('No sensors loaded', !!sensors),
          ),
          catchError((error: Error) =>
            of(this.dashboardActions.sensorsError(error.message || 'There was an error loading Sensors')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** The equipment is loaded anew as soon as the sensors have come; the readings follow it. */
  readonly loadSensorReadings: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_LIST_LOADED_FOR_DASHBOARD'),
      map(() => this.store.getState().dashboardState.sensors ?? []),
      filter(sensors => sensors.length > 0),
      mergeMap(sensors =>
        this.dashboardService
          .getSensorLakeReadings(
            sensors.map(({ sensorId }) => sensorId),
            dayjs()
              .startOf('day')
              .subtract(DAYS_SHOWN - 1, 'day')
              .valueOf(),
            dayjs().endOf('day').valueOf(),
          )
          .pipe(
            map(readings => {
              // Null means that the readings could not be had; an empty list goes on and gives
              // charts without points.
              if (!readings) return this.dashboardActions.sensorsError('No sensor readings loaded');
              // Taken when the readings arrive and not when they were asked for, so a list that
              // was replaced meanwhile is used in its newer form.
              const { equipment } = this.store.getState().equipmentState;
              return this.dashboardActions.sensorDataLoaded(equipment && sensorCharts(equipment, readings));
            }),
            catchError((error: Error) =>
              of(this.dashboardActions.sensorsError(error.message || 'There was an error loading Sensor Readings')),
            ),
            whileSignedIn(this.store),
          ),
      ),
    );

  /**
   * Its errors go to the login actions and not to the dashboard's message.
   */
  readonly getEngagementScore: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_LOAD_ENGAGEMENT_SCORE'),
      mergeMap(({ user }) =>
        this.dashboardService.getEngagementScore(user.userId).pipe(
          map(records => {
            // Thrown inside `map`, this reaches the `catchError` below, so a null reply and a
            // failed request end in the same kind of action.
            if (!records) throw new Error('There was an error loading engagement scores');
            return this.dashboardActions.engagementScoreLoaded(records);
          }),
          catchError((error: Error) =>
            of(this.loginActions.loadError(error.message || 'There was an error loading engagement scores')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /**
   * Looked up anew for each request, so a change of organisation takes effect with the next load.
   * An organisation must be in the store before temperatures, statistics or sensors are asked for.
   */
  private get organisationId(): number {
    return this.store.getState().organisationState!.organisationId;
  }
}
