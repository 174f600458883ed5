import { inject, Injectable, Injector } from '@angular/core';
import { Outbox, type Parcel } from '../services/outbox';
import type { Delivery } from '../shell/deliveries';
import { TaskEditors } from './task-editors';
import { createTaskForm } from './task-form';
import { TaskSaving, type UnsentTask } from './task-saving';

/** Sees to a new task that was on its way when the app was closed. */
@Injectable({ providedIn: 'root' })
export class TaskDelivery implements Delivery<'task'> {
  private readonly injector = inject(Injector);
  private readonly outbox = inject(Outbox);
  private readonly taskEditors = inject(TaskEditors);

  async finish(parcel: Parcel<'task'>, signal: AbortSignal): Promise<boolean> {
    const saving = Injector.create({ providers: [TaskSaving], parent: this.injector }).get(TaskSaving);
    const form = createTaskForm({}, [], false);
    saving.resume(parcel, form);
    const { uploads } = form.controls.supportingFiles.controls;
    uploads.setValue(await this.outbox.findPictures(uploads.value));
    return saving.finish(form, signal);
  }

  nameOf({ form, hasSavedChanges }: UnsentTask): string {
    return `${hasSavedChanges ? 'all of ' : ''}your task "${form.taskDetails.message}"`;
  }

  async offer(parcel: Parcel<'task'>, isWanted: boolean): Promise<void> {
    this.taskEditors.unsent.push(parcel);
    if (isWanted) await this.taskEditors.openAddEditTaskPage();
  }
}
