import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, Observable, of, switchMap, timeout, TimeoutError } from 'rxjs';
import { AppStore } from '../store/app-store';
import type { GlobalConstant } from './global-constant';
import { NetworkService } from './network-service';
import { OfflineServiceProvider } from './offline-service';

@Injectable({ providedIn: 'root' })
export class GlobalConstantService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The server's, or without news from it the copy on the device. Asked for a maintenance window, only the server's. */
  getGlobalConstants(forMaintenanceWindow = false): Observable<GlobalConstant | null> {
    const stored$ = forMaintenanceWindow ? of(null) : defer(() => this.offlineService.getGlobalConstant());
    if (!forMaintenanceWindow && !this.store.getState().networkStatus) return stored$;
    return this.networkService.get<GlobalConstant>(`${this.networkService.serverUrl}/api/globalConstants`).pipe(
      timeout(10_000),
      // whatever answers in the server's place knows no product
      switchMap(constants => (constants?.product ? of(constants) : stored$)),
      catchError(error => {
        if (error instanceof HttpErrorResponse || error instanceof TimeoutError) return stored$;
        throw error;
      }),
    );
  }
}
