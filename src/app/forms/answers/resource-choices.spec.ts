import { expect, it } from 'vitest';
import type { Resource } from '../../library/resource';
import { readIdList, writeIdList } from '../engine/id-list';
import { hybridSearch } from './hybrid-search';
import { withRecentResource } from './recent-resources';
import { groupResource } from './resource-groups';

const resource = (name: string, more: Partial<Resource> = {}) => ({ name, ...more }) as Resource;

it.each([
  ['chk brst', ['Chicken Breast']],
  ['BRST  chk ', ['Chicken Breast']],
  ['kch', []],
  ['b', ['Chicken Breast', 'Beef stock']],
])('finds for "%s" %j', (term, found) => {
  const search = hybridSearch();
  expect(search([resource('Chicken Breast'), resource('Beef stock')], term).map(({ name }) => name)).toEqual(found);
});

it('groups by activity type and by category, in one group where both have the same name', () => {
  const resources = [
    resource('Trench shield', { activityTypeId: 9 }),
    resource('Tag line', { activityTypeId: 2 }),
    resource('Gloves', { resourceCategoryName: 'Lifting' }),
    resource('Sign', { resourceCategoryName: 'Traffic' }),
    resource('Nowhere'),
  ];
  const lifting = { activityTypeId: 2, name: 'Lifting', description: 'Cranes' };
  const groups = groupResource(resources, [lifting]);
  expect(groups.map(({ name, resources }) => [name, ...resources.map(({ name }) => name)])).toEqual([
    ['9', 'Trench shield'],
    ['Lifting', 'Gloves', 'Tag line'],
    ['Traffic', 'Sign'],
  ]);
});

it('keeps the twelve items that were chosen last in a form', () => {
  const entriesOf = (initialFormId: number, count: number) =>
    Array.from({ length: count }, (_, resourceId) => ({ resourceId, initialFormId }));
  const chosen = { resourceId: 50, initialFormId: 5 };

  expect(withRecentResource([...entriesOf(5, 12), ...entriesOf(6, 2)], chosen)).toEqual([
    ...entriesOf(6, 2),
    chosen,
    ...entriesOf(5, 11),
  ]);
  expect(withRecentResource([...entriesOf(6, 2), chosen], chosen)).toEqual([chosen, ...entriesOf(6, 2)]);
  expect(withRecentResource(entriesOf(6, 98), chosen)).toHaveLength(99);
});

it('stores a list of items whatever is in their names', () => {
  const stored = writeIdList([
    { resourceId: 12, name: 'Gloves|mask' },
    { resourceId: 0, name: 'Note: hose #v2' },
  ]);
  expect(stored).toBe('#v2|12:Gloves-mask|0:Note: hose #v2');
  expect(readIdList(stored)).toEqual([
    { resourceId: 12, name: 'Gloves-mask' },
    { resourceId: 0, name: 'Note: hose #v2' },
  ]);
});
