import type { ResourceCategory } from '../signin/organisation';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { Resource, UnprocessedResource } from './resource';

export interface ResourceState {
  /** A record for each category of a resource. */
  resourceList: Resource[] | null;
  /** Neither the server nor the device could say what the library holds. */
  loadFailed: boolean;
  resourceCategory: ResourceCategory[] | null;
  /** One record for each resource, as the server sent it. */
  unProcessedResourceList: UnprocessedResource[] | null;
  selectedResource: Resource | null;
  /** What the search of the customer's catalogue is doing, or why it failed. */
  message: string | null;
  lastDrovanProductSearchResult: Resource[] | null;
  searching: boolean;
}

export const resourceReducer = combineReducers({
  resourceList: leafReducer<ResourceState['resourceList']>(null, {
    RESOURCE_LIST_LOADED: (_, { resourceList }) => resourceList,
    RESOURCE_ATTACHMENTS_LOADED: (list, { resource: { resourceId }, attachments }) =>
      list?.some(resource => resource.resourceId === resourceId)
        ? list.map(resource => (resource.resourceId === resourceId ? { ...resource, attachments } : resource))
        : list,
    USER_LOGOUT: () => null,
  }),
  loadFailed: leafReducer<ResourceState['loadFailed']>(false, {
    RESOURCE_LIST_LOAD: () => false,
    RESOURCE_LIST_LOAD_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
  resourceCategory: leafReducer<ResourceState['resourceCategory']>(null, {
    ORGANISATION_DETAIL_LOADED: (_, { organisationDetails }) => organisationDetails.resourceCategories ?? null,
    USER_LOGOUT: () => null,
  }),
  unProcessedResourceList: leafReducer<ResourceState['unProcessedResourceList']>(null, {
    RESOURCE_LIST_LOADED: (_, { unprocessedResources }) => unprocessedResources,
    USER_LOGOUT: () => null,
  }),
  selectedResource: leafReducer<ResourceState['selectedResource']>(null, {
    // without a list of files until they are asked for
    RESOURCE_SELECT: (_, { selectedResource }) => ({
      ...selectedResource,
      attachments: selectedResource.attachments ?? undefined,
    }),
    RESOURCE_ATTACHMENTS_LOADED: (selected, { resource, attachments }) =>
      selected?.resourceId === resource.resourceId ? { ...selected, attachments } : selected,
    USER_LOGOUT: () => null,
  }),
  message: leafReducer<ResourceState['message']>(null, {
    RESOURCE_SEARCH_DROVAN: (_, { searchTerm }) => `Searching ${searchTerm}`,
    RESOURCE_DROVAN_RESULTS: () => null,
    RESOURCE_DROVAN_ERROR: (_, { message }) => message,
    USER_LOGOUT: () => null,
  }),
  lastDrovanProductSearchResult: leafReducer<ResourceState['lastDrovanProductSearchResult']>(null, {
    RESOURCE_SEARCH_DROVAN: () => null,
    RESOURCE_DROVAN_RESULTS: (_, { resourceList }) => resourceList,
    RESOURCE_DROVAN_ERROR: () => null,
    USER_LOGOUT: () => null,
  }),
  searching: leafReducer<ResourceState['searching']>(false, {
    RESOURCE_SEARCH_DROVAN: () => true,
    RESOURCE_DROVAN_RESULTS: () => false,
    RESOURCE_DROVAN_ERROR: () => false,
    USER_LOGOUT: () => false,
  }),
});
