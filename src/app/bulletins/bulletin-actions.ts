import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { ActionEdit, Bulletin } from './bulletin';
import type { BulletinState } from './bulletin-reducer';

@Injectable({ providedIn: 'root' })
export class BulletinActions {
  private readonly store = inject(AppStore);

  /** `keepsMark` of new messages for pages that show none: the user has not seen them yet. */
  loadBulletins(organisationId: number, periodStart: number, keepsMark = false) {
    return this.store.dispatch({ type: 'BULLETIN_BULLETINS_LOAD', organisationId, periodStart, keepsMark } as const);
  }

  /** `asked` is what the app had when it asked for the list, which does not know what has come or changed since. */
  bulletinsLoaded(bulletins: Bulletin[] | null, asked: BulletinState, keepsMark = false) {
    return { type: 'BULLETIN_BULLETINS_LOADED', bulletins, asked, keepsMark } as const;
  }

  bulletinsError(message: string, unsent?: Bulletin[]) {
    return { type: 'BULLETIN_BULLETINS_LOAD_ERROR', message, unsent } as const;
  }

  selectBulletin(bulletin: Bulletin | null) {
    return this.store.dispatch({ type: 'BULLETIN_SELECT_BULLETIN', bulletin } as const);
  }

  /** Announces a message that arrived by push. */
  setLatestMsg(bulletin: Bulletin) {
    return this.store.dispatch({ type: 'BULLETIN_SET_LATEST_MSG', bulletin } as const);
  }

  bulletinLoadedFromPushNotification(bulletin: Bulletin) {
    return this.store.dispatch({ type: 'BULLETIN_LOADED_FROM_PUSH_NOTIFICATION', bulletin } as const);
  }

  bulletinLoaded(bulletin: Bulletin) {
    return this.store.dispatch({ type: 'BULLETIN_BULLETIN_LOADED', bulletin } as const);
  }

  saveBulletin(bulletin: Bulletin) {
    return this.store.dispatch({ type: 'BULLETIN_SAVE_BULLETIN', bulletin } as const);
  }

  /** `former` are those of an earlier try, in whose place they go out. */
  saveBulletins(bulletins: Bulletin[], former: Bulletin[] = []) {
    return this.store.dispatch({ type: 'BULLETIN_SAVE_BULLETINS', bulletins, former } as const);
  }

  /** Those that could not be sent. */
  giveUpBulletins(bulletins: Bulletin[]) {
    return this.store.dispatch({ type: 'BULLETIN_GIVE_UP_BULLETINS', bulletins } as const);
  }

  bulletinsSaved(bulletins: Bulletin[]) {
    return { type: 'BULLETIN_BULLETINS_SAVED', bulletins } as const;
  }

  bulletinSaved(bulletin: Bulletin) {
    return { type: 'BULLETIN_BULLETIN_SAVED', bulletin } as const;
  }

  /** Gives every record of the answer's form instance. */
  bulletinLoadedForAnAnswer(bulletins: Bulletin[] | null, formInstanceId: number | null, answerId: number | null) {
    return this.store.dispatch({
      type: 'BULLETIN_BULLETIN_LOADED_FOR_AN_ANSWER',
      bulletins,
      formInstanceId,
      answerId,
    } as const);
  }

  updateBulletin(edit: ActionEdit) {
    return this.store.dispatch({ type: 'BULLETIN_UPDATE', edit } as const);
  }

  bulletinUpdated(bulletin: Bulletin, edit: ActionEdit) {
    return { type: 'BULLETIN_UPDATED', bulletin, edit } as const;
  }

  /** Unless it was refused, the server may take the change later. */
  bulletinUpdateError(message: string, edit: ActionEdit, isRefused = false) {
    return { type: 'BULLETIN_UPDATE_ERROR', message, edit, isRefused } as const;
  }

  updateBulletinStatus(bulletin: Bulletin, newStatus: NonNullable<Bulletin['status']>) {
    return this.store.dispatch({ type: 'BULLETIN_UPDATE_STATUS', bulletin, newStatus } as const);
  }

  bulletinStatusUpdated(bulletin: Bulletin) {
    return { type: 'BULLETIN_STATUS_UPDATED', bulletin } as const;
  }
}
