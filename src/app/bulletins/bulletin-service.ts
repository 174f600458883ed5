import { inject, Injectable } from '@angular/core';
import { type Observable, timeout } from 'rxjs';
import type { Staff } from '../people/staff';
import { StaffModel } from '../people/staff-model';
import { NetworkService } from '../services/network-service';
import { ServerOrDevice } from '../services/server-or-device';
import { AppStore } from '../store/app-store';
import type { Bulletin } from './bulletin';

const SAVE_LIMIT_MSECS = 30_000;

@Injectable({ providedIn: 'root' })
export class BulletinService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** The organisation's records, or those of one supplier. */
  getBulletins(organisationId: number, supplierId?: number | null): Observable<Bulletin[] | null> {
    const query = [
      ...(organisationId ? [`organisationId=${organisationId}`] : []),
      ...(supplierId ? [`supplierId=${supplierId}`] : []),
    ];
    return this.serverOrDevice.load('bulletins', `/api/bulletins?${query.join('&')}`, { copyAfter: 'none' });
  }

  /** Answers them in their order; null, as always, means that nothing was saved. */
  saveBulletins(bulletins: Bulletin[]): Observable<Bulletin[] | null> {
    return this.post('/api/bulletins/saveAll', bulletins);
  }

  changeBulletinStatus(
    id: number,
    status: Bulletin['status'],
    lastModifiedByUserId?: number,
  ): Observable<Bulletin | null> {
    return this.post('/api/bulletins/updateStatus', { id, status, lastModifiedByUserId });
  }

  updateBulletin(bulletin: Bulletin): Observable<Bulletin | null> {
    return this.post('/api/bulletins/update', bulletin);
  }

  /** A message from the user, to one person or, without one, to everybody. */
  createBulletin(staff: Staff | null, message: string, time = Date.now()): Bulletin {
    const { organisationState, userState } = this.store.getState();
    const { user } = userState;
    return {
      bulletinId: 0,
      message,
      type: 'ManualMobile',
      status: '',
      isAction: false,
      organisationId: organisationState?.organisationId ?? null,
      targetUserId: (staff?.userId ?? 0) > 0 ? staff!.userId : null,
      staffId: staff?.staffId ?? null,
      staffName: staff && StaffModel.displayName(staff),
      publishTime: time,
      publishUntil: time,
      whenCreated: time,
      whenLastModified: time,
      firstName: user?.firstName,
      lastName: user?.lastName,
      createdByUserId: user?.userId,
      modifiedByUserId: user?.userId,
      sentByLoggedInUser: true,
      canDelete: true,
    };
  }

  private post<Reply>(path: string, body: unknown): Observable<Reply | null> {
    return this.networkService.post<Reply>(this.networkService.serverUrl + path, body).pipe(timeout(SAVE_LIMIT_MSECS));
  }
}
