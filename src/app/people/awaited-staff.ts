import { inject, Injectable } from '@angular/core';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { StaffActions } from './staff-actions';

/** For what cannot go on without the staff list. */
@Injectable({ providedIn: 'root' })
export class AwaitedStaff {
  private readonly appActions = inject(AppActions);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);

  /** One that could not be loaded is on its way again from now on. */
  askForPatience(): void {
    const { organisationState, staffState } = this.store.getState();
    if (staffState.isStaffListMissing) this.staffActions.loadStaffList(organisationState!.organisationId);
    this.appActions.showAlertMessage('The staff list has not arrived yet. Please try again in a moment.');
  }
}
