/*
 * Turns staff and suppliers into the entries of a choice list, keeping each original record as its
 * item. Staff stay in the order given, while suppliers are sorted.
 */
import { compareNames } from '../store/compare-names';
import type { Choice } from '../ui/choice-list.component';
import type { Staff } from './staff';
import { StaffModel } from './staff-model';
import type { Supplier } from './supplier';

export const listStaff = (staffList: readonly Staff[]): Choice<Staff>[] =>
  staffList.map(staff => ({
    id: staff.staffId,
    name: StaffModel.displayName(staff),
    details: [staff.position?.replaceAll(',', ', '), staff.employer].filter(detail => !!detail) as string[],
    item: staff,
  }));

/** By name, capital letters first. */
export const listSuppliers = (supplierList: readonly Supplier[]): Choice<Supplier>[] =>
  supplierList
    .map(supplier => {
      // An empty address falls through to the type's name. With neither, the entry has no details.
      const detail = supplier.address || supplier.supplierTypeName;
      return { id: supplier.supplierId, name: supplier.name ?? '', details: detail ? [detail] : [], item: supplier };
    })
    .sort(compareNames);
