import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, map, type Observable, of, switchMap, timeout, TimeoutError } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import type { Staff } from './staff';
import { AppStore } from '../store/app-store';

const DETAIL_LIMIT_MSECS = 3000;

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
  /** A list of the one person as the server has them now; as the roster has them when it does not answer in time. */
  getStaffDetail(staffId: number): Observable<Staff[]> {
    const { networkStatus, staffState } = this.store.getState();
    const known = (staffState.staffList ?? []).filter(staff => staff.staffId === staffId);
    if (!networkStatus) return of(known);
    return this.networkService.get<Staff[]>(`${this.networkService.serverUrl}/api/staffs?id=${staffId}`).pipe(
      timeout(DETAIL_LIMIT_MSECS),
      map(staffs => staffs ?? known),
      catchError(error => {
        const [level, message] =
          error instanceof TimeoutError
            ? [LogLevel.WARN, 'connected but timed out']
            : [LogLevel.INFO, 'connected but internet is not working'];
        Logger.log(level, 'staff-service', 'getStaffDetail', message);
        return of(known);
      }),
    );
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  addStaff(staff: Staff): Observable<Staff | null> {
    return this.networkService.post(`${this.networkService.serverUrl}/api/staffs?fromMobile=1`, staff);
  }
}
