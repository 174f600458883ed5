import { Directive, inject, Injector, input, type OnDestroy, type OnInit, type Signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { isSame } from '../services/same-list';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { followForm } from '../ui/follow-form';
import { UnsavedChanges } from '../ui/unsaved-changes';
import { type AssignmentDisplayItem, displayEverybody } from './assignees';
import type { Task } from './task';
import { createTaskForm, startTask, type TaskForm } from './task-form';
import { TaskSaving } from './task-saving';

/** What both editors of a task have in common. Their modal closes with whether a task was saved. */
@Directive()
export abstract class TaskEditorCommon implements OnInit, OnDestroy {
  private readonly injector = inject(Injector);
  protected readonly ownModal = inject(IonModalToken);
  protected readonly saving = inject(TaskSaving);
  protected readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  /** What a new task is about. */
  readonly selectedEquipmentId = input<number | null>();
  /** A new task that was not sent before the app was closed. */
  readonly unsent = input<Parameters<TaskSaving['resume']>[0]>();

  protected form!: TaskForm;
  protected name!: Signal<string>;
  protected readonly isSaving = this.saving.isSaving;

  ngOnInit(): void {
    const task = this.findTask();
    const assignments = this.findAssignees(task);
    this.saving.start(task, assignments);
    const needsAssignee = editionOf(this.store.getState()) === 'kelvo' && !task.bulletinId;
    this.form = createTaskForm(task, assignments, needsAssignee);
    // what a new task begins with is to be sent, but nothing that the user has changed
    const opened = this.form.getRawValue();
    const hasChanged = () => this.form.dirty && !isSame(this.form.getRawValue(), opened);
    this.name = followForm(this.form, () => this.form.value.taskDetails?.message?.trim() ?? '', this.injector);
    const unsent = this.unsent();
    if (unsent) this.saving.resume(unsent, this.form);
    // whichever way the user leaves
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || !hasChanged() || this.unsaved.mayBeLost(...CLOSE_QUESTION);
  }

  ngOnDestroy(): void {
    void this.saving.end(this.form);
  }

  protected findTask(): Task {
    return startTask(this.selectedEquipmentId());
  }

  protected findAssignees({ assignments, assignees }: Task): AssignmentDisplayItem[] {
    return displayEverybody(assignments ?? assignees, this.store.getState().staffState.staffList);
  }

  protected close(): void {
    void this.ownModal.dismiss(this.saving.hasSavedChanges, 'cancel');
  }

  /** The editor stays until the server has everything, so that nothing is lost when it refuses. */
  protected async saveTask(): Promise<void> {
    if (!this.form.dirty && !this.saving.isToBeSplit) return this.close();
    if (this.form.invalid) return this.form.markAllAsTouched();
    if (await this.saving.save(this.form)) await this.ownModal.dismiss(true, 'confirm');
  }
}

export const CLOSE_QUESTION = [
  'You have unsaved changes. Are you sure you want to close?',
  ['Cancel', 'Close'],
] satisfies Parameters<UnsavedChanges['mayBeLost']>;
