import { inject, Injectable, signal } from '@angular/core';
import { defer, firstValueFrom, switchMap, tap } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { Outbox, type Parcel } from '../services/outbox';
import { PopUpService } from '../services/pop-up-service';
import { explainFailure, inTime, LONGEST_SAVE_MS, OneNewRecord, rebaseList, type Tries } from '../services/saving';
import type { User } from '../signin/user';
import { AppStore } from '../store/app-store';
import { replyUnless, whileSignedIn, workWhileSignedIn } from '../store/while-signed-in';
import { AttachmentUtil } from '../ui/attachment-util';
import { type AssignmentDisplayItem, displayEverybody } from './assignees';
import { TagService } from './tag-service';
import { type Tag, tagIdsOf, type Task, TaskTypeEnum } from './task';
import { TaskFiles } from './task-files';
import { readTaskForm, type TaskForm } from './task-form';
import { TasksActions } from './tasks-actions';
import { TasksService } from './tasks-service';

const NOT_SPLIT =
  'This training is still one task for everybody: whoever completes it first completes it for all others, too.';

/** As far as a new task has come. */
export interface UnsentTask {
  form: ReturnType<TaskForm['getRawValue']>;
  /** Whether the server lacks more than files. */
  hasChanged: boolean;
  hasSavedChanges: boolean;
  isToBeSplit: boolean;
  taskId?: number;
  assignments: AssignmentDisplayItem[];
  tries: Tries;
}

/**
 * Saves what one editor holds: the task, then its files. After a failure, trying again goes on from there, also when
 * the server had made the task and only its reply was lost: whatever happens, there is one task with its files once.
 */
@Injectable()
export class TaskSaving {
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly outbox = inject(Outbox);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly tagService = inject(TagService);
  private readonly taskFiles = inject(TaskFiles);
  private readonly tasksActions = inject(TasksActions);
  private readonly tasksService = inject(TasksService);

  readonly isSaving = signal(false);
  /** Whoever opened the task with their PIN; the signed-in user where there is none. */
  openedAsStaffId?: number | null;
  /** Whether the server has the task, perhaps without all of its files. */
  hasSavedChanges = false;
  private isNew = true;
  /** In the outbox. */
  private parcelId = `task-${Date.now()}`;
  private taskId?: number;
  /** As the server has them. */
  private assignments: AssignmentDisplayItem[] = [];
  private tags: Tag[] = [];
  private readonly newTask = new OneNewRecord<Task>({
    idOf: ({ bulletinId }) => bulletinId,
    nameOf: ({ message }) => message,
    isOwn: ({ createdByUserId }) => createdByUserId === this.userId,
    listKnown: () => this.store.getState().tasksState.tasksList,
    askForAll: () => this.tasksService.askForTasks(),
  });
  /** A new training task, which is one for all of its people so far. */
  isToBeSplit = false;
  /** Perhaps by an earlier run of the app, which has not heard of the outcome. */
  private hasTriedToSplit = false;

  private get user(): User | null {
    return this.store.getState().userState.user;
  }

  private get userId(): number | undefined {
    return this.user?.userId;
  }

  /** With the task that the editor opens on. */
  start(task: Task, assignments: AssignmentDisplayItem[]): void {
    this.isNew = !task.bulletinId;
    this.follow(task, assignments);
  }

  /** With a new task that an earlier run of the app has not brought to its end. */
  resume({ id, record }: Parcel<'task'>, form: TaskForm): void {
    form.reset(record.form);
    form.markAllAsDirty();
    if (!record.hasChanged) markAsSaved(form);
    this.parcelId = id;
    this.newTask.tries = record.tries;
    this.hasSavedChanges = record.hasSavedChanges;
    this.isToBeSplit = record.isToBeSplit;
    this.hasTriedToSplit = true;
    this.follow({ bulletinId: record.taskId }, record.assignments);
    this.taskFiles.doubt(form.controls.supportingFiles);
  }

