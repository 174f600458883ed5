import { DatePipe, DecimalPipe } from '@angular/common';
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { catchError, firstValueFrom, of, tap } from 'rxjs';
import { EditNote } from '../forms/answers/edit-note';
import { AudioService } from '../services/audio-service';
import { Logger, LogLevel } from '../services/logger';
import { Modals } from '../services/modals';
import { PopUpService } from '../services/pop-up-service';
import { tellUnsaved } from '../services/saving';
import { LocalSettingsService } from '../settings/local-settings-service';
import { UserModel } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { whileSignedIn } from '../store/while-signed-in';
import { FormSectionInputComponent } from '../ui/form-section-input.component';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { MenuSheet } from '../ui/menu-sheet';
import { SingularPipe } from '../ui/plural.pipe';
import { RowIconComponent } from '../ui/row-icon.component';
import { ShowMoreTextComponent } from '../ui/show-more-text.component';
import { StatusPillComponent } from '../ui/status-pill.component';
import { TaskTypeToIconPipe } from '../ui/task-type-to-icon.pipe';
import { findByStaffId, getTaskAssignees, transformAssignmentsToDisplay } from './assignees';
import { AssignmentService } from './assignment-service';
import { findMissingWork, findTask, isClosed, type Task, type TaskAssignment, TaskStatusEnum } from './task';
import { TaskAssigneeComponent } from './task-assignee.component';
import { priorityIcon } from './task-icons';
import { colourOptions, noneColourOption } from './task-options';
import { TaskParentDisplayComponent } from './task-parent-display.component';
import { TaskPriorityLabelPipe } from './task-priority-label.pipe';
import { TaskAttachmentsComponent } from './task-attachments.component';
import { type TaskChange, TaskChanges } from './task-changes';
import { TaskEditors } from './task-editors';
import { TaskFormResourceComponent } from './task-form-resource.component';
import { TasksActions } from './tasks-actions';
import { knownTasks, type UnsavedNote } from './tasks-reducer';

const COMPLETION_SOUND = 'taskComplete';

const icon = (name: string) => `assets/icon/mdi/${name}.svg`;

const status = (value: TaskStatusEnum, name: string, kind: string) => ({
  label: value,
  value,
  icon: icon(name),
  color: `var(--status-${kind})`,
  itemLabelStyle: { color: 'var(--ion-text-color)' },
});

const statuses = [
  status(TaskStatusEnum.TO_DO, 'circle', 'tentative'),
  status(TaskStatusEnum.IN_PROGRESS, 'clock_loader_40', 'neutral'),
  status(TaskStatusEnum.ON_HOLD, 'pause_circle', 'inaccessible'),
  status(TaskStatusEnum.COMPLETED, 'check_circle', 'positive'),
];

/** One task, with all that can be done about it: a page of its own, or a modal over the page that asked for it. */
@Component({
  selector: 'app-task-details',
  imports: [
    DatePipe,
    DecimalPipe,
    FormSectionInputComponent,
    IonBackButton,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonSpinner,
    IonTitle,
    IonToolbar,
    LoadingSkeletonComponent,
    NoRowsComponent,
    RowIconComponent,
    ShowMoreTextComponent,
    SingularPipe,
    StatusPillComponent,
    TaskAssigneeComponent,
    TaskAttachmentsComponent,
    TaskFormResourceComponent,
    TaskParentDisplayComponent,
    TaskPriorityLabelPipe,
    TaskTypeToIconPipe,
  ],
  templateUrl: './task-details.component.html',
  styleUrl: './task-details.component.scss',
})
export class TaskDetailsComponent {
  private readonly appActions = inject(AppActions);
  private readonly assignmentService = inject(AssignmentService);
  private readonly audio = inject(AudioService);
  private readonly editNote = inject(EditNote);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modalController = inject(ModalController);
  private readonly modals = inject(Modals);
  private readonly popUpService = inject(PopUpService);
  private readonly route = inject(ActivatedRoute).snapshot.paramMap;
  private readonly store = inject(AppStore);
  private readonly taskChanges = inject(TaskChanges);
  private readonly taskEditors = inject(TaskEditors);
  private readonly tasksActions = inject(TasksActions);

