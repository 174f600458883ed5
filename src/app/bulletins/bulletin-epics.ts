import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import type { Staff } from '../people/staff';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { BulletinService } from './bulletin-service';

@Injectable({ providedIn: 'root' })
export class BulletinEpics {
  private readonly bulletinActions = inject(BulletinActions);
  private readonly bulletinService = inject(BulletinService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly loadBulletins: Epic = action$ =>
    action$.pipe(
      actionsOfType('BULLETIN_BULLETINS_LOAD'),
      mergeMap(({ organisationId }) =>
        this.bulletinService.getBulletins(organisationId, this.store.getState().userState.user?.supplierId).pipe(
          map(bulletins => {
            const described = bulletins && this.describePeople(bulletins);
            if (described) void this.offlineService.saveBulletins(described);
            return this.bulletinActions.bulletinsLoaded(described);
          }),
          catchError((error: Error) =>
            of(this.bulletinActions.bulletinsError(error.message || 'There was an error loading Messages')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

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
