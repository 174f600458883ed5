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
  /** By name. */
  folders: EquipmentFolder[];
  items: Equipment[];
}

export const EquipmentSortModesEnum = { lastUpdated: 0, aToZ: 1, zToA: 2, status: 3, proximity: 4 } as const;
export type EquipmentSortModesEnum = (typeof EquipmentSortModesEnum)[keyof typeof EquipmentSortModesEnum];

const byName = (one: EquipmentEntry, other: EquipmentEntry) => one.name.localeCompare(other.name);

const statusRanks: Partial<Record<string, number>> = { inactive: 4, active: 3, outOfService: 2, archived: 1 };
const rankOf = ({ status }: Equipment) => statusRanks[status] ?? 0;

/** What is equal goes by name. */
export function sortEquipment(
  items: readonly Equipment[],
  mode: EquipmentSortModesEnum,
  distanceTo: (item: Equipment) => number,
): Equipment[] {
  switch (mode) {
    case EquipmentSortModesEnum.aToZ:
      return items.toSorted(byName);
    case EquipmentSortModesEnum.zToA:
      return items.toSorted((one, other) => byName(other, one));
    case EquipmentSortModesEnum.lastUpdated:
      return items.toSorted(
        (one, other) => (other.whenLastModified ?? 0) - (one.whenLastModified ?? 0) || byName(one, other),
      );
    case EquipmentSortModesEnum.status:
      return items.toSorted((one, other) => rankOf(other) - rankOf(one) || byName(one, other));
    case EquipmentSortModesEnum.proximity: {
      const distances = new Map(items.map(item => [item, distanceTo(item)]));
      // two that have no place are equal
      return items.toSorted((one, other) => distances.get(one)! - distances.get(other)! || byName(one, other));
    }
  }
}

/** The levels by the id of their category, the root's by null. What belongs to a category that is not there has none. */
export function buildCategoryTree(
  equipment: readonly Equipment[],
  categories: readonly EquipmentCategory[],
): Map<number | null, EquipmentTreeNode> {
  const folders = categories.map(EquipmentUtil.createDummyEquipmentFromCategory).sort(byName);
  const tree = new Map<number | null, EquipmentTreeNode>([[null, { folders: [], items: [] }]]);
  for (const folder of folders) tree.set(folder.plantId, { equipment: folder, folders: [], items: [] });
  for (const folder of folders) tree.get(folder.plantCategoryId)?.folders.push(folder);
  for (const item of equipment) tree.get(item.plantCategoryId || null)?.items.push(item);
  return tree;
}
