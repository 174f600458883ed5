import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, filter, ignoreElements, map, mergeMap, of, switchMap, tap } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { OfflineServiceProvider } from '../services/offline-service';
import { keepUnchanged } from '../services/same-list';
import { tellUnsaved } from '../services/saving';
import type { Staff } from './staff';
import { StaffModel } from './staff-model';
import type { EngagementRecord } from '../signin/user';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { askAgainAfter } from '../services/ask-again-after';
import { StaffActions } from './staff-actions';
import { StaffService } from './staff-service';

const LOAD_ERROR = 'There was an error loading the Staff list';

@Injectable({ providedIn: 'root' })
export class StaffEpics {
  private readonly appActions = inject(AppActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly staffActions = inject(StaffActions);
  private readonly staffService = inject(StaffService);
  private readonly store = inject(AppStore);

  readonly loadStaffList: Epic = action$ =>
    action$.pipe(
      actionsOfType('STAFF_LIST_LOAD'),
      mergeMap(({ orgId }) =>
        askAgainAfter(action$.pipe(actionsOfType('STAFF_ADDED')), () =>
          this.staffService.getStaffs(orgId, staffs => this.prepare(staffs)),
        ).pipe(
          map(({ value, isCopy }) =>
            value ? this.staffActions.staffListLoaded(value, isCopy) : this.staffActions.staffListLoadError(LOAD_ERROR),
          ),
          catchError((error: Error) => of(this.staffActions.staffListLoadError(error.message || LOAD_ERROR))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly addModifyStaff: Epic = action$ =>
    action$.pipe(
      actionsOfType('STAFF_ADD'),
      // in turn, so that the last change of a person is the one that stays
      concatMap(({ modifiedStaff, opened }) =>
        this.staffService.addStaff(modifiedStaff, opened).pipe(
          catchError((error: Error) => {
            // the message alone: a reply may hold the record
            Logger.log(LogLevel.ERROR, 'staff-epics', 'addModifyStaff', 'Could not save staff', error.message);
            return of(error);
          }),
          // the save itself goes on after a sign-out
          filter(() => this.store.getState().organisationState?.organisationId === modifiedStaff.organisationId),
          map(saved => {
            if (saved && 'staffId' in saved) {
              return this.staffActions.staffAdded(withEngagement(saved, 'addModifyStaff'));
            }
            const failure = `${StaffModel.displayName(modifiedStaff)} could not be saved`;
            this.appActions.showToastMessage(tellUnsaved(saved, failure));
            return this.staffActions.staffAdded(null);
          }),
        ),
      ),
    );

  /** Without a network, the list is read from the device again: a new PIN must be there. */
  readonly storeSavedStaff: Epic = action$ =>
    action$.pipe(
      actionsOfType('STAFF_ADDED'),
      tap(({ selectedStaff }) => {
        const { staffList } = this.store.getState().staffState;
        if (selectedStaff && staffList) void this.offlineService.saveStaffs(staffList);
      }),
      ignoreElements(),
    );

  readonly loadStaffDetail: Epic = action$ =>
    action$.pipe(
      actionsOfType('STAFF_LOAD_DETAIL'),
      switchMap(({ staff: { staffId } }) =>
        askAgainAfter(action$.pipe(actionsOfType('STAFF_ADDED')), () =>
          this.staffService.getStaffDetail(staffId, true),
        ).pipe(
          map(([staff]) =>
            this.staffActions.staffDetailLoaded(staff ? withEngagement(staff, 'loadStaffDetail') : null),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** Whoever has not changed is the same record as before, and need not be drawn anew. */
  private prepare(staffs: Staff[]): Promise<Staff[]> {
    const held = new Map(this.store.getState().staffState.staffList?.map(staff => [staff.staffId, staff]));
    return keepUnchanged(eachWithEngagement(this.inOrder(staffs)), ({ staffId }) => held.get(staffId));
  }

  /** By first name, but the user's own entry first; entries without a name are left out. */
  private inOrder(staffs: Staff[]): Staff[] {
    const { user } = this.store.getState().userState;
    const named = staffs.filter(({ firstName, lastName }) => firstName || lastName).sort(StaffModel.compareFirstName);
    const own = named.findIndex(({ staffId }) => staffId === user?.staffId);
    return own > 0 ? [named[own], ...named.toSpliced(own, 1)] : named;
  }
}

/** Each when it is asked for, so that the page can react meanwhile. */
function* eachWithEngagement(staffs: readonly Staff[]): Generator<Staff> {
  for (const staff of staffs) yield withEngagement(staff, 'loadStaffList');
}

function withEngagement(staff: Staff, method: string): Staff {
  try {
    const { engagementScore } = staff;
    return { ...staff, engagementObject: engagementScore ? (JSON.parse(engagementScore) as EngagementRecord) : null };
  } catch (error) {
    Logger.log(LogLevel.ERROR, 'staff-epics', method, 'ERROR parsing engagementObject', error);
    return { ...staff, engagementObject: null };
  }
}
