import { rebaseList, type Versions } from '../services/saving';
import type { Site } from '../sites/site';
import type { Supplier } from './supplier';

type Access = Pick<Site, 'allowedSupplierIds'>;

/** Also of those that the organisation has yet to add. */
export const EVERY_SUPPLIER = '-1';

/** Who may access a site, in the order of its list. */
export function admittedSupplierIds({ allowedSupplierIds }: Access, suppliers: readonly Supplier[]): number[] {
  if (allowedSupplierIds === EVERY_SUPPLIER) return suppliers.map(({ supplierId }) => supplierId);
  return (allowedSupplierIds ?? '').split(',').map(Number).filter(Boolean);
}

/** A site that is open to everybody stays so while nobody is left out. */
export function admitSuppliers(site: Access, admitted: readonly Supplier[], suppliers: readonly Supplier[]): string {
  const isOpen = site.allowedSupplierIds === EVERY_SUPPLIER && admitted.length === suppliers.length;
  return isOpen ? EVERY_SUPPLIER : admitted.map(({ supplierId }) => supplierId).join();
}

/** When several people have changed who may access a site. */
export function joinAccess(
  { opened, edited, current }: Versions<Site['allowedSupplierIds']>,
  suppliers: readonly Supplier[],
): string {
  const idsOf = (allowedSupplierIds: Site['allowedSupplierIds']) =>
    admittedSupplierIds({ allowedSupplierIds }, suppliers);
  const joined = rebaseList({ opened: idsOf(opened), edited: idsOf(edited), current: idsOf(current) });
  const isOpen = current === EVERY_SUPPLIER && suppliers.every(({ supplierId }) => joined.includes(supplierId));
  return isOpen ? EVERY_SUPPLIER : joined.join();
}
