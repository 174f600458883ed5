import type { Equipment, EquipmentCategory } from './equipment';
import { EquipmentUtil } from './equipment-util';

/** A category as a row among equipment: `plantId` is its own id, `plantCategoryId` that of the category around it. */
export interface EquipmentFolder {
  isFolder: true;
  plantId: number | null;
  name: string;
  plantCategoryId: number | null;
  plantCategoryName: string;
  serialNumber: string;
}

export type EquipmentEntry = Equipment | EquipmentFolder;

export const isFolder = (entry: EquipmentEntry): entry is EquipmentFolder => 'isFolder' in entry;

/** One level of the categories. */
export interface EquipmentTreeNode {
  /** None at the root. */
  equipment?: EquipmentFolder;
  /** Folders first, both by name. */
  children: EquipmentEntry[];
  isNotLeaf: boolean;
}

export const EquipmentSortModesEnum = { lastUpdated: 0, aToZ: 1, zToA: 2, status: 3, proximity: 4 } as const;
export type EquipmentSortModesEnum = (typeof EquipmentSortModesEnum)[keyof typeof EquipmentSortModesEnum];

const { compare } = new Intl.Collator();
const byName = (one: EquipmentEntry, other: EquipmentEntry) => compare(one.name, other.name);

const sortedLists = new WeakMap<readonly Equipment[], Equipment[]>();

/** Sorted once for each list. */
export function sortByName(list: readonly Equipment[]): Equipment[] {
  let sorted = sortedLists.get(list);
  if (!sorted) sortedLists.set(list, (sorted = list.toSorted(byName)));
  return sorted;
}

const statusRanks: Record<string, number> = { inactive: 4, active: 3, outOfService: 2, archived: 1 };

/** Takes items in the order of their names, which those keep that are equal otherwise. */
export function sortEquipment(
  items: Equipment[],
  mode: EquipmentSortModesEnum,
  distanceTo: (item: Equipment) => number,
): Equipment[] {
  switch (mode) {
    case EquipmentSortModesEnum.aToZ:
      return items;
    case EquipmentSortModesEnum.zToA:
      return items.toSorted((one, other) => byName(other, one));
    case EquipmentSortModesEnum.lastUpdated:
      return items.toSorted((one, other) => (other.whenLastModified ?? 0) - (one.whenLastModified ?? 0));
    case EquipmentSortModesEnum.status:
      return items.toSorted((one, other) => (statusRanks[other.status] ?? 0) - (statusRanks[one.status] ?? 0));
    case EquipmentSortModesEnum.proximity: {
      const distances = new Map(items.map(item => [item, distanceTo(item)]));
      // two that have no place are equal
      return items.toSorted((one, other) => distances.get(one)! - distances.get(other)! || 0);
    }
  }
}

/** The levels by the id of their category, the root's by null. What belongs to a category that is not there has none. */
export function buildCategoryTree(
  equipment: readonly Equipment[],
  categories: readonly EquipmentCategory[],
): Map<number | null, EquipmentTreeNode> {
  const folders = categories.map(EquipmentUtil.createDummyEquipmentFromCategory).sort(byName);
  const tree = new Map<number | null, EquipmentTreeNode>([[null, { children: [], isNotLeaf: false }]]);
  for (const folder of folders) tree.set(folder.plantId, { equipment: folder, children: [], isNotLeaf: false });
  for (const folder of folders) {
    const level = tree.get(folder.plantCategoryId);
    level?.children.push(folder);
    if (level) level.isNotLeaf = true;
  }
  for (const item of sortByName(equipment)) tree.get(item.plantCategoryId || null)?.children.push(item);
  return tree;
}
