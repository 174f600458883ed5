import { inject, Injectable } from '@angular/core';
import type { Parcel } from '../services/outbox';
import type { Delivery } from '../shell/deliveries';
import { AppStore } from '../store/app-store';
import { replyUnless } from '../store/while-signed-in';
import { ActionChanges } from './action-changes';
import type { ActionEdit } from './bulletin';
import { BulletinActions } from './bulletin-actions';

/** Sees to the change of an action that was on its way when the app was closed. */
@Injectable({ providedIn: 'root' })
export class ActionDelivery implements Delivery<'action'> {
  private readonly actionChanges = inject(ActionChanges);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly store = inject(AppStore);

  /** From now on it is like one that could not be saved in this run. */
  show(edit: ActionEdit): void {
    this.store.dispatch(this.bulletinActions.bulletinUpdateError('The app was closed', edit));
  }

  async finish({ record: edit }: Parcel<'action'>, signal: AbortSignal): Promise<boolean> {
    const missing = await this.actionChanges.findMissingWork(edit);
    signal.throwIfAborted();
    this.store.dispatch(
      missing
        ? this.actionChanges.fail(edit, new Error(missing), true)
        : await replyUnless(signal, this.actionChanges.save(edit)),
    );
    return true;
  }
}
