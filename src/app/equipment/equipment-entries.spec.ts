import { expect, it } from 'vitest';
import type { Equipment, EquipmentCategory } from './equipment';
import { buildCategoryTree, EquipmentSortModesEnum, sortEquipment } from './equipment-entries';

const items = [
  { plantId: 1, name: 'émile', status: 'archived', whenLastModified: 5, plantCategoryId: 10 },
  { plantId: 2, name: 'Zone', status: 'inactive', plantCategoryId: 0 },
  { plantId: 3, name: 'Axle', status: 'scrapped', whenLastModified: 9, plantCategoryId: 77 },
  { plantId: 4, name: 'Fan', status: 'active', whenLastModified: 5, plantCategoryId: 11 },
  { plantId: 5, name: '', status: 'outOfService', plantCategoryId: null },
] as Equipment[];
const distances: Record<number, number> = { 1: 300, 4: 20 };

it.each([
  ['lastUpdated', 'Axle, émile, Fan, , Zone'],
  ['aToZ', ', Axle, émile, Fan, Zone'],
  ['zToA', 'Zone, Fan, émile, Axle, '],
  ['status', 'Zone, Fan, , émile, Axle'],
  ['proximity', 'Fan, émile, , Axle, Zone'],
] as const)('sorts by %s, and by name what is equal', (mode, expected) => {
  const sorted = sortEquipment(items, EquipmentSortModesEnum[mode], ({ plantId }) => distances[plantId] ?? Infinity);
  expect(sorted.map(({ name }) => name).join(', ')).toBe(expected);
});

it('finds its way through categories of which some are missing, empty or in a circle', () => {
  const categories = [
    { plantCategoryId: 11, name: 'Fans', parentCategoryId: 10 },
    { plantCategoryId: 10, name: 'Machines', parentCategoryId: 0 },
    { plantCategoryId: 12, name: 'Empty', parentCategoryId: null },
    { plantCategoryId: 13, name: 'Snake', parentCategoryId: 13 },
    { plantCategoryId: 14, name: 'Orphan', parentCategoryId: 99 },
  ] as EquipmentCategory[];
  const tree = buildCategoryTree(items, categories);
  const level = (id: number | null) => {
    const { folders, items } = tree.get(id)!;
    return [...folders, ...items].map(({ name }) => name);
  };
  expect(level(null)).toEqual(['Empty', 'Machines', 'Zone', '']);
  expect(level(10)).toEqual(['Fans', 'émile']);
  expect(level(12)).toEqual([]);
});
