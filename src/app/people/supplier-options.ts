import { computed, type Signal } from '@angular/core';
import type { AppStore } from '../store/app-store';
import type { SelectOption } from '../ui/form-field-config';

/** The organisation's suppliers as an editing form offers them; null until they are known. */
export function selectSupplierOptions(store: AppStore): Signal<SelectOption[] | null> {
  const supplierList = store.selectSignal(state => state.supplierState.supplierList);
  return computed(
    () =>
      supplierList()?.map(({ supplierId, name, supplierTypeName }) => ({
        value: supplierId,
        label: name ?? '',
        secondValue: supplierTypeName ?? undefined,
      })) ?? null,
  );
}
