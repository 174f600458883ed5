import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { StaffActions } from '../people/staff-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { selectNow } from '../store/select-now';
import { editionOf } from '../store/edition';
import { AfterPageDirective } from '../ui/after-page.directive';
import { onceOpen } from '../ui/once-open';
import { MissingPartComponent } from '../ui/missing-part.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { PullToRefreshComponent } from '../ui/pull-to-refresh.component';
import { SearchFieldComponent } from '../ui/search-field.component';
import { findByStaffId } from './assignees';
import { isAssigned } from './task-assignment';
import { TaskEditors } from './task-editors';
import { inOrderOfWork, processTasksResponse } from './task-list';
import { TaskListComponent } from './task-list.component';
import { TasksActions } from './tasks-actions';

const TaskSegmentEnum = { MY_TASKS: 0, UNASSIGNED_TASKS: 1, ALL_TASKS: 2 } as const;
type TaskSegmentEnum = (typeof TaskSegmentEnum)[keyof typeof TaskSegmentEnum];

/** The organisation's tasks; people without the right to more see their own. */
@Component({
  selector: 'app-corrective-actions',
  imports: [
    AfterPageDirective,
    IonButton,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    MissingPartComponent,
    PageHeadComponent,
    PullToRefreshComponent,
    SearchFieldComponent,
    TaskListComponent,
  ],
  templateUrl: './corrective-actions.page.html',
  styleUrls: ['../ui/browser-list.scss', './corrective-actions.page.scss'],
})
export class CorrectiveActionsPage {
  private readonly appActions = inject(AppActions);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);
  protected readonly taskEditors = inject(TaskEditors);
  private readonly tasksActions = inject(TasksActions);

  protected readonly segments = [
    { value: TaskSegmentEnum.MY_TASKS, label: 'My Tasks' },
    { value: TaskSegmentEnum.UNASSIGNED_TASKS, label: 'Unassigned Tasks' },
    { value: TaskSegmentEnum.ALL_TASKS, label: 'All Tasks' },
  ];
  protected readonly showTaskSegment = this.store.selectSignal(
    state => editionOf(state) !== 'kelvo' || state.userState.userFeatures.viewOtherUsersActions,
  );
  protected readonly selectedTaskSegment = signal<TaskSegmentEnum>(TaskSegmentEnum.MY_TASKS);
  protected readonly searchTerm = signal('');

  private readonly now = selectNow(this.store);
  private readonly storedTasks = this.store.selectSignal(state => state.tasksState.tasksList);
  private readonly equipment = this.store.selectSignal(state => state.equipmentState.equipment);
  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  protected readonly isStaffMissing = this.store.selectSignal(state => state.staffState.isStaffListMissing);
  private readonly user = this.store.selectSignal(state => state.userState.user);
  private readonly isLoadingData = this.store.selectSignal(state => state.tasksState.isLoadingData);

  private readonly segmentTasks = computed(() => {
    const [tasks, segment] = [this.storedTasks(), this.selectedTaskSegment()];
    if (!tasks || segment === TaskSegmentEnum.ALL_TASKS) return tasks;
    if (segment === TaskSegmentEnum.UNASSIGNED_TASKS) return tasks.filter(({ assignments }) => !assignments?.length);
    const [user, staffList] = [this.user(), this.staffList()];
    const staff = findByStaffId(staffList, user?.staffId ?? 0);
    const own = tasks.filter(task => !!user && isAssigned(task, user, staff?.position));
    // without the staff list, there may be more: it tells in which teams the user is
    return staffList || own.length ? own : null;
  });
  protected readonly areTeamTasksMissing = computed(
    () => this.selectedTaskSegment() === TaskSegmentEnum.MY_TASKS && !this.staffList() && !!this.segmentTasks(),
  );
  protected readonly tasksList = computed(() => {
    const tasks = this.segmentTasks();
    return tasks && inOrderOfWork(processTasksResponse(tasks, this.equipment(), this.now()));
  });
  protected readonly isLoading = computed(() => this.isLoadingData() || !(this.staffList() || this.isStaffMissing()));

  private readonly list = viewChild(TaskListComponent);

  constructor() {
    // the notification that has led here has asked already
    const loadOnce = () => void (this.isLoadingData() || this.load());
    if (this.storedTasks()) onceOpen(loadOnce);
    else loadOnce();
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('corrective-actions');
  }

  ionViewDidEnter(): void {
    // the page has stayed behind a task
    this.tasksActions.reloadOldTasks();
    void this.taskEditors.prepare();
  }

  protected load(): void {
    const { organisationState } = this.store.getState();
    if (this.isStaffMissing() && organisationState) this.staffActions.loadStaffList(organisationState.organisationId);
    this.tasksActions.loadTasks();
  }

  protected segmentChanged(segment: TaskSegmentEnum): void {
    this.selectedTaskSegment.set(segment);
    this.list()?.scrollToTop();
  }
}
