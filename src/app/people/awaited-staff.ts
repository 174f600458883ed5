import { inject, Injectable } from '@angular/core';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { StaffActions } from './staff-actions';

const RENEWED_AFTER = 60_000;

/** For what cannot go on without the staff list. */
@Injectable({ providedIn: 'root' })
export class AwaitedStaff {
  private readonly appActions = inject(AppActions);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);

  private renewed = 0;

  /** Before somebody signs: they may have chosen their PIN a moment ago, on another device. */
  renew(): void {
    const { networkStatus, organisationState, staffState } = this.store.getState();
    // the first list may still be on its way
    if (!networkStatus || !organisationState || !staffState.staffList) return;
    if (Date.now() - this.renewed < RENEWED_AFTER) return;
    this.renewed = Date.now();
    this.staffActions.loadStaffList(organisationState.organisationId);
  }

  /** One that could not be loaded is on its way again from now on. */
  askForPatience(): void {
    const { organisationState, staffState } = this.store.getState();
    if (staffState.isStaffListMissing) this.staffActions.loadStaffList(organisationState!.organisationId);
    this.appActions.showAlertMessage('The staff list has not arrived yet. Please try again in a moment.');
  }
}
