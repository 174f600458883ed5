import { inject, Injectable } from '@angular/core';
import type { Attachment } from '../services/attachment';
import { AppStore } from '../store/app-store';
import type { Resource, UnprocessedResource } from './resource';

@Injectable({ providedIn: 'root' })
export class ResourceActions {
  private readonly store = inject(AppStore);

  loadResourceList(orgId: number) {
    return this.store.dispatch(this.loadResourceListFromEpic(orgId));
  }

  loadResourceListFromEpic(orgId: number) {
    return { type: 'RESOURCE_LIST_LOAD', orgId } as const;
  }

  /** The list has a record for each category of a resource; the unprocessed one is as the server sent it. */
  resourceListLoaded(resourceList: Resource[], unprocessedResources: UnprocessedResource[]) {
    return { type: 'RESOURCE_LIST_LOADED', resourceList, unprocessedResources } as const;
  }

  resourceListLoadError(message: string) {
    return { type: 'RESOURCE_LIST_LOAD_ERROR', message } as const;
  }

  selectResource(selectedResource: Resource) {
    return this.store.dispatch({ type: 'RESOURCE_SELECT', selectedResource } as const);
  }

  loadResourceAttachments(resource: Resource) {
    return this.store.dispatch({ type: 'RESOURCE_LOAD_ATTACHMENTS', resource } as const);
  }

  resourceAttachmentsLoaded(attachments: Attachment[] | null, resource: Resource) {
    return { type: 'RESOURCE_ATTACHMENTS_LOADED', attachments, resource } as const;
  }

  /** Searches the customer's catalogue. */
  searchForDrovanProduct(
    drovanUrl: string,
    storeId: string,
    searchTerm: string,
    departmentId: string,
    drovanUsername: string | null = null,
    drovanPassword: string | null = null,
  ) {
    return this.store.dispatch({
      type: 'RESOURCE_SEARCH_DROVAN',
      drovanUrl,
      storeId,
      searchTerm,
      departmentId,
      drovanUsername,
      drovanPassword,
    } as const);
  }

  drovanProductsLoaded(resourceList: Resource[]) {
    return { type: 'RESOURCE_DROVAN_RESULTS', resourceList } as const;
  }

  drovanSearchError(message: string) {
    return { type: 'RESOURCE_DROVAN_ERROR', message } as const;
  }

  saveResource(resourceItem: Resource) {
    return this.store.dispatch({ type: 'RESOURCE_SAVE_RESOURCE', resourceItem } as const);
  }

  /** Without a record when there was no network to save it. */
  resourceSaved(resourceItem: Resource | null) {
    return { type: 'RESOURCE_RESOURCE_SAVED', resourceItem } as const;
  }

  /** Carries the failure itself. */
  saveResourceError(message: unknown) {
    return { type: 'RESOURCE_SAVE_RESOURCE_ERROR', message } as const;
  }
}
