import { inject, Injectable } from '@angular/core';
import { ConnectionCheck } from '../services/connection-check';
import { Modals } from '../services/modals';
import { AppStore } from '../store/app-store';
import { findByStaffId } from '../tasks/assignees';
import type { NewMessage } from './add-message-popup.component';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { BulletinService } from './bulletin-service';

/** Lets the user write a message, or send again what could not be sent. */
@Injectable({ providedIn: 'root' })
export class MessageEditor {
  private readonly bulletinActions = inject(BulletinActions);
  private readonly bulletinService = inject(BulletinService);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);

  async open(): Promise<void> {
    if (!this.connectionCheck.isOnline('send a message')) return;
    const load = async () => (await import('./add-message-popup.component')).AddMessagePopupComponent;
    const { unsentMessages } = this.store.getState().bulletinState;
    const unsent = unsentMessages.filter(({ publishTime }) => publishTime === unsentMessages[0].publishTime);
    const { data } = await this.modals.open<NewMessage>('Add Message', load, { unsent });
    const messages = data ? this.createMessages(data) : [];
    if (messages.length) this.bulletinActions.saveBulletins(messages, unsent);
  }

  /** One for everybody, or one for each person. */
  private createMessages({ message, recipients }: NewMessage): Bulletin[] {
    const now = Date.now();
    if (!recipients?.length) return [this.bulletinService.createBulletin(null, message, now)];
    const { staffList } = this.store.getState().staffState;
    return [...new Set(recipients.map(({ parentId }) => findByStaffId(staffList, parentId ?? 0)))]
      .filter(staff => !!staff && staff.staffId > 0)
      .map(staff => this.bulletinService.createBulletin(staff!, message, now));
  }
}
