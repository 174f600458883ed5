import { Component, computed, effect, inject } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { BulletinActions } from '../bulletins/bulletin-actions';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { FormService } from '../forms/engine/form-service';
import { iconAndColour } from '../forms/engine/available-forms';
import { isClosedOn } from '../forms/engine/scheduled-forms';
import { DeepLinkService } from '../links/deep-link-service';
import { CheckIn } from '../sites/check-in';
import { SelectSiteButtonComponent } from '../sites/select-site-button.component';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { shouldFilterByUserAssignments } from '../tasks/task-assignment';
import { TasksActions } from '../tasks/tasks-actions';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { MaintenanceWindowToolbarComponent } from '../ui/maintenance-window-toolbar.component';
import { onceOpen } from '../ui/once-open';
import { SelectDateButtonComponent } from '../ui/select-date-button.component';
import { DayButtonsComponent } from './day-buttons.component';
import { DayTitleComponent } from './day-title.component';
import { FormAndInstanceRendererComponent } from './form-and-instance-renderer.component';
import { MissingWorkComponent } from './missing-work.component';
import { OpenWork } from './open-work';
import { hasPushedForms, hasWork, onceKnown, selectWork } from './work-list';
import { WorkSectionComponent } from './work-section.component';
import { WorkflowBulletinRendererComponent } from './workflow-bulletin-renderer.component';

/** What the user has to do: on the selected day, in its week and its month. */
@Component({
  selector: 'app-to-do-list',
  imports: [
    DayButtonsComponent,
    DayTitleComponent,
    FormAndInstanceRendererComponent,
    GrowingListDirective,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonSkeletonText,
    IonTitle,
    IonToolbar,
    LoadingSkeletonComponent,
    MaintenanceWindowToolbarComponent,
    MissingWorkComponent,
    SelectDateButtonComponent,
    SelectSiteButtonComponent,
    WorkSectionComponent,
    WorkflowBulletinRendererComponent,
  ],
  templateUrl: './to-do-list.page.html',
  styleUrl: './to-do-list.page.scss',
})
export class ToDoListPage {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  protected readonly checkIn = inject(CheckIn);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly navController = inject(NavController);
  protected readonly openWork = inject(OpenWork);
  private readonly store = inject(AppStore);
  private readonly tasksActions = inject(TasksActions);

  protected readonly organisation = this.store.selectSignal(state => state.organisationState);
  protected readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly siteLabel = computed(() => this.organisation()?.sitePageName || 'Site');
  protected readonly selectedDate = this.store.selectSignal(state => state.selectedDate);
  protected readonly notCurrentDate = this.store.selectSignal(
    ({ currentDate, selectedDate }) => !!currentDate && !!selectedDate && selectedDate !== currentDate,
  );
  protected readonly isDateClosed = computed(() => isClosedOn(this.selectedDate(), this.organisation()));
  private readonly categories = this.store.selectSignal(state => state.formState.formCategoryList);
  protected readonly isFindingSite = this.store.selectSignal(
    ({ organisationState, siteState }) => siteState.isFindingSite || !organisationState,
  );
  protected readonly isFindingPinnedForms = this.store.selectSignal(state => state.formState.isFindingPinnedForms);

  protected readonly work = onceKnown(this.store, selectWork(this.store));
  protected readonly hasPushedForms = hasPushedForms(this.work);
  protected readonly hasWork = hasWork;

  protected readonly pages = [
    { path: 'home', icon: 'home', label: 'Home' },
    { path: 'to-do-list', icon: 'format_list_bulleted', label: 'To Do' },
    { path: 'hazard-board', icon: 'warning', label: 'Hazards' },
    { path: 'ad-hoc', icon: 'library_books', label: 'Form Library' },
  ];

  constructor() {
    const state = this.store.getState();
    const site = state.siteState.selectedSite;
    onceOpen(() => {
      if (!shouldFilterByUserAssignments(state)) this.formService.reloadScheduledFormInstances();
      if (site?.pinnedInitialFormIds) this.formActions.loadPinnedFormList(site.siteId, site.pinnedInitialFormIds);
    });
    this.appActions.setPreviousPage('to-do-list');
    inject(DeepLinkService).waitAndSetupDeepLinkToEntity();
    effect(() => void this.appActions.isTodayClosed(this.isDateClosed()));
  }

  ionViewWillEnter(): void {
    // others decide about permits meanwhile; at a start, the list is being loaded already
    if (this.store.getState().currentPage) {
      this.bulletinActions.loadBulletins(this.organisation()?.organisationId ?? 0, 0, true);
    }
    this.appActions.setCurrentPage('to-do-list');
  }

  ionViewDidEnter(): void {
    this.tasksActions.reloadTasksWithCooldown();
  }

  protected changeAnswerDate(date: string): void {
    this.appActions.setSelectedDate(date);
  }

  protected iconOf(form: FormInstance): string {
    return iconAndColour(form, this.categories()).formTypeIcon;
  }

  protected keyOf({ formInstanceId, localId }: FormInstance): number {
    return formInstanceId || -localId;
  }

  protected openPage(path: string): void {
    this.appActions.setPreviousPage('to-do-list');
    if (path === 'home') void this.navController.navigateRoot(path);
    else void this.navController.navigateForward(path);
  }
}