  readonly bulletinId = input<number>();
  /** Whoever opened the task with their PIN; the signed-in user where there is none. */
  readonly staffId = input<number | null>();
  readonly isModal = input(false);

  protected readonly taskId = computed(() => this.bulletinId() ?? Number(this.route.get('id')));
  private readonly selectedStaffId = computed(() => this.staffId() || Number(this.route.get('staffId')) || null);

  private readonly knownTasks = this.store.selectSignal(knownTasks);
  /** Stays when it has left the list. */
  protected readonly task = linkedSignal<Task | undefined, Task | undefined>({
    source: () => findTask(this.knownTasks(), this.taskId()),
    computation: (task, previous) => task ?? previous?.value,
  });

  protected readonly canUpdateStatus = computed(() => {
    const task = this.task();
    return !!task && !isClosed(task);
  });
  protected readonly isSaving = signal(false);
  protected readonly showCompletionAnimation = signal(false);
  /** Another address for each page, since a picture that was seen already does not move again. */
  protected readonly celebration = `assets/img/burst.svg?t=${Date.now()}`;

  protected readonly taskColourInfo = computed(
    () => colourOptions.find(({ value }) => value === this.task()?.colour) ?? noneColourOption,
  );
  protected readonly priorityIcon = computed(() => priorityIcon(this.task()?.priority));

  protected readonly supplierLabel = this.store.selectSignal(
    state => state.organisationState?.supplierLabel || 'Supplier',
  );
  private readonly supplierList = this.store.selectSignal(state => state.supplierState.supplierList);
  protected readonly associatedSupplier = computed((): TaskAssignment | undefined => {
    const id = this.task()?.supplierId;
    const supplier = id ? this.supplierList()?.find(({ supplierId }) => supplierId === id) : undefined;
    return (
      supplier && {
        parentTypeId: Configuration.SUPPLIER_PARENT_TYPE_ID,
        parentId: supplier.supplierId,
        parentCategoryName: supplier.name || 'Unknown Supplier',
      }
    );
  });

  protected readonly log = computed(() => {
    const { whenLastModified, lastModifiedByStaffId, lastModifiedByUserId, ...task } = this.task() ?? {};
    return [
      {
        title: 'Last updated by',
        when: whenLastModified,
        who: personOf(lastModifiedByStaffId, lastModifiedByUserId, 'Updated automatically'),
      },
      {
        title: 'Created by',
        when: task.whenCreated,
        who: personOf(task.createdByStaffId, task.createdByUserId, 'Created automatically'),
      },
    ].filter(({ when }) => when);
  });

  protected readonly fileCount = computed(
    () => (this.task()?.attachments?.length ?? 0) + (this.task()?.resourceReferences?.length ?? 0),
  );
  private readonly unsavedNotes = this.store.selectSignal(state => state.tasksState.unsavedNotes);
  protected readonly unsavedNote = computed(() => this.unsavedNotes()[this.taskId()]);
  private readonly unsavedStatuses = this.store.selectSignal(state => state.tasksState.unsavedStatuses);
  protected readonly unsavedStatus = computed(() => this.unsavedStatuses()[this.taskId()]);
  protected readonly notes = computed(() => this.unsavedNote()?.text ?? this.task()?.closedNote);

  constructor() {
    void this.playsCompletionSound().then(
      isOn => isOn && this.audio.preload(COMPLETION_SOUND, 'assets/audio/fx-completed.mp3'),
    );
  }

  ionViewWillEnter(): void {
    this.load();
  }

  protected load(): void {
    if (this.taskId()) this.tasksActions.loadTask(this.taskId());
  }

  protected close(): void {
    void this.modalController.dismiss();
  }

