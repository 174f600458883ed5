import type { Staff } from './staff';
import { StaffModel } from './staff-model';
import type { Supplier } from './supplier';

/** Somebody as a list shows them. */
export interface ListedPerson<Person> {
  id: number;
  name: string;
  /** Lines under the name. */
  details: string[];
  person: Person;
}

export const listStaff = (staffList: readonly Staff[]): ListedPerson<Staff>[] =>
  staffList.map(staff => ({
    id: staff.staffId,
    name: StaffModel.displayName(staff),
    details: [staff.position, staff.employer].filter(detail => !!detail) as string[],
    person: staff,
  }));

/** By name, capital letters first. */
export const listSuppliers = (supplierList: readonly Supplier[]): ListedPerson<Supplier>[] =>
  supplierList
    .map(supplier => {
      const detail = supplier.address || supplier.supplierTypeName;
      return { id: supplier.supplierId, name: supplier.name ?? '', details: detail ? [detail] : [], person: supplier };
    })
    .sort((one, other) => (one.name < other.name ? -1 : one.name > other.name ? 1 : 0));
