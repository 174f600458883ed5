import { inject, linkedSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { AppStore } from '../store/app-store';
import { ResourceService } from './resource-service';

interface Owner {
  parentId: number;
  /** One of the owners' names of the configuration. */
  parentTypeName: string;
}

/** What the library keeps for one record; null while the server does not answer. */
export function resourcesOfRecord(owner: () => Owner) {
  const resourceService = inject(ResourceService);
  const store = inject(AppStore);
  /** What has been loaded stays when the network goes. */
  const canLoad = linkedSignal<boolean, boolean>({
    source: store.selectSignal(state => state.networkStatus),
    computation: (isOnline, former) => isOnline || !!former?.value,
  });
  return rxResource({
    // a record that is not saved has none
    params: () => (canLoad() && owner().parentId > 0 ? owner() : undefined),
    stream: ({ params: { parentId, parentTypeName } }) =>
      resourceService.retrieveResourceDetailsOfParent(
        parentId,
        parentTypeName,
        store.getState().organisationState!.organisationId,
      ),
  });
}