  /** True once the server has everything; why it hasn't, the user has been told. */
  async save(form: TaskForm): Promise<boolean> {
    if (this.isSaving()) return false;
    this.isSaving.set(true);
    const loadingId = await this.popUpService.showLoading('Saving task...', LONGEST_SAVE_MS);
    const isSaved = await workWhileSignedIn(this.store, signal => this.saveAll(form, signal));
    this.isSaving.set(false);
    void this.popUpService.dismiss(loadingId);
    return isSaved;
  }

  /** The same without the user, for an earlier run of the app. False when the server has never had the task. */
  async finish(form: TaskForm, signal: AbortSignal): Promise<boolean> {
    await this.keep(form);
    const isKnown = !!this.taskId;
    const made = await this.findSent(form, signal);
    // when somebody has deleted it since, there is nothing left to do
    if (!made) return isKnown;
    const isAsSent = !isKnown && made.message === form.controls.taskDetails.controls.message.value.trim();
    if (isAsSent) this.takeSaved(made, form);
    else if (hasChanged(form)) await this.saveTask(form, signal);
    await this.keep(form);
    await this.taskFiles.finish(form.controls.supportingFiles, this.taskId!, signal, () => this.keep(form));
    if (!(await this.splitTrainingTask())) throw new Error(NOT_SPLIT);
    this.tasksActions.loadTasks();
    return true;
  }

  /** When the editor closes. Whatever else the server lacks by then, the user has given up. */
  end(form: TaskForm): Promise<void> {
    return workWhileSignedIn(this.store, async signal => {
      if (await this.splitTrainingTask()) {
        if (this.isNew) await this.outbox.remove(this.parcelId);
        return;
      }
      if (signal.aborted) return;
      this.attachmentUtil.showErrorPopup(NOT_SPLIT);
      form.controls.supportingFiles.reset();
      markAsSaved(form);
      await this.keep(form);
    });
  }

  private async saveAll(form: TaskForm, signal: AbortSignal): Promise<boolean> {
    try {
      await this.keep(form);
      if (this.isNew) await this.outbox.keepPictures(form.controls.supportingFiles.controls.uploads.value);
      if (!this.hasSavedChanges || hasChanged(form)) {
        await this.saveTask(form, signal);
        await this.keep(form);
      }
    } catch (error) {
      if (signal.aborted) return false;
      Logger.log(LogLevel.ERROR, 'task-saving', 'saveAll', error);
      this.attachmentUtil.showErrorPopup(explainFailure(error, 'Failed to save task.'));
      // when only the reply was lost, the task is there
      this.tasksActions.loadTasks();
      return false;
    }
    const { supportingFiles } = form.controls;
    if (!(await this.taskFiles.save(supportingFiles, this.taskId!, () => this.keep(form)))) return false;
    if (!(await this.splitTrainingTask())) {
      if (signal.aborted) return false;
      this.attachmentUtil.showErrorPopup(`${NOT_SPLIT} Please try again.`);
      await this.keep(form);
      return false;
    }
    await this.end(form);
    return true;
  }

  private async saveTask(form: TaskForm, signal: AbortSignal): Promise<void> {
    const { message, tags } = form.controls.taskDetails.controls;
    const { dueDate, dueTime } = form.controls.whenWho.controls;
    if (!this.taskId) await this.findSent(form, signal);
    const current = await this.findCurrent(signal);
    const task: Task = {
      ...(this.taskId && { bulletinId: this.taskId }),
      type: 'ManualMobile',
      ...(!this.isNew && {
        lastModifiedByUserId: this.userId ?? null,
        lastModifiedByStaffId: this.openedAsStaffId ?? this.user?.staffId ?? null,
      }),
      ...readTaskForm(form, this.assignments, this.userId),
      ...(current && !dueDate.dirty && !dueTime.dirty && { whenDue: current.whenDue ?? null }),
    };
    if (tags.dirty) {
      // kept, so that another try does not create them again
      tags.setValue(await this.tagService.createNewOnes(tags.value));
      const [opened, edited, held] = [this.tags, tags.value, current?.tagItems ?? this.tags].map(tagIdsOf);
      task.tags = rebaseList({ opened, edited, current: held }).join('|');
    }
    // a late reply counts, too, also when the user has given up and closed the editor
    const request$ = defer(() => this.keep(form)).pipe(
      switchMap(() => this.tasksService.saveTask(task)),
      whileSignedIn(this.store),
      tap(reply => reply?.bulletinId && this.tasksActions.taskSavedOrLoadedDispatch(reply)),
    );
    const saved$ = this.taskId ? request$ : this.newTask.send(message.value, request$);
    const saved = await replyUnless(signal, saved$.pipe(inTime()));
    if (!saved?.bulletinId) throw new Error('Task could not be saved');
    this.takeSaved(saved, form);
  }

