import { Component, computed, effect, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { filter, from, interval, skip } from 'rxjs';
import { BulletinActions } from '../bulletins/bulletin-actions';
import type { ScheduledForms } from '../forms/engine/form';
import { FormService } from '../forms/engine/form-service';
import { getAnswerDateRange, isClosedOn, momentOf } from '../forms/engine/scheduled-forms';
import { hasNote } from '../forms/screens/saved-form-list';
import { DeepLinkService } from '../links/deep-link-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { shouldFilterByUserAssignments } from '../tasks/task-assignment';
import { MaintenanceWindowToolbarComponent } from '../ui/maintenance-window-toolbar.component';
import { onceOpen } from '../ui/once-open';
import { SelectDateButtonComponent } from '../ui/select-date-button.component';
import { AddFormButtonComponent } from './add-form-button.component';
import { ChecklistContentComponent, periodLabels } from './checklist-content.component';
import { DayButtonsComponent } from './day-buttons.component';
import { DayTitleComponent } from './day-title.component';

/** Colleagues fill in the same checklists. */
const REFRESH_INTERVAL = 5 * 60_000;
const PERIODS = ['daily', 'weekly', 'monthly'] as const;

/** The diary of a kitchen: what is due today, this week and this month, and how far it is. */
@Component({
  selector: 'app-checklist',
  imports: [
    AddFormButtonComponent,
    ChecklistContentComponent,
    DayButtonsComponent,
    DayTitleComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonTitle,
    IonToolbar,
    MaintenanceWindowToolbarComponent,
    SelectDateButtonComponent,
  ],
  templateUrl: './checklist.page.html',
  styleUrl: './checklist.page.scss',
})
export class ChecklistPage {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formService = inject(FormService);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);

  protected readonly periods = PERIODS;
  protected readonly labels = periodLabels;
  protected readonly frequencyPeriod = signal<keyof ScheduledForms>('daily');
  protected readonly displayInProgressFormInstances = toSignal(
    from(this.localSettingsService.getShowInProgressFormInstanceSection()),
  );

  protected readonly organisation = this.store.selectSignal(state => state.organisationState);
  protected readonly selectedDate = this.store.selectSignal(state => state.selectedDate);
  protected readonly notCurrentDate = this.store.selectSignal(
    ({ currentDate, selectedDate }) => !!currentDate && !!selectedDate && selectedDate !== currentDate,
  );
  private readonly scheduledForms = this.store.selectSignal(state => state.formState.scheduledForms);
  protected readonly unfinished = computed(() =>
    PERIODS.filter(period => this.scheduledForms()[period].some(({ isComplete }) => !isComplete)),
  );

  private readonly formInstances = this.store.selectSignal(state => state.formState.formInstances);
  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly hasBlueNote = computed(() => {
    const { dailyEnd, dailyStart } = getAnswerDateRange(this.selectedDate());
    const site = this.selectedSite();
    return !!this.formInstances()?.some(form => {
      const moment = momentOf(form);
      return (
        moment >= dailyStart && moment <= dailyEnd && (!site?.siteId || form.siteId === site.siteId) && hasNote(form)
      );
    });
  });

  constructor() {
    // at a start, the forms have just asked what is done of them
    if (this.store.getState().currentPage) onceOpen(() => this.reload());
    // without a network, another day than today is not on the device
    this.store
      .select(state => state.networkStatus)
      .pipe(skip(1), filter(Boolean), takeUntilDestroyed())
      .subscribe(() => this.reload());
    interval(REFRESH_INTERVAL)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.refresh());
    inject(DeepLinkService).waitAndSetupDeepLinkToEntity();
    const isClosed = computed(() => isClosedOn(this.selectedDate(), this.organisation()));
    effect(() => void this.appActions.isTodayClosed(isClosed()));
    effect(() => void (this.hasBlueNote() ? this.appActions.hasBlueNote() : this.appActions.noBlueNote()));
  }

  ionViewWillEnter(): void {
    // others decide about permits meanwhile; at a start, the list is being loaded already
    if (this.store.getState().currentPage) {
      this.bulletinActions.loadBulletins(this.organisation()?.organisationId ?? 0, 0, true);
    }
    this.appActions.setCurrentPage('checklist');
  }

  protected changeAnswerDate(date: string): void {
    this.appActions.setSelectedDate(date);
  }

  protected openBluenote(): void {
    void this.navController.navigateForward('bluenote');
  }

  /** Only while somebody may be looking. */
  private async refresh(): Promise<void> {
    const { currentPage, networkStatus } = this.store.getState();
    if (!networkStatus || currentPage !== 'checklist' || document.hidden) return;
    if (await this.localSettingsService.getAutoRefreshSettings()) this.reload();
  }

  private reload(): void {
    if (!shouldFilterByUserAssignments(this.store.getState())) this.formService.reloadScheduledFormInstances();
  }
}
