import type { RecordSave } from '../store/record-save';
import type { Staff } from './staff';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { replace, upsert } from '../store/upsert';

export interface StaffState {
  /** Null until loaded. */
  staffList: Staff[] | null;
  /** Whether the list is the server's: what was changed elsewhere may be missing in the device's copy. */
  isStaffListCurrent: boolean;
  /** Neither the server nor the device could tell who is on the list. */
  isStaffListMissing: boolean;
  /** Whose details were loaded last. */
  selectedStaff: Staff | null;
  /** What became of the person who was sent to the server last. */
  staffSave: RecordSave;
  /** What became of the last invitation of a new user. */
  invitation: RecordSave;
}

export const staffReducer = combineReducers({
  staffList: leafReducer<StaffState['staffList']>(null, {
    STAFF_LIST_LOADED: (list, { staffList, isCopy }) => (isCopy && list) || staffList,
    STAFF_ADDED: (list, { selectedStaff }) => (selectedStaff ? upsert(list, 'staffId', selectedStaff) : list),
    STAFF_DETAIL_LOADED: (list, { staff }) => (list && staff ? replace(list, 'staffId', staff) : list),
    USER_LOGOUT: () => null,
  }),
  isStaffListCurrent: leafReducer<boolean>(false, {
    STAFF_LIST_LOADED: (isCurrent, { isCopy }) => isCurrent || !isCopy,
    USER_LOGOUT: () => false,
  }),
  isStaffListMissing: leafReducer<boolean>(false, {
    STAFF_LIST_LOAD: () => false,
    STAFF_LIST_LOAD_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
  selectedStaff: leafReducer<StaffState['selectedStaff']>(null, {
    STAFF_DETAIL_LOADED: (_, { staff }) => staff,
    USER_LOGOUT: () => null,
  }),
  staffSave: leafReducer<StaffState['staffSave']>(null, {
    STAFF_ADD: () => 'saving',
    STAFF_ADDED: (_, { selectedStaff }) => (selectedStaff ? 'saved' : 'failed'),
    USER_LOGOUT: () => null,
  }),
  invitation: leafReducer<StaffState['invitation']>(null, {
    USER_CREATE_NEW_USER: () => 'saving',
    USER_NEW_USER_CREATED: () => 'saved',
    USER_NEW_USER_ERROR: () => 'failed',
    USER_LOGOUT: () => null,
  }),
});
