import { Component, computed, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import dayjs from 'dayjs';
import { filter } from 'rxjs';
import { PopUpService } from '../services/pop-up-service';
import type { EngagementRecord } from '../signin/user';
import { AppStore } from '../store/app-store';
import { DebounceClickDirective } from '../ui/debounce-click.directive';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import type { ChartSeriesGroup } from './chart-series';
import { ColumnChartComponent } from './column-chart.component';
import { DashboardActions } from './dashboard-actions';

const MOST_BARS = 12;

/** How much the user takes part: this month, and the months before. */
@Component({
  selector: 'app-engagement-score',
  imports: [
    ColumnChartComponent,
    DebounceClickDirective,
    IonButton,
    IonContent,
    IonIcon,
    NoRowsComponent,
    PageHeadComponent,
  ],
  templateUrl: './engagement-score.page.html',
  styleUrl: './engagement-score.page.scss',
})
export class EngagementScorePage {
  private readonly dashboardActions = inject(DashboardActions);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  protected readonly user = this.store.selectSignal(state => state.userState.user);
  /** The current figures come with the user, the months before when they are asked for. */
  protected readonly isKnown = computed(() => !!this.user()?.engagementHistory);
  protected readonly isLoading = this.store.selectSignal(
    ({ networkStatus, userState }) => networkStatus && !userState.engagementLoadFailed,
  );
  protected readonly rows = computed(() => {
    const record = this.user()?.engagementObject;
    return record ? figuresOf(record) : [];
  });
  protected readonly engagementByMonth = computed((): ChartSeriesGroup => ({
    categoryName: 'Engagement History',
    yAxisLabel: 'by month',
    showReferenceLines: false,
    chartType: 'bar',
    unit: 'month',
    chartData: [
      {
        name: 'Monthly Engagement',
        series: (this.user()?.engagementHistory ?? [])
          .slice(-MOST_BARS)
          .map(record => ({ name: dayjs(record.recordDate).format('MMM-YY'), value: record.engagementScore })),
      },
    ],
  }));

  constructor() {
    this.store
      .select(state => state.networkStatus)
      .pipe(
        filter(isOnline => isOnline),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.reloadEngagementScore(true));
  }

  protected reloadEngagementScore(firstLoad = false): void {
    const user = this.user();
    if (!user || !this.store.getState().networkStatus) return;
    if (!firstLoad) {
      void this.popUpService.showToast({ message: 'Reloading engagement score...', position: 'bottom' }, 2000);
    }
    this.dashboardActions.loadEngagementScore(user);
  }
}

const figuresOf = (record: EngagementRecord) => [
  { icon: 'login', label: 'Check Ins', value: record.checkIns },
  { icon: 'logout', label: 'Check Outs', value: record.checkOuts },
  { icon: 'check_circle', label: 'Completed Forms', value: record.completedForms },
  { icon: 'pause_circle', label: 'Draft Forms', value: record.draftForms },
  { icon: 'warning', label: 'Hazard Board', value: record.hazardAcknowledges },
  { icon: 'calendar_month', label: 'Active Days', value: record.activeDays },
];
