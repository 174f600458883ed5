import { inject, Injectable } from '@angular/core';
import type { SupplierType } from '../signin/organisation';
import { AppStore } from '../store/app-store';
import type { Supplier } from './supplier';

@Injectable({ providedIn: 'root' })
export class SupplierActions {
  private readonly store = inject(AppStore);

  loadSupplierList(orgId: number) {
    return this.store.dispatch({ type: 'SUPPLIER_LIST_LOAD', orgId } as const);
  }

  /** Without a list when neither the server nor the device has one. */
  supplierListLoaded(supplierList: Supplier[] | null) {
    return { type: 'SUPPLIER_LIST_LOADED', supplierList } as const;
  }

  supplierListLoadError(message: string) {
    return { type: 'SUPPLIER_LIST_LOAD_ERROR', message } as const;
  }

  selectSupplier(selectedSupplier: Supplier) {
    return this.store.dispatch({ type: 'SUPPLIER_SELECT', selectedSupplier } as const);
  }

  supplierSelected(selectedSupplier: Supplier) {
    return { type: 'SUPPLIER_SELECTED', selectedSupplier } as const;
  }

  /** With the supplier as it was before the changes. */
  saveSupplier(selectedSupplier: Supplier, opened: Supplier) {
    return this.store.dispatch({ type: 'SUPPLIER_SAVE', selectedSupplier, opened } as const);
  }

  supplierSaved(selectedSupplier: Supplier) {
    return { type: 'SUPPLIER_SAVED', selectedSupplier } as const;
  }

  supplierSaveError(message: string) {
    return { type: 'SUPPLIER_SAVE_ERROR', message } as const;
  }

  supplierTypeListLoaded(supplierTypes: SupplierType[]) {
    return { type: 'SUPPLIER_TYPE_LIST_LOADED', supplierTypes } as const;
  }
}