  /** A save always says when the task is due, and names all its tags: others may have changed them meanwhile. */
  private async findCurrent(signal: AbortSignal): Promise<Task | undefined> {
    // without a network, the save itself says so
    if (!this.taskId || !this.store.getState().networkStatus) return undefined;
    return (await replyUnless(signal, this.tasksService.askForTasks(this.taskId)))[0];
  }

  private takeSaved(saved: Task, form: TaskForm): void {
    const { taskDetails, whenWho } = form.controls;
    if (!this.hasSavedChanges) {
      this.isToBeSplit = this.isNew && taskDetails.controls.taskType.value === TaskTypeEnum.TRAINING;
    }
    this.hasSavedChanges = true;
    this.follow(saved, this.displayAssignments(saved));
    whenWho.controls.assignments.setValue(this.assignments);
    taskDetails.controls.tags.setValue(this.tags);
    markAsSaved(form);
  }

  private follow({ bulletinId, tagItems }: Task, assignments: AssignmentDisplayItem[]): void {
    this.taskId = bulletinId;
    this.tags = tagItems ?? [];
    this.assignments = assignments;
  }

  private displayAssignments({ assignments }: Task): AssignmentDisplayItem[] {
    return displayEverybody(assignments, this.store.getState().staffState.staffList);
  }

  /** An earlier try may have made the task without the app hearing of it. */
  private async findSent(form: TaskForm, signal: AbortSignal): Promise<Task | undefined> {
    const made = this.taskId
      ? (await replyUnless(signal, this.tasksService.askForTasks(this.taskId)))[0]
      : await replyUnless(signal, this.newTask.find());
    if (made) {
      this.follow(made, this.displayAssignments(made));
      // whom the task has already is not added again
      const people = form.controls.whenWho.controls.assignments;
      people.setValue(people.value.map(person => this.assignments.find(({ id }) => id === person.id) ?? person));
    }
    return made;
  }

  /** A new training task becomes one for each assignee; its files go with it, so that comes last. False until it has. */
  private async splitTrainingTask(): Promise<boolean> {
    if (!this.isToBeSplit) return true;
    // the editor may close meanwhile, which would begin it once more
    this.isToBeSplit = false;
    const isRepeated = this.hasTriedToSplit;
    this.hasTriedToSplit = true;
    try {
      await firstValueFrom(this.tasksService.splitTrainingTask(this.taskId!, isRepeated));
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'task-saving', 'splitTrainingTask', 'The training task was not split', error);
      this.isToBeSplit = true;
    }
    return !this.isToBeSplit;
  }

  /** For a later run of the app, should this one be closed before the server has a new task with all of its files. */
  private async keep(form: TaskForm): Promise<void> {
    if (!this.isNew) return;
    const { hasSavedChanges, isToBeSplit, taskId, assignments } = this;
    await this.outbox.keep('task', this.parcelId, {
      ...{ hasSavedChanges, isToBeSplit, taskId, assignments },
      form: form.getRawValue(),
      hasChanged: hasChanged(form),
      tries: this.newTask.tries,
    });
  }
}

/** Everything but its files, which are saved after it. */
const ownGroups = ({ controls: { taskDetails, whenWho, formsAndResources } }: TaskForm) => [
  taskDetails,
  whenWho,
  formsAndResources,
];

const hasChanged = (form: TaskForm) => ownGroups(form).some(({ dirty }) => dirty);
const markAsSaved = (form: TaskForm) => ownGroups(form).forEach(group => group.markAsPristine());
