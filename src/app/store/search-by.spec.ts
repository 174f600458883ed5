import { expect, it } from 'vitest';
import { searchBy } from './search-by';

const search = searchBy<{ name: string }>(({ name }) => name);

it.each(['mangere', 'MĀNGERE ', 'Ma\u0304ngere'])('finds "Māngere Depot" by "%s"', term => {
  const depot = { name: 'Māngere Depot' };
  expect(search([depot, { name: 'Manukau' }], term)).toEqual([depot]);
});
