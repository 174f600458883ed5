import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { CustomField } from './custom-field';

export interface CustomFieldState {
  customFields: CustomField[] | null;
}

export const customFieldReducer = combineReducers({
  customFields: leafReducer<CustomFieldState['customFields']>(null, {
    // the fields of a kind of record are replaced as a block
    CUSTOM_FIELDS_LOADED: (fields, { parentTypeId, customFields }) => [
      ...(fields ?? []).filter(field => field.parentTypeId !== parentTypeId),
      ...customFields,
    ],
    USER_LOGOUT: () => null,
  }),
});
