import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, map, mergeMap, of } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { isSameList } from '../services/same-list';
import { explainFailure } from '../services/saving';
import type { Staff } from '../people/staff';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { localIdOf } from './bulletin-list';
import { BulletinService } from './bulletin-service';

@Injectable({ providedIn: 'root' })
export class BulletinEpics {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly bulletinService = inject(BulletinService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The list as the device keeps it. */
  private lastLoaded: Bulletin[] | null = null;

  readonly loadBulletins: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_BULLETINS_LOAD'),
      mergeMap(({ organisationId }) =>
        this.bulletinService.getBulletins(organisationId, this.store.getState().userState.user?.supplierId).pipe(
          concatMap(async bulletins => {
            const described = bulletins && this.describePeople(bulletins);
            const held = () => this.store.getState().bulletinState.bulletins;
            const isKnown = !!described && held() === this.lastLoaded && (await isSameList(described, held()));
            if (isKnown) return this.bulletinActions.bulletinsLoaded(held());
            if (described) void this.offlineService.saveBulletins(described);
            this.lastLoaded = described;
            return this.bulletinActions.bulletinsLoaded(described);
          }),
          catchError((error: Error) =>
            of(this.bulletinActions.bulletinsError(error.message || 'There was an error loading Messages')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly saveBulletins: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_SAVE_BULLETINS'),
      mergeMap(({ bulletins }) => {
        const sent = this.withLocalIds(bulletins);
        return this.bulletinService.saveBulletins(sent).pipe(
          map(saved => {
            if (!Array.isArray(saved)) throw new Error('the server has not taken them');
            return this.bulletinActions.bulletinsSaved(this.asSent(saved, sent));
          }),
          catchError((error: Error) => {
            const message = withReason('There was an error saving Messages', error);
            this.appActions.showAlertMessage(message);
            // when only the reply was lost, they are there and must not go out again
            this.loadAnew();
            return of(this.bulletinActions.bulletinsError(message, sent));
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly updateBulletin: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_UPDATE'),
      mergeMap(({ bulletin }) => {
        const { user } = this.store.getState().userState;
        const changed = { ...bulletin, lastModifiedByUserId: user?.userId, lastModifiedByStaffId: user?.staffId };
        return this.bulletinService.updateBulletin(changed).pipe(
          map(saved => {
            if (!saved) throw new Error('the server has not taken it');
            return this.bulletinActions.bulletinUpdated({ ...saved, bulletinLocalId: bulletin.bulletinLocalId });
          }),
          catchError((error: Error) => {
            const message = withReason('There was an error updating the bulletin', error);
            this.appActions.showAlertMessage(message);
            this.loadAnew();
            return of(this.bulletinActions.bulletinUpdateError(message, bulletin));
          }),
          whileSignedIn(this.store),
        );
      }),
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

  private loadAnew(): void {
    this.bulletinActions.loadBulletins(this.store.getState().organisationState?.organisationId ?? 0, 0);
  }

  private withLocalIds(bulletins: Bulletin[]): Bulletin[] {
    const { bulletinState, userState } = this.store.getState();
    const taken = new Set(bulletinState.bulletins?.map(({ bulletinLocalId }) => bulletinLocalId));
    return bulletins.map(bulletin => {
      const bulletinLocalId = localIdOf(bulletin, localId => taken.has(localId));
      taken.add(bulletinLocalId);
      return { ...bulletin, bulletinLocalId, createdByStaffId: userState.user?.staffId };
    });
  }

  /** Each record is known by the local id of the one that was sent to the same person. */
  private asSent(saved: Bulletin[], sent: Bulletin[]): Bulletin[] {
    const { user } = this.store.getState().userState;
    const left = [...sent];
    return saved.filter(Boolean).map(bulletin => {
      const place = left.findIndex(({ targetUserId }) => (targetUserId || null) === (bulletin.targetUserId || null));
      const [own] = place < 0 ? [] : left.splice(place, 1);
      return {
        ...bulletin,
        bulletinLocalId: own?.bulletinLocalId ?? bulletin.bulletinLocalId ?? bulletin.bulletinId,
        sentByLoggedInUser: bulletin.createdByUserId === user?.userId,
        sentByUserAvatarPath: user?.avatarPath,
        targetUserName: bulletin.staffName,
        canDelete: true,
      };
    });
  }

  /** Says of each record who sent it and whom it is for. */
  private describePeople(bulletins: Bulletin[]): Bulletin[] {
    const { staffState, userState } = this.store.getState();
    const staffByUserId = new Map<number, Staff>();
    for (const staff of staffState.staffList ?? []) {
      if (!staffByUserId.has(staff.userId)) staffByUserId.set(staff.userId, staff);
    }
    return bulletins.map(bulletin => {
      const { createdByUserId, targetUserId } = bulletin;
      const target = targetUserId ? staffByUserId.get(targetUserId) : undefined;
      return {
        ...bulletin,
        bulletinLocalId: bulletin.bulletinLocalId || bulletin.bulletinId,
        sentByLoggedInUser: createdByUserId === userState.user?.userId,
        sentByUserAvatarPath: createdByUserId ? staffByUserId.get(createdByUserId)?.avatarPath : undefined,
        targetUserName: bulletin.staffName || (target && `${target.firstName} ${target.lastName}`),
      };
    });
  }
}

function withReason(message: string, error: Error): string {
  const reason = explainFailure(error, '');
  return reason ? `${message}: ${reason}` : message;
}
