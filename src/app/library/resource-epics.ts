import { inject, Injectable } from '@angular/core';
import { filter, map, mergeMap } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { Configuration } from '../store/configuration';
import type { Resource, UnprocessedResource } from './resource';
import { ResourceActions } from './resource-actions';
import { ResourceService } from './resource-service';

@Injectable({ providedIn: 'root' })
export class ResourceEpics {
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly resourceActions = inject(ResourceActions);
  private readonly resourceService = inject(ResourceService);
  private readonly store = inject(AppStore);

  readonly loadResourceList: Epic = action$ =>
    action$.pipe(
      actionsOfType('RESOURCE_LIST_LOAD'),
      mergeMap(({ orgId }) =>
        this.resourceService.retrieveResourceList(orgId).pipe(
          filter(received => received !== null),
          map(received => {
            const sorted = received.toSorted((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0));
            const resources = sorted.flatMap(oneForEachCategory);
            void this.offlineService.setResources(resources);
            return this.resourceActions.resourceListLoaded(resources, sorted);
          }),
          whileSignedIn(this.store),
        ),
      ),
    );
}

function oneForEachCategory(received: UnprocessedResource): Resource[] {
  const resource = { ...received, formTypeIds: formTypeIdsOf(received) };
  const { resourceCategoryId: categories, resourceCategoryName } = received;
  if (typeof categories !== 'string') return [{ ...resource, resourceCategoryId: categories }];
  const ids = categories.split('|').map(Number);
  if (ids.length === 1) return [{ ...resource, resourceCategoryId: ids[0] }];
  const names = (resourceCategoryName ?? '').split(',');
  return ids.map((resourceCategoryId, index) => ({
    ...resource,
    resourceCategoryId,
    resourceCategoryName: names[index]?.trim(),
  }));
}

function formTypeIdsOf({ formTypeIds, resourceTypeId }: UnprocessedResource): Resource['formTypeIds'] {
  return resourceTypeId === Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID && typeof formTypeIds === 'string'
    ? formTypeIds.split('|').map(Number)
    : formTypeIds;
}