  protected async openMoreMenu(): Promise<void> {
    const entries = [
      ...(this.canEdit() ? [{ label: 'Edit task', icon: icon('edit'), run: () => this.editTask() }] : []),
      ...(this.canUpdateStatus()
        ? [{ label: 'Update status', icon: icon('radio_button_checked'), run: () => this.openStatusSheet() }]
        : []),
      { label: 'Add note', icon: icon('edit_note'), run: () => this.addNote() },
      { label: 'Upload files', icon: icon('attach_file'), run: () => this.addFile() },
      ...(this.canUpdateStatus()
        ? [{ label: 'Escalate task', icon: icon('person_add'), run: () => this.escalateTask() }]
        : []),
    ];
    const plain = { componentProps: { title: '', closeButton: false } };
    await (await this.menuSheet.choose('More', entries, plain))?.run();
  }

  protected async openStatusSheet(): Promise<void> {
    if (!this.canUpdateStatus() || this.isSaving()) return;
    // whoever has completed the task since the page was opened is known of by the time of the choice
    this.load();
    const current = this.unsavedStatus() ?? this.task()?.status;
    const chosen = await this.menuSheet.choose('Update task status', [
      ...statuses.map(entry => ({
        ...entry,
        selected: entry.value === current,
        run: () => this.updateTaskStatus(entry.value),
      })),
      { separator: true, run: undefined },
      { label: 'Escalate task', icon: icon('person_add'), run: () => this.escalateTask() },
    ]);
    await chosen?.run?.();
  }

  protected async addNote(): Promise<void> {
    const shown = this.notes() ?? '';
    const edit = await this.editNote.edit(shown, null, { pageTitle: 'Notes', title: '', maxLength: 2000 });
    // by now, the server may have the note that they went on with
    if (edit) await this.updateTaskClosedNotes({ text: edit.notes, before: this.unsavedNote()?.before ?? shown });
  }

  protected async addFile(): Promise<void> {
    const load = async () => (await import('./attachment-resource-modal.component')).AttachmentResourceModalComponent;
    const { data } = await this.modals.open<Task>('Add files', load, { task: this.task() });
    if (data) this.load();
  }

  private async editTask(): Promise<void> {
    await this.taskEditors.openAddEditTaskPage(this.task(), null, this.selectedStaffId());
  }

  protected async updateTaskClosedNotes({ text, before }: Pick<UnsavedNote, 'text' | 'before'>): Promise<void> {
    const change = this.changeOf({ closedNote: text }, before);
    await this.save(change, 'Sorry, the notes could not be saved', 'Sorry, the Task notes could not be saved');
  }

  private async updateTaskStatus(status: TaskStatusEnum): Promise<void> {
    if (this.isSaving() || !this.isStillOpen()) return;
    const isCompletion = status === TaskStatusEnum.COMPLETED;
    const missing = isCompletion && findMissingWork(this.task()!);
    if (missing) {
      this.appActions.showAlertMessage(missing, 'Cannot Complete Task');
      return;
    }
    const closing = isCompletion && { closedByStaffId: this.actingStaffId(), whenClosed: Date.now() };
    if (!(await this.saveStatus({ status, ...closing }, 'Sorry, the Task status could not be changed'))) return;
    if (!isCompletion) return this.showFooterToast(`Task status changed to "${status}"`);
    this.showCompletionAnimation.set(true);
    if (await this.playsCompletionSound()) await this.audio.play(COMPLETION_SOUND);
  }

  /** Adds somebody who can do what the others cannot. */
  private async escalateTask(): Promise<void> {
    if (this.isSaving() || !this.isStillOpen()) return;
    const { assignments, assignees } = this.task()!;
    const { staffList } = this.store.getState().staffState;
    const current = transformAssignmentsToDisplay(assignments ?? assignees, staffList);
    const selection = await this.assignmentService.selectAssignees('single', current, true);
    if (!selection || !this.isStillOpen()) return;
    const status = TaskStatusEnum.ON_HOLD;
    const change = { status, assignees: getTaskAssignees(selection.items) };
    if (!(await this.saveStatus(change, 'Sorry, the Task could not be escalated'))) return;
    const added = selection.items.find(item => !current.some(({ parentId }) => parentId === item.parentId));
    const whom = added ? ` to ${added.name || 'Unknown Assignee'}` : '';
    this.showFooterToast(`Task escalated${whom} and status changed to "${status}"`);
  }

