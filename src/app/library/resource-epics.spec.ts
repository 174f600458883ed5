// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import { ResourceActions } from './resource-actions';
import { ResourceEpics } from './resource-epics';

it('lists a resource once in each of its categories, and a list from the device as it was', async () => {
  server.reply$ = of([
    { resourceId: 1, resourceTypeId: 1, name: 'plan', resourceCategoryId: '3|7', resourceCategoryName: 'Safety, Site' },
    { resourceId: 2, resourceTypeId: 6, name: 'Repaired', resourceCategoryId: '4', formTypeIds: '4|9' },
    { resourceId: 3, resourceTypeId: 1, name: 'Map', resourceCategoryId: null, formTypeIds: '4|9' },
  ]);
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(ResourceEpics).loadResourceList);
  const load = async () => {
    TestBed.inject(ResourceActions).loadResourceList(7);
    await settled();
    return store.getState().resourceState;
  };

  const resourceList = [
    { resourceId: 3, resourceCategoryId: null, formTypeIds: '4|9' },
    { resourceId: 2, resourceCategoryId: 4, formTypeIds: [4, 9] },
    { resourceId: 1, resourceCategoryId: 3, resourceCategoryName: 'Safety' },
    { resourceId: 1, resourceCategoryId: 7, resourceCategoryName: 'Site' },
  ];
  const unProcessedResourceList = [{ resourceId: 3 }, { resourceId: 2 }, { resourceId: 1, resourceCategoryId: '3|7' }];
  expect(await load()).toMatchObject({ resourceList, unProcessedResourceList });
  setOnline(false);
  expect(await load()).toMatchObject({ resourceList });
});
