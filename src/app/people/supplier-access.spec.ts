import { expect, it } from 'vitest';
import { admitSuppliers, admittedSupplierIds, joinAccess } from './supplier-access';
import type { Supplier } from './supplier';

const suppliers = [3, 5, 7].map(supplierId => ({ supplierId }) as Supplier);

it.each([
  ['-1', [3, 5, 7], '-1', '3,7'],
  ['7,3', [7, 3], '3,5,7', '3,7'],
  [null, [], '3,5,7', '3,7'],
])('opens a site that says %s to those who are ticked', (allowedSupplierIds, ticked, withAll, withoutOne) => {
  const site = { allowedSupplierIds };
  expect(admittedSupplierIds(site, suppliers)).toEqual(ticked);
  expect(admitSuppliers(site, suppliers, suppliers)).toBe(withAll);
  expect(admitSuppliers(site, [suppliers[0], suppliers[2]], suppliers)).toBe(withoutOne);
});

it.each([
  ['3', '3,7', '3,5', '3,5,7'],
  ['-1', '3,5', '-1', '3,5'],
  ['-1', '3,5', '3,7', '3'],
  ['3,5', '3,7,5', '-1', '-1'],
  ['3', '', '3', ''],
])('joins what two people have made of %s: %s and %s', (opened, edited, current, joined) => {
  expect(joinAccess({ opened, edited, current }, suppliers)).toBe(joined);
});