  private isStillOpen(): boolean {
    if (!this.canUpdateStatus()) this.tellClosed();
    return this.canUpdateStatus();
  }

  private tellClosed(): void {
    this.appActions.showToastMessage('Somebody else has closed this task already');
  }

  /** False when the task stands as it did, or as others have closed it; the user then knows. */
  private async saveStatus(changes: Partial<Task>, failure: string): Promise<boolean> {
    this.isSaving.set(true);
    const change = this.changeOf(changes);
    const saved = await this.save(change, failure, failure);
    // the user has read why
    if (!saved) this.taskChanges.end(change);
    this.isSaving.set(false);
    const isClosedByOthers = !!saved && isClosed(saved) && saved.status !== changes.status;
    if (isClosedByOthers) this.tellClosed();
    return !!saved && !isClosedByOthers;
  }

  private changeOf(changes: Partial<Task>, noteBefore?: string): TaskChange {
    const fields = {
      bulletinId: this.taskId(),
      ...changes,
      lastModifiedByUserId: this.store.getState().userState.user?.userId ?? null,
      lastModifiedByStaffId: this.actingStaffId(),
    };
    return { name: this.task()?.message ?? '', fields, noteBefore };
  }

  /** Null when it was not saved; the user then knows, unless they have signed out since. */
  private save(change: TaskChange, noReply: string, failure: string): Promise<Task | null> {
    const saved$ = this.taskChanges.save(change).pipe(
      tap(saved => saved || this.appActions.showAlertMessage(noReply, 'Error')),
      catchError((error: unknown) => {
        Logger.log(LogLevel.ERROR, 'task.details.component', 'save', 'Error saving task:', error);
        this.appActions.showAlertMessage(tellUnsaved(error, failure), 'Error');
        return of(null);
      }),
      whileSignedIn(this.store),
    );
    return firstValueFrom(saved$, { defaultValue: null });
  }

  /** Those who may change all tasks, and whoever has made this one. */
  private canEdit(): boolean {
    const { staffState, userState } = this.store.getState();
    const staff = findByStaffId(staffState.staffList, this.selectedStaffId() ?? 0);
    const { fullAccessToTasks } = staff ? UserModel.determineFeatureAccess(staff) : userState.userFeatures;
    const { createdByStaffId, createdByUserId } = this.task()!;
    const { user } = userState;
    const isCreator =
      (createdByStaffId ?? 0) > 0
        ? createdByStaffId === (staff ?? user)?.staffId
        : !!user && createdByUserId === user.userId;
    return fullAccessToTasks || isCreator;
  }

  private actingStaffId(): number | null {
    return this.selectedStaffId() ?? this.store.getState().userState.user?.staffId ?? null;
  }

  private async playsCompletionSound(): Promise<boolean> {
    return (await this.localSettingsService.getPlayTaskCompletionSound()) ?? true;
  }

  private showFooterToast(message: string): void {
    void this.popUpService.showToast({ message, position: 'bottom', positionAnchor: 'task-details-footer' }, 3000);
  }
}

function personOf(
  staffId: number | null | undefined,
  userId: number | null | undefined,
  nobody: string,
): TaskAssignment {
  const [parentTypeId, parentId] = staffId
    ? [Configuration.STAFF_PARENT_TYPE_ID, staffId]
    : userId
      ? [Configuration.USER_PARENT_TYPE_ID, userId]
      : [Configuration.NO_PARENT_TYPE_ID, 0];
  return { parentTypeId, parentId, parentCategoryName: nobody };
}
