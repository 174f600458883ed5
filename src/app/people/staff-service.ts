import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, type Observable, of, switchMap } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import type { Staff } from '../signin/staff';
import { AppStore } from '../store/app-store';

@Injectable({ providedIn: 'root' })
export class StaffService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The organisation's roster; the copy on the device when the server cannot be reached or has no news. */
  getStaffs(organisationId: number): Observable<Staff[] | null> {
    const stored$ = defer(() => this.offlineService.getStaffs());
    if (!this.store.getState().networkStatus) return stored$;
    const url = `${this.networkService.serverUrl}/api/staffs?organisationId=${organisationId}`;
    return this.networkService.get<Staff[]>(url).pipe(
      switchMap(staffs => (staffs ? of(staffs) : stored$)),
      catchError(error => {
        if (!(error instanceof HttpErrorResponse)) throw error;
        Logger.log(LogLevel.INFO, 'staff-service', 'getStaffs', 'connected but internet is not working');
        return stored$;
      }),
    );
  }
}
