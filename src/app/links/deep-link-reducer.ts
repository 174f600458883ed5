import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';

export interface DeepLinkState {
  /** The code of a scanned link that is still to be looked up. */
  deepLinkId: string | null;
}

export const deepLinkReducer = combineReducers({
  deepLinkId: leafReducer<DeepLinkState['deepLinkId']>(null, {
    DEEP_LINK_REGISTER_DEEP_LINK_ID: (_, { deepLinkId }) => deepLinkId,
    DEEP_LINK_GET_ENTITY_DETAILS_COMPLETE: () => null,
    DEEP_LINK_GET_ENTITY_DETAILS_ERROR: () => null,
  }),
});
