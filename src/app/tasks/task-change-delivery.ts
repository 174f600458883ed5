import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import type { Parcel } from '../services/outbox';
import { isRefusal, tellUnsaved } from '../services/saving';
import type { Delivery } from '../shell/deliveries';
import { AppActions } from '../store/app-actions';
import { replyUnless } from '../store/while-signed-in';
import { type TaskChange, TaskChanges } from './task-changes';

/** Sees to the change of a task that was on its way when the app was closed. */
@Injectable({ providedIn: 'root' })
export class TaskChangeDelivery implements Delivery<'taskChange'> {
  private readonly appActions = inject(AppActions);
  private readonly taskChanges = inject(TaskChanges);

  show(change: TaskChange): void {
    this.taskChanges.show(change);
  }

  async finish({ record: change }: Parcel<'taskChange'>, signal: AbortSignal): Promise<boolean> {
    try {
      const saved = await replyUnless(signal, this.taskChanges.save(change));
      if (!saved) throw new Error('The server has not taken it');
      if (saved.status !== (change.fields.status ?? saved.status)) this.tell(change, 'somebody else has closed it');
    } catch (error) {
      if (!(error instanceof HttpErrorResponse && isRefusal(error))) throw error;
      this.taskChanges.end(change);
      this.tell(change, tellUnsaved(error, 'it was not accepted'));
    }
    return true;
  }

  private tell({ name }: TaskChange, reason: string): void {
    this.appActions.showAlertMessage(`We could not save your change to "${name}": ${reason}.`, 'Not saved');
  }
}
