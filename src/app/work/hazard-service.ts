import { inject, Injectable } from '@angular/core';
import { type Observable, switchMap } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { oneOrNone } from '../services/shape';
import type { HazardBoard } from './hazard';

@Injectable({ providedIn: 'root' })
export class HazardService {
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** A site may have no board yet. */
  retrieveHazardBoard(siteId: number): Observable<HazardBoard | null> {
    return this.serverOrDevice
      .ask(`/api/formInstances/loadHazardBoard?siteId=${siteId}`, oneOrNone(records.hazardBoard), { limit: 20_000 })
      .pipe(
        switchMap(async reply => {
          if (!reply) return this.loadStoredBoard(siteId);
          const [board = null] = reply;
          if (board) void this.offlineService.saveHazardBoard(board);
          return board;
        }),
      );
  }

  /** The device keeps the board that was loaded last; nobody may take another site's hazards for this one's. */
  private async loadStoredBoard(siteId: number): Promise<HazardBoard | null> {
    const board = await this.offlineService.getHazardBoard();
    return board?.siteId && board.siteId !== siteId ? null : board;
  }
}
