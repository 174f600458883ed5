import { inject, Injectable, signal } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { firstValueFrom, tap, timeout } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { explainFailure, LONGEST_SAVE_MS, OneNewRecord, PATIENCE_MS } from '../services/saving';
import { AppStore } from '../store/app-store';
import { replyUnless, whileSignedIn, workWhileSignedIn } from '../store/while-signed-in';
import { AttachmentUtil } from '../ui/attachment-util';
import { type AssignmentDisplayItem, transformAssignmentsToDisplay } from './assignees';
import { TagService } from './tag-service';
import { type Task, TaskTypeEnum } from './task';
import { TaskFiles } from './task-files';
import { readTaskForm, type TaskForm } from './task-form';
import { TasksActions } from './tasks-actions';
import { TasksService } from './tasks-service';

/**
 * Saves what one editor holds: the task, then its files. After a failure, trying again goes on from there, also when
 * the server had made the task and only its reply was lost: whatever happens, there is one task with its files once.
 */
@Injectable()
export class TaskSaving {
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly tagService = inject(TagService);
  private readonly taskFiles = inject(TaskFiles);
  private readonly tasksActions = inject(TasksActions);
  private readonly tasksService = inject(TasksService);

  readonly isSaving = signal(false);
  /** Whether the server has the task, perhaps without all of its files. */
  hasSavedChanges = false;
  private isNew = true;
  private taskId?: number;
  /** As the server has them. */
  private assignments: AssignmentDisplayItem[] = [];
  private readonly newTask = new OneNewRecord<Task>(this.store, {
    idOf: ({ bulletinId }) => bulletinId,
    nameOf: ({ message }) => message,
    listKnown: state => state.tasksState.tasksList,
    askForAll: () => this.tasksService.askForTasks(),
  });
  private isToBeSplit = false;

  /** With the task that the editor opens on. */
  start(task: Task, assignments: AssignmentDisplayItem[]): void {
    this.isNew = !task.bulletinId;
    this.follow(task, assignments);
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

  /** A new training task becomes one for each assignee; its files go with it, so that comes last. */
  async splitTrainingTask(): Promise<void> {
    if (!this.isToBeSplit) return;
    this.isToBeSplit = false;
    try {
      await firstValueFrom(this.tasksService.splitTrainingTask(this.taskId!));
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'task-saving', 'splitTrainingTask', 'The training task was not split', error);
    }
  }

  private async saveAll(form: TaskForm, signal: AbortSignal): Promise<boolean> {
    const { taskDetails, whenWho, formsAndResources, supportingFiles } = form.controls;
    const groups = [taskDetails, whenWho, formsAndResources];
    try {
      if (!this.hasSavedChanges || groups.some(({ dirty }) => dirty)) {
        await this.saveTask(form, signal);
        groups.forEach(group => group.markAsPristine());
      }
    } catch (error) {
      if (signal.aborted) return false;
      Logger.log(LogLevel.ERROR, 'task-saving', 'saveAll', error);
      this.attachmentUtil.showErrorPopup(explainFailure(error, 'Failed to save task.'));
      // when only the reply was lost, the task is there
      this.tasksActions.loadTasks();
      return false;
    }
    const isComplete = await this.taskFiles.save(supportingFiles, this.taskId!);
    if (isComplete) await this.splitTrainingTask();
    return isComplete;
  }

  private async saveTask(form: TaskForm, signal: AbortSignal): Promise<void> {
    const { message, tags, taskType } = form.controls.taskDetails.controls;
    const people = form.controls.whenWho.controls.assignments;
    if (!this.taskId) await this.findSent(people, signal);
    const { userState, staffState } = this.store.getState();
    const task: Task = {
      ...(this.taskId && { bulletinId: this.taskId }),
      type: 'ManualMobile',
      ...readTaskForm(form, this.assignments, userState.user?.userId),
    };
    if (tags.dirty) {
      // kept, so that another try does not create them again
      tags.setValue(await this.tagService.createNewOnes(tags.value));
      task.tags = tags.value.map(({ tagId }) => tagId).join('|');
    }
    // a late reply counts, too, also when the user has given up and closed the editor
    const request$ = this.tasksService.saveTask(task).pipe(
      whileSignedIn(this.store),
      tap(reply => reply?.bulletinId && this.tasksActions.taskSavedOrLoadedDispatch(reply)),
    );
    const saved = this.taskId
      ? await replyUnless(signal, request$.pipe(timeout(PATIENCE_MS)))
      : await this.newTask.send(message.value, request$, signal);
    if (!saved?.bulletinId) throw new Error('Task could not be saved');
    if (!this.hasSavedChanges) this.isToBeSplit = this.isNew && taskType.value === TaskTypeEnum.TRAINING;
    this.hasSavedChanges = true;
    this.follow(saved, transformAssignmentsToDisplay(saved.assignments, staffState.staffList));
    people.setValue(this.assignments);
  }

  private follow({ bulletinId }: Task, assignments: AssignmentDisplayItem[]): void {
    this.taskId = bulletinId;
    this.assignments = assignments;
  }

  /** An earlier try may have made the task without the app hearing of it. */
  private async findSent(people: FormControl<AssignmentDisplayItem[]>, signal: AbortSignal): Promise<void> {
    const made = await this.newTask.find(signal);
    if (!made) return;
    this.follow(made, transformAssignmentsToDisplay(made.assignments, this.store.getState().staffState.staffList));
    // whom the task has already is not added again
    people.setValue(people.value.map(person => this.assignments.find(({ id }) => id === person.id) ?? person));
  }
}
