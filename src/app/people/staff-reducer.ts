import type { RecordSave } from '../store/record-save';
import type { Staff } from './staff';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { replace, upsert } from '../store/upsert';

export interface StaffState {
  /** Null until loaded. */
  staffList: Staff[] | null;
  /** Whose details were loaded last. */
  selectedStaff: Staff | null;
  /** What became of the person who was sent to the server last. */
  staffSave: RecordSave;
}

export const staffReducer = combineReducers({
  staffList: leafReducer<StaffState['staffList']>(null, {
    STAFF_LIST_LOADED: (_, { staffList }) => staffList,
    STAFF_ADDED: (list, { selectedStaff }) => (selectedStaff ? upsert(list, 'staffId', selectedStaff) : list),
    STAFF_DETAIL_LOADED: (list, { staff }) => (list && staff ? replace(list, 'staffId', staff) : list),
    USER_LOGOUT: () => null,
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
});
