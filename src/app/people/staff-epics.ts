import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { OfflineServiceProvider } from '../services/offline-service';
import type { Staff } from './staff';
import { StaffModel } from './staff-model';
import type { EngagementRecord } from '../signin/user';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { StaffActions } from './staff-actions';
import { StaffService } from './staff-service';

const LOAD_ERROR = 'There was an error loading the Staff list';

@Injectable({ providedIn: 'root' })
export class StaffEpics {
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly staffActions = inject(StaffActions);
  private readonly staffService = inject(StaffService);
  private readonly store = inject(AppStore);

  readonly loadStaffList: Epic = action$ =>
    action$.pipe(
      actionsOfType('STAFF_LIST_LOAD'),
      mergeMap(({ orgId }) =>
        this.staffService.getStaffs(orgId).pipe(
          map(staffs => {
            if (!staffs) return this.staffActions.staffListLoadError(LOAD_ERROR);
            const staffList = this.inOrder(staffs).map(staff => ({
              ...staff,
              engagementObject: parseEngagement(staff),
            }));
            void this.offlineService.saveStaffs(staffList);
            return this.staffActions.staffListLoaded(staffList);
          }),
          catchError((error: Error) => of(this.staffActions.staffListLoadError(error.message || LOAD_ERROR))),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** By first name, but the user's own entry first; entries without a name are left out. */
  private inOrder(staffs: Staff[]): Staff[] {
    const { user } = this.store.getState().userState;
    const named = staffs.filter(({ firstName, lastName }) => firstName || lastName).sort(StaffModel.compareFirstName);
    const own = named.findIndex(({ staffId }) => staffId === user?.staffId);
    return own > 0 ? [named[own], ...named.toSpliced(own, 1)] : named;
  }
}

function parseEngagement({ engagementScore }: Staff): EngagementRecord | null {
  try {
    return engagementScore ? (JSON.parse(engagementScore) as EngagementRecord) : null;
  } catch (error) {
    Logger.log(LogLevel.ERROR, 'staff-epics', 'loadStaffList', 'ERROR parsing engagementObject', error);
    return null;
  }
}
