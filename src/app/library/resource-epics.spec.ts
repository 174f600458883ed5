// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import type { AppStore } from '../store/app-store';
import type { Resource } from './resource';
import { ResourceActions } from './resource-actions';
import { ResourceEpics } from './resource-epics';

let store: AppStore;
let actions: ResourceActions;
const library = () => store.getState().resourceState;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(ResourceEpics);
  store = openStore(epics.loadResourceList, epics.loadResourceAttachments, epics.searchDrovexProducts);
  actions = TestBed.inject(ResourceActions);
});

it('lists a resource once in each of its categories, and a list from the device as it was', async () => {
  server.reply$ = of([
    { resourceId: 1, resourceTypeId: 1, name: 'plan', resourceCategoryId: '3|7', resourceCategoryName: 'Safety, Site' },
    { resourceId: 2, resourceTypeId: 6, name: 'Repaired', resourceCategoryId: '4', formTypeIds: '4|9' },
    { resourceId: 3, resourceTypeId: 1, name: 'Map', resourceCategoryId: null, formTypeIds: '4|9' },
  ]);
  const load = async () => {
    actions.loadResourceList(7);
    await settled();
    return library();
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

it('leaves the library that the device holds as it is when the server has no news of it', async () => {
  const plan = { resourceId: 1, resourceTypeId: 1, name: 'Plan' };
  device.stored = {
    resources: [
      { ...plan, resourceCategoryId: 3, resourceCategoryName: 'Safety' },
      { ...plan, resourceCategoryId: 7, resourceCategoryName: 'Site' },
    ],
  };
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as { type: string });
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation: {} } } as { type: string });
  const late$ = new Subject();
  server.replies['/api/resources'] = late$;
  actions.loadResourceList(7);
  await settled();
  store.dispatch(actions.resourceAttachmentsLoaded([], plan as Resource));
  const shown = library();
  expect(shown.resourceList).toHaveLength(2);
  late$.next([{ ...plan, resourceCategoryId: '3|7', resourceCategoryName: 'Safety,Site' }]);
  await settled();
  expect(library()).toBe(shown);
});

it('adds the files to what was selected, and says when they did not come', async () => {
  const file = { attachmentId: 5, fileName: 'plan.pdf' };
  const select = async (resource: Partial<Resource>) => {
    actions.selectResource(resource as Resource);
    await settled();
    return library().selectedResource?.attachments;
  };

  expect(await select({ resourceId: 1, attachments: null })).toBeUndefined();
  server.reply$ = of([file]);
  expect(await select({ resourceId: 1 })).toEqual([file]);
  server.reply$ = throwError(() => new Error('no reply'));
  expect(await select({ resourceId: 2 })).toBeNull();
  expect(await select({ resourceId: 1, attachments: [file] as Resource['attachments'] })).toEqual([file]);
});

it("finds the department's articles in the customer's catalogue", async () => {
  const organisationDetails = { organisation: { organisationId: 7 } };
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails } as { type: string });
  const articleList = [
    {
      article: { id: 'A1', name: 'Salmon' },
      department: { id: 'D7' },
      subDepertment: { name: 'Fresh' },
      regularVendor: { id: 'V3', name: 'Southern' },
      barcode: '940',
    },
    { article: { id: 'A2', name: 'Butter' }, department: { id: 'D7' } },
    { article: { id: 'A3', name: 'Soap' }, department: { id: 'D1' } },
    { article: { id: 'A4', name: 'Nowhere' } },
    null,
  ];
  const catalogue = vi.spyOn(globalThis, 'fetch');
  const search = async (password: string | null) => {
    actions.searchForDrovanProduct('https://shop.example/articles', 'S 1', 'fish & chips', 'D7', 'Zoë', password);
    await settled();
    return library();
  };

  catalogue.mockResolvedValue(Response.json({ OZT_Resp: { articleList } }));
  expect(await search('pass')).toMatchObject({
    searching: false,
    message: null,
    lastDrovanProductSearchResult: [
      { resourceId: 0, resourceTypeId: 2, name: 'Southern Salmon 940', description: 'Fresh|D7|V3', externalId: 'A1' },
      { name: 'Butter', description: '|D7' },
    ],
  });
  const [url, request] = catalogue.mock.lastCall!;
  expect(url).toBe('https://shop.example/articles?articleDescription=fish%20%26%20chips&drovanSite=S%201');
  expect(new Headers(request?.headers).get('Authorization')).toBe(
    `Basic ${Buffer.from('Zoë:pass').toString('base64')}`,
  );

  catalogue.mockResolvedValue(new Response('Please sign in', { status: 401 }));
  const message = 'Search Error (check you are on a Drovan network)';
  expect(await search('wrong')).toMatchObject({ searching: false, message, lastDrovanProductSearchResult: null });
  catalogue.mockClear();
  expect((await search(null)).lastDrovanProductSearchResult).toEqual([]);
  expect(catalogue).not.toHaveBeenCalled();
});
