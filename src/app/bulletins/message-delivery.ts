import { inject, Injectable } from '@angular/core';
import { Outbox, type Parcel } from '../services/outbox';
import { AppStore } from '../store/app-store';
import type { Delivery } from '../shell/deliveries';
import { replyUnless } from '../store/while-signed-in';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { BulletinService } from './bulletin-service';
import { MessageEditor } from './message-editor';
import { hasArrived } from './messages';

/** Sees to messages that were on their way when the app was closed. */
@Injectable({ providedIn: 'root' })
export class MessageDelivery implements Delivery<'messages'> {
  private readonly bulletinActions = inject(BulletinActions);
  private readonly bulletinService = inject(BulletinService);
  private readonly messageEditor = inject(MessageEditor);
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);

  async finish({ id, record }: Parcel<'messages'>, signal: AbortSignal): Promise<boolean> {
    const list = await replyUnless(signal, this.bulletinService.askForBulletins());
    if (!list) throw new Error('The server does not say what has arrived');
    const unsent = record.filter(letter => !hasArrived(letter, list));
    await this.outbox.keep('messages', id, unsent);
    return !unsent.length;
  }

  nameOf([{ message }]: Bulletin[]): string {
    return `your message "${message}"`;
  }

  /** From now on they are like those that could not be sent in this run. */
  async offer({ id, record }: Parcel<'messages'>, isWanted: boolean): Promise<void> {
    this.store.dispatch(this.bulletinActions.bulletinsError('The app was closed', record));
    await this.outbox.remove(id);
    if (isWanted) await this.messageEditor.open();
  }
}
