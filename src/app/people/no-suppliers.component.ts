import { Component, inject } from '@angular/core';
import { AppStore } from '../store/app-store';
import { NoRowsComponent } from '../ui/no-rows.component';
import { SupplierActions } from './supplier-actions';

/** What stands where no supplier can be chosen; their list may have yet to arrive. */
@Component({
  selector: 'no-suppliers',
  imports: [NoRowsComponent],
  template: `
    <no-rows
      icon="local_shipping"
      text="Nothing is listed yet"
      [isKnown]="!!suppliers().supplierList"
      [isLoading]="suppliers().loadingSupplierData"
      (retry)="load()"
    />
  `,
})
export class NoSuppliersComponent {
  private readonly store = inject(AppStore);
  private readonly supplierActions = inject(SupplierActions);

  protected readonly suppliers = this.store.selectSignal(({ supplierState }) => supplierState);

  protected load(): void {
    this.supplierActions.loadSupplierList(this.store.getState().organisationState!.organisationId);
  }
}
