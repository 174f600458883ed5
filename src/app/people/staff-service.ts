import { inject, Injectable } from '@angular/core';
import { map, type Observable, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import type { Staff } from './staff';

const DETAIL_LIMIT_MSECS = 3000;
const SAVE_LIMIT_MSECS = 30_000;

@Injectable({ providedIn: 'root' })
export class StaffService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** The organisation's roster. */
  getStaffs(organisationId: number): Observable<Staff[] | null> {
    return this.serverOrDevice.load('staffs', `/api/staffs?organisationId=${organisationId}`);
  }

  /** A list of the one person as the server has them now; as the roster has them when it does not answer in time. */
  getStaffDetail(staffId: number): Observable<Staff[]> {
    return this.serverOrDevice
      .ask(`/api/staffs?id=${staffId}`, listOf(records.staff), { limit: DETAIL_LIMIT_MSECS, copyAfter: 'any' })
      .pipe(map(staffs => staffs ?? this.known(staffId)));
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  addStaff(staff: Staff): Observable<Staff | null> {
    return this.networkService
      .post<Staff>(`${this.networkService.serverUrl}/api/staffs?fromMobile=1`, staff)
      .pipe(timeout(SAVE_LIMIT_MSECS));
  }

  private known(staffId: number): Staff[] {
    return (this.store.getState().staffState.staffList ?? []).filter(staff => staff.staffId === staffId);
  }
}
