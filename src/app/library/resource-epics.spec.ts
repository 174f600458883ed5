// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, NEVER, of } from 'rxjs';
import { expect, it } from 'vitest';
import { OfflineServiceProvider } from '../services/offline-service';
import type { Action } from '../store/action';
import { ActionStream } from '../store/actions-of-type';
import { AppStore } from '../store/app-store';
import { rootReducer } from '../store/root-reducer';
import { ResourceEpics } from './resource-epics';
import { ResourceService } from './resource-service';

it('lists a resource once in each of its categories, and a list from the device as it was', async () => {
  let received: unknown = [
    { resourceId: 1, resourceTypeId: 1, name: 'plan', resourceCategoryId: '3|7', resourceCategoryName: 'Safety, Site' },
    { resourceId: 2, resourceTypeId: 6, name: 'Repaired', resourceCategoryId: '4', formTypeIds: '4|9' },
    { resourceId: 3, resourceTypeId: 1, name: 'Map', resourceCategoryId: null, formTypeIds: '4|9' },
  ];
  TestBed.configureTestingModule({
    providers: [
      { provide: ResourceService, useValue: { retrieveResourceList: () => of(received) } },
      { provide: OfflineServiceProvider, useValue: { setResources: (resources: unknown) => (received = resources) } },
    ],
  });
  TestBed.inject(AppStore).open(rootReducer, () => NEVER);
  const load = () => {
    const action$ = new ActionStream();
    const loaded = firstValueFrom(TestBed.inject(ResourceEpics).loadResourceList(action$, NEVER));
    action$.next({ type: 'RESOURCE_LIST_LOAD', orgId: 7 } as Action);
    return loaded;
  };

  const resourceList = [
    { resourceId: 3, resourceCategoryId: null, formTypeIds: '4|9' },
    { resourceId: 2, resourceCategoryId: 4, formTypeIds: [4, 9] },
    { resourceId: 1, resourceCategoryId: 3, resourceCategoryName: 'Safety' },
    { resourceId: 1, resourceCategoryId: 7, resourceCategoryName: 'Site' },
  ];
  const unprocessedResources = [{ resourceId: 3 }, { resourceId: 2 }, { resourceId: 1, resourceCategoryId: '3|7' }];
  expect(await load()).toMatchObject({ resourceList, unprocessedResources });
  expect(await load()).toMatchObject({ resourceList });
});
