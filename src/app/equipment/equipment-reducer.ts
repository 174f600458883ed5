import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { replace, upsert } from '../store/upsert';
import type { Equipment, EquipmentCategory, EquipmentSequence } from './equipment';

export interface EquipmentState {
  equipment: Equipment[] | null;
  /** The item on the details page or in the editor; null while it loads. */
  editedEquipment: Equipment | null;
  equipmentCategories: EquipmentCategory[] | null;
  equipmentSequences: EquipmentSequence[] | null;
  /** While the server is asked which items there are now. */
  isRenewing: boolean;
  // whether the last load of each found it neither on the server nor on the device
  isEquipmentMissing: boolean;
  isEditedEquipmentMissing: boolean;
  areCategoriesMissing: boolean;
}

const withSensorSwitched = (list: Equipment[] | null, { plantDetail }: { plantDetail: Equipment }) =>
  list && replace(list, 'plantId', plantDetail);

export const equipmentReducer = combineReducers({
  equipment: leafReducer<EquipmentState['equipment']>(null, {
    EQUIPMENT_LIST_LOADED: (_, { equipments }) => equipments,
    EQUIPMENT_ACTIVATED_SENSOR: withSensorSwitched,
    EQUIPMENT_DEACTIVATED_SENSOR: withSensorSwitched,
    // neither an item that is not saved yet nor one that comes before the others makes a list
    EQUIPMENT_SAVED_OR_LOADED: (list, { equipment }) =>
      list && equipment.plantId > 0 ? upsert(list, 'plantId', equipment) : list,
    USER_LOGOUT: () => null,
  }),
  editedEquipment: leafReducer<EquipmentState['editedEquipment']>(null, {
    EQUIPMENT_EDIT_EQUIPMENT: () => null,
    EQUIPMENT_SAVED_OR_LOADED: (_, { equipment }) => equipment,
    USER_LOGOUT: () => null,
  }),
  equipmentCategories: leafReducer<EquipmentState['equipmentCategories']>(null, {
    EQUIPMENT_CATEGORY_LIST_LOADED: (_, { equipmentCategoryList }) => equipmentCategoryList,
    USER_LOGOUT: () => null,
  }),
  equipmentSequences: leafReducer<EquipmentState['equipmentSequences']>(null, {
    EQUIPMENT_SEQUENCE_LIST_LOADED: (_, { equipmentSequenceList }) => equipmentSequenceList,
    USER_LOGOUT: () => null,
  }),
  isRenewing: leafReducer<EquipmentState['isRenewing']>(false, {
    EQUIPMENT_LIST_LOAD: () => true,
    EQUIPMENT_LIST_LOADED: () => false,
    EQUIPMENT_LIST_LOAD_ERROR: () => false,
    USER_LOGOUT: () => false,
  }),
  isEquipmentMissing: leafReducer<EquipmentState['isEquipmentMissing']>(false, {
    EQUIPMENT_LIST_LOAD: () => false,
    EQUIPMENT_LIST_LOAD_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
  isEditedEquipmentMissing: leafReducer<EquipmentState['isEditedEquipmentMissing']>(false, {
    EQUIPMENT_EDIT_EQUIPMENT: () => false,
    EQUIPMENT_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
  areCategoriesMissing: leafReducer<EquipmentState['areCategoriesMissing']>(false, {
    EQUIPMENT_CATEGORY_LIST_LOAD: () => false,
    EQUIPMENT_CATEGORY_LIST_LOAD_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
});
