import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import dayjs from 'dayjs';
import { combineLatest, distinctUntilChanged, filter, map, type Subscription, timer } from 'rxjs';
import { AnalyticService } from '../notifications/analytic-service';
import { timeIn } from '../services/time-zones';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { MissingPartComponent } from '../ui/missing-part.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { RowIconComponent } from '../ui/row-icon.component';
import { DashboardActions } from './dashboard-actions';
import { LineChartComponent } from './line-chart.component';
import { getTimeRange, TimePeriods } from './time-periods';

const MINUTE = 60_000;
const LOWEST_VOLTAGE = 3.5;
/** The further from 0, the weaker. */
const WEAKEST_SIGNAL = 110;

/** The organisation's last seven days: its checks, its temperatures and what happened. */
@Component({
  selector: 'app-dashboard',
  imports: [
    GrowingListDirective,
    IonContent,
    LineChartComponent,
    LoadingSkeletonComponent,
    MissingPartComponent,
    NoRowsComponent,
    PageHeadComponent,
    RowIconComponent,
  ],
  templateUrl: './dashboard.page.html',
  styleUrl: './dashboard.page.scss',
})
export class DashboardPage {
  private readonly appActions = inject(AppActions);
  private readonly dashboardActions = inject(DashboardActions);
  private readonly store = inject(AppStore);

  /** From then on, what was loaded stays when the network goes. */
  protected readonly hasBeenOnline = linkedSignal<boolean, boolean>({
    source: this.store.selectSignal(state => state.networkStatus),
    computation: (isOnline, previous) => isOnline || !!previous?.value,
  });
  protected readonly dailyCompletionStatistics = this.store.selectSignal(
    state => state.dashboardState.dailyCompletionStatistics,
  );
  protected readonly hasCounted = this.store.selectSignal(
    state => !!state.dashboardState.statisticsForSelectedPeriod?.dailyStatistics,
  );
  protected readonly temperatures = this.store.selectSignal(state => state.dashboardState.temperatures);
  protected readonly sensorReadings = this.store.selectSignal(state => state.dashboardState.sensorReadings);
  protected readonly sensors = computed(() => this.sensorReadings()?.flatMap(({ chartData }) => chartData) ?? []);
  protected readonly cardStatistics = this.store.selectSignal(state => state.dashboardState.cardStatistics);
  protected readonly message = this.store.selectSignal(state => state.dashboardState.message);

  private untilLeft?: Subscription;

  constructor() {
    inject(AnalyticService).setPageName('Dashboard Page');
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('dashboard');
  }

  ionViewDidEnter(): void {
    // a screen on the wall shows it for days
    const day$ = timer(0, MINUTE).pipe(
      map(() => this.today().valueOf()),
      distinctUntilChanged(),
    );
    this.untilLeft = combineLatest([day$, this.store.select(state => state.networkStatus)])
      .pipe(filter(([, isOnline]) => isOnline))
      .subscribe(() => this.load());
  }

  ionViewWillLeave(): void {
    this.untilLeft?.unsubscribe();
  }

  protected load(): void {
    const period = TimePeriods.LAST_SEVEN_DAYS;
    const today = this.today();
    const timeRange = getTimeRange(period, undefined, undefined, today);
    const reportingPeriod = { period, timeRange, today: today.valueOf() };
    this.dashboardActions.loadTemperatures(reportingPeriod);
    this.dashboardActions.loadSensors();
    this.dashboardActions.loadStatistics(reportingPeriod, 'daily');
  }

  /** The day that passes where the organisation is. */
  private today(): dayjs.Dayjs {
    return dayjs(timeIn(this.store.getState().organisationState?.ianaTimezone).format('YYYY-MM-DD'));
  }

  protected readonly batteryVoltageColor = (value: string | undefined) =>
    Number(value) <= LOWEST_VOLTAGE ? 'warning' : 'dark';

  protected readonly signalStrengthColor = (value: string | number | undefined) =>
    Number(value) > WEAKEST_SIGNAL ? 'warning' : 'dark';
}
