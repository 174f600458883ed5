import { isSame } from '../services/same-list';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { CustomField } from './custom-field';

export interface CustomFieldState {
  customFields: CustomField[] | null;
}

export const customFieldReducer = combineReducers({
  customFields: leafReducer<CustomFieldState['customFields']>(null, {
    // the fields of a kind of record are replaced as a block
    CUSTOM_FIELDS_LOADED: (fields, { parentTypeId, customFields }) => {
      const others = (fields ?? []).filter(field => field.parentTypeId !== parentTypeId);
      const renewed = [...others, ...customFields];
      return isSame(renewed, fields) ? fields : renewed;
    },
    USER_LOGOUT: () => null,
  }),
});
