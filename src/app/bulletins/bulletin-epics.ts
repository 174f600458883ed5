/*
 * Turns bulletin actions from the store into calls on the services, and their outcomes into
 * further actions for the reducer. Loading, sending and changing a status may overlap freely,
 * whereas changes of one action are saved strictly in turn. Failures are caught within the stream
 * of a single request where they are handled, so that the epic goes on listening afterwards. One
 * epic gives out no actions: it writes the known list to the device whenever that changes.
 */
import { inject, Injectable } from '@angular/core';
import {
  catchError,
  concatMap,
  distinctUntilChanged,
  from,
  groupBy,
  ignoreElements,
  map,
  mergeMap,
  of,
  switchMap,
  tap,
} from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { ActionChanges } from './action-changes';
import type { ActionEdit, Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { localIdOf } from './bulletin-list';
import { BulletinService } from './bulletin-service';
import { MessageSending } from './message-sending';

@Injectable({ providedIn: 'root' })
export class BulletinEpics {
  private readonly actionChanges = inject(ActionChanges);
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly bulletinService = inject(BulletinService);
  private readonly messageSending = inject(MessageSending);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly loadBulletins: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_BULLETINS_LOAD'),
      mergeMap(({ organisationId, keepsMark }) => {
        const { bulletinState, userState } = this.store.getState();
        // The state at the time of asking, since the store may move on before the reply arrives.
        let asked = bulletinState;
        return this.bulletinService.getBulletins(organisationId, userState.user?.supplierId).pipe(
          map(bulletins => {
            // Built before `asked` is replaced, so each list travels with what was held before it,
            // the second one with the first.
            const loaded = this.bulletinActions.bulletinsLoaded(bulletins, asked, keepsMark);
            // after the device's copy comes the server's list
            asked = { ...asked, bulletins };
            return loaded;
          }),
          catchError((error: Error) =>
            of(this.bulletinActions.bulletinsError(error.message || 'There was an error loading Messages')),
          ),
          whileSignedIn(this.store),
        );
      }),
    );

  /** Without a network, or after a restart, the app goes on with the list as it was. */
  readonly storeBulletins: Epic = (_, state$) =>
    state$.pipe(
      map(({ bulletinState }) => (bulletinState.listStatus === 'known' ? bulletinState.bulletins : null)),
      distinctUntilChanged(),
      tap(bulletins => bulletins && void this.offlineService.saveBulletins(bulletins)),
      ignoreElements(),
    );

  /**
   * A single reply can hold successes and failures. With three messages of which two went out, the
   * user gets an alert, then the two are reported as saved, then an error carries the third.
   */
  readonly saveBulletins: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_SAVE_BULLETINS'),
      mergeMap(({ bulletins, former }) => {
        // The local ids are given before sending, because `asSent` later uses them to tie the
        // saved records to these messages.
        const messages = this.withLocalIds(bulletins);
        return this.messageSending.send(messages, former).pipe(
          mergeMap(({ sent, unsent, problem = '' }) => {
            if (unsent.length) this.appActions.showAlertMessage(problem);
            return [
              ...(sent.length ? [this.bulletinActions.bulletinsSaved(asSent(sent, messages))] : []),
              ...(unsent.length ? [this.bulletinActions.bulletinsError(problem, unsent)] : []),
            ];
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  /**
   * `keep` runs as soon as the action arrives, not when its turn comes, so a waiting change is
   * already in the outbox. For two edits of action 5 and one of action 8, the second edit of 5
   * waits for the first, while that of 8 starts at once.
   */
  readonly updateBulletin: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_UPDATE'),
      map(({ edit }) => ({ edit, kept: this.actionChanges.keep(edit) })),
      // each change of an action rests on what the one before has made of it
      groupBy(({ edit }) => edit.opened.bulletinId),
      mergeMap(changes => changes.pipe(concatMap(({ edit, kept }) => this.saveAction(edit, kept)))),
    );

  /** Fails in silence: nobody has asked for it. */
  readonly updateBulletinStatus: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_UPDATE_STATUS'),
      mergeMap(({ bulletin, newStatus }) =>
        this.bulletinService
          .changeBulletinStatus(bulletin.bulletinId!, newStatus, this.store.getState().userState.user?.userId)
          .pipe(
            map(saved =>
              saved
                ? this.bulletinActions.bulletinStatusUpdated({ ...saved, bulletinLocalId: bulletin.bulletinLocalId })
                : this.bulletinActions.bulletinsError('Unable to update Message status'),
            ),
            catchError((error: Error) =>
              of(
                this.bulletinActions.bulletinsError(`There was an error changing the Message status: ${error.message}`),
              ),
            ),
            whileSignedIn(this.store),
          ),
      ),
    );

  /**
   * Saves only once the outbox has the edit. Refusals are dealt with inside `save`; what arrives
   * in `catchError` is a failed `keep` or an unknown outcome, and `fail` then leaves the edit in
   * the outbox. Turning the error into an action lets the next edit in the queue go ahead.
   */
  private saveAction(edit: ActionEdit, kept: Promise<void>) {
    return from(kept).pipe(
      switchMap(() => this.actionChanges.save(edit)),
      catchError((error: unknown) => of(this.actionChanges.fail(edit, error))),
      whileSignedIn(this.store),
    );
  }

  private withLocalIds(bulletins: Bulletin[]): Bulletin[] {
    const { bulletinState, userState } = this.store.getState();
    const taken = new Set(bulletinState.bulletins?.map(({ bulletinLocalId }) => bulletinLocalId));
    return bulletins.map(bulletin => {
      const bulletinLocalId = localIdOf(bulletin, localId => taken.has(localId));
      // Added at once so that two new messages of the same batch cannot draw the same number. If 5
      // is taken and the draw falls on 5, `localIdOf` moves on to 6.
      taken.add(bulletinLocalId);
      return { ...bulletin, bulletinLocalId, createdByStaffId: userState.user?.staffId };
    });
  }
}

/** Each record is known by the local id of the one that was sent to the same person. */
function asSent(saved: Bulletin[], sent: Bulletin[]): Bulletin[] {
  // A copy, because matched messages are removed from it. With two messages to user 7, local ids
  // 21 and 22, the first saved record takes 21 and the second 22.
  const left = [...sent];
  return saved.filter(Boolean).map(bulletin => {
    // Null, undefined and 0 count as the same target, so a message without a target user finds its
    // record however the server writes that.
    const place = left.findIndex(({ targetUserId }) => (targetUserId || null) === (bulletin.targetUserId || null));
    const [own] = place < 0 ? [] : left.splice(place, 1);
    return {
      ...bulletin,
      bulletinLocalId: own?.bulletinLocalId ?? bulletin.bulletinLocalId ?? bulletin.bulletinId,
      canDelete: true,
    };
  });
}
