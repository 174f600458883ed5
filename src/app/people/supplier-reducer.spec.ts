import { expect, it } from 'vitest';
import type { Supplier } from './supplier';
import { type SupplierState, supplierReducer } from './supplier-reducer';

const names = ({ supplierList }: SupplierState) => supplierList?.map(({ name }) => name);
const supplier = (supplierId: number, name: string | null) => ({ supplierId, name }) as Supplier;

it('keeps the order of the server until a supplier is saved, then sorts by name', () => {
  const supplierList = [supplier(1, 'Zeta'), supplier(2, 'alpha')];
  const loaded = supplierReducer(undefined, { type: 'SUPPLIER_LIST_LOADED', supplierList } as { type: string });
  const save = (selectedSupplier: Supplier) =>
    supplierReducer(loaded, { type: 'SUPPLIER_SAVED', selectedSupplier } as { type: string });

  expect(names(loaded)).toEqual(['Zeta', 'alpha']);
  expect(names(save(supplier(3, 'beta')))).toEqual(['alpha', 'beta', 'Zeta']);
  expect(names(save(supplier(1, 'Acme')))).toEqual(['Acme', 'alpha']);
  expect(names(save(supplier(4, null)))).toEqual([null, 'alpha', 'Zeta']);
  expect(save(supplier(-1, 'Unsaved'))).toMatchObject({ supplierList });
});
