import { inject, Injectable } from '@angular/core';
import { map, type Observable, switchMap, timeout } from 'rxjs';
import { mergeAnswers } from '../forms/engine/answers';
import { findInstance } from '../forms/engine/instance-identity';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { oneOrNone } from '../services/shape';
import type { User } from '../signin/user';
import { AppStore } from '../store/app-store';
import type { Hazard, HazardBoard } from './hazard';

const LIMIT = 20_000;

@Injectable({ providedIn: 'root' })
export class HazardService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** Null for a site that has no board yet. */
  retrieveHazardBoard(siteId: number): Observable<HazardBoard | null> {
    return this.serverOrDevice
      .ask(`/api/formInstances/loadHazardBoard?siteId=${siteId}`, oneOrNone(records.hazardBoard), { limit: LIMIT })
      .pipe(
        switchMap(async reply => {
          if (!reply) return this.loadStoredBoard(siteId);
          if (!reply.length) return null;
          const board = { ...reply[0], siteId: reply[0].siteId ?? siteId };
          void this.offlineService.saveHazardBoard(board);
          return board;
        }),
        map(board => board && this.withWaiting(board)),
      );
  }

  acknowledgeHazards(
    { formInstanceId, siteId, siteName, whenCreated }: HazardBoard,
    hazardIds: string,
    { userId, firstName, lastName, organisationId }: User,
    organisationTimezone: string,
  ): Observable<void> {
    const url = `${this.networkService.serverUrl}/api/userAcknowledgement?organisationTimezone=${organisationTimezone}`;
    const userName = `${firstName} ${lastName}`;
    const whenLastUpdated = Date.now();
    return this.networkService
      .post(url, {
        ...{ userId, formInstanceId, hazardIds, organisationId },
        ...{ siteId, siteName, userName, whenCreated, whenLastUpdated },
      })
      .pipe(
        timeout(LIMIT),
        map(reply => {
          if (reply === null && !this.store.getState().networkStatus)
            throw new Error('The server is under maintenance');
        }),
      );
  }

  /** The device keeps the board that was loaded last; nobody may take another site's hazards for this one's. */
  private async loadStoredBoard(siteId: number): Promise<HazardBoard> {
    const board = await this.offlineService.getHazardBoard();
    if (board?.siteId !== siteId) throw new Error('The device has no copy of the hazard board');
    return board;
  }

  private withWaiting(board: HazardBoard): HazardBoard {
    const waiting = findInstance(this.store.getState().offlineState, board)?.answers;
    return waiting ? { ...board, answers: mergeAnswers(board.answers ?? [], waiting) as Hazard[] } : board;
  }
}
