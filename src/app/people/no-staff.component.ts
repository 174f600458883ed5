import { Component, inject, input } from '@angular/core';
import { AppStore } from '../store/app-store';
import { NoRowsComponent } from '../ui/no-rows.component';
import { StaffActions } from './staff-actions';

/** What stands where nobody of the staff can be chosen; their list may have yet to arrive. */
@Component({
  selector: 'no-staff',
  imports: [NoRowsComponent],
  template: `
    <no-rows
      [icon]="icon()"
      [text]="text()"
      [isKnown]="!!staff().staffList"
      [isLoading]="!staff().isStaffListMissing"
      (retry)="load()"
    />
  `,
})
export class NoStaffComponent {
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);

  readonly icon = input('group');
  readonly text = input('Nobody is listed yet');

  protected readonly staff = this.store.selectSignal(({ staffState }) => staffState);

  protected load(): void {
    const { organisationState } = this.store.getState();
    if (organisationState) this.staffActions.loadStaffList(organisationState.organisationId);
  }
}
