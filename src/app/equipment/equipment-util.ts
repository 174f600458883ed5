import type { Equipment } from './equipment';

export class EquipmentUtil {
  /** An item that names no primary id is known by its system id. */
  static setPrimaryIdName(item: Equipment): Equipment {
    return item.primaryIdName ? item : { ...item, primaryIdName: 'systemId' };
  }
}
