import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, type Observable, of, switchMap, timeout, TimeoutError } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { HazardBoard } from './hazard';

const REQUEST_TIMEOUT_MS = 20_000;

@Injectable({ providedIn: 'root' })
export class HazardService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** A site may have no board yet. */
  retrieveHazardBoard(siteId: number): Observable<HazardBoard | null> {
    const stored$ = defer(() => this.loadStoredBoard(siteId));
    if (!this.isOnline()) return stored$;
    return this.networkService
      .get<HazardBoard>(`${this.networkService.serverUrl}/api/formInstances/loadHazardBoard?siteId=${siteId}`)
      .pipe(
        timeout(REQUEST_TIMEOUT_MS),
        switchMap(board => {
          Logger.log(LogLevel.INFO, 'hazard-service', 'retrieveHazardBoard', 'Get Hazard Board result', board);
          if (board) void this.offlineService.saveHazardBoard(board);
          // no board is an answer, unless the server is under maintenance
          return board || this.isOnline() ? of(board) : stored$;
        }),
        catchError(error => {
          const warning =
            error instanceof HttpErrorResponse
              ? 'Connected but internet is not working'
              : error instanceof TimeoutError && 'Request timed out';
          if (!warning) throw error;
          Logger.log(LogLevel.WARN, 'hazard-service', 'retrieveHazardBoard', warning);
          return stored$;
        }),
      );
  }

  /** The device keeps the board that was loaded last; nobody may take another site's hazards for this one's. */
  private async loadStoredBoard(siteId: number): Promise<HazardBoard | null> {
    const board = await this.offlineService.getHazardBoard();
    return board?.siteId && board.siteId !== siteId ? null : board;
  }

  private isOnline(): boolean {
    return this.store.getState().networkStatus;
  }
}
