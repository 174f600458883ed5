import { TestBed } from '@angular/core/testing';
import { type Observable, of, throwError, TimeoutError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { LoginActions } from '../signin/login-actions';
import type { Site } from '../sites/site';
import { SiteActions } from '../sites/site-actions';
import type { Action } from '../store/action';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { combineEpics } from '../store/combine-epics';
import { Configuration } from '../store/configuration';
import { rootReducer } from '../store/root-reducer';
import { TasksActions } from '../tasks/tasks-actions';
import { AppEpics } from './app-epics';
import { KeyValueStore } from './key-value-store';
import { NetworkService } from './network-service';
import { OfflineServiceProvider } from './offline-service';

const harbour = { siteId: 1 } as Site;
const depot = { siteId: 2 } as Site;
const instance = (formInstanceId: number, isComplete: boolean) => ({ formInstanceId, isComplete }) as FormInstance;
const day = [instance(11, false), instance(12, false)];

const settled = () => new Promise(resolve => setTimeout(resolve));

let stored: Record<string, unknown>;
let reply$: Observable<unknown>;
let store: AppStore;
let formActions: FormActions;

const setOnline = (isOnline: boolean) =>
  TestBed.inject(AppActions).setNetworkConnectionType('wifi', isOnline, false, null);

beforeEach(() => {
  stored = { formInstances: day };
  const keyValueStore = {
    get: async (key: string) => stored[key] ?? null,
    set: async (key: string, value: unknown) => void (stored[key] = value),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: KeyValueStore, useValue: keyValueStore },
      { provide: NetworkService, useValue: { serverUrl: 'https://server.example', get: () => reply$ } },
    ],
  });
  const epics = TestBed.inject(AppEpics);
  formActions = TestBed.inject(FormActions);
  store = TestBed.inject(AppStore);
  store.open(
    rootReducer,
    combineEpics([
      epics.uploadOfflineData,
      epics.loadGlobalConstants,
      epics.syncFormInstancesToOfflineStorageReducer,
      epics.syncEquipmentToOfflineStorageReducer,
      epics.syncEquipmentCategoryListToOfflineStorageReducer,
      epics.syncCustomFieldsToOfflineStorageReducer,
      epics.syncTasksToOfflineStorageReducer,
    ]),
  );
  store.dispatch(TestBed.inject(SiteActions).siteSelected(harbour));
});

const selectSite = (site: Site) => TestBed.inject(SiteActions).selectSite(site);
const listLoaded = (formInstances: FormInstance[]) =>
  formActions.formInstanceListLoaded(formInstances, false, [], '2026-03-02', 1, harbour);

it('keeps the forms of the day on the device while there is no network', async () => {
  setOnline(false);
  selectSite(harbour);
  listLoaded([day[0]]);
  selectSite(depot);
  await settled();
  expect(stored['formInstances']).toBe(day);
});

it('adds what is saved without a network to the forms on the device', async () => {
  setOnline(false);
  store.dispatch(formActions.formInstanceSaved(instance(12, true)));
  store.dispatch(formActions.formInstanceSaved(instance(13, true)));
  await settled();
  expect(stored['formInstances']).toEqual([day[0], instance(12, true), instance(13, true)]);
});

it('adds what is saved while the forms of the site load to those on the device', async () => {
  setOnline(true);
  selectSite(harbour);
  store.dispatch(formActions.formInstanceSaved(instance(12, true)));
  await settled();
  expect(stored['formInstances']).toEqual([day[0], instance(12, true)]);
  listLoaded([instance(14, true)]);
  store.dispatch(formActions.formInstanceSaved(instance(15, true)));
  await settled();
  expect(stored['formInstances']).toEqual([instance(12, true), instance(14, true), instance(15, true)]);
});

it('keeps the forms of the selected site on the device, and forgets them with the site', async () => {
  setOnline(true);
  selectSite(harbour);
  expect(stored['formInstances']).toBe(day);
  listLoaded([instance(14, true)]);
  expect(stored['formInstances']).toEqual([instance(14, true)]);
  selectSite(depot);
  expect(stored['formInstances']).toEqual([]);
});

it('keeps the stored tasks when one is saved after the others could not be loaded', async () => {
  stored['taskList'] = [{ bulletinId: 1 }, { bulletinId: 2 }];
  store.dispatch(TestBed.inject(TasksActions).tasksLoadError('Timeout has occurred'));
  const task = { bulletinId: 2, message: 'Fence the crane' };
  store.dispatch({ type: 'TASK_SAVED_OR_LOADED', task } as Action);
  await settled();
  expect(stored['taskList']).toEqual([{ bulletinId: 1 }, task]);
});

it('leaves empty lists behind at sign-out', () => {
  setOnline(false);
  TestBed.inject(LoginActions).logout(false);
  expect(stored).toEqual({
    formInstances: [],
    equipments: [],
    equipmentCategoryList: [],
    customFields: [],
    taskList: [],
  });
});

it.each([
  ['refuses', () => throwError(() => new TimeoutError())],
  ['is under maintenance', () => of(null)],
])('signs in with the stored constants when the server %s, and says so when there are none', async (_, answer) => {
  setOnline(true);
  reply$ = answer();
  const load = () => store.dispatch(TestBed.inject(AppActions).loadGlobalConstant(12));
  load();
  await settled();
  expect(store.getState().alertMessage).toBe(
    'Oops we could not load your configuration. Please close the app and restart.',
  );

  stored['globalConstant'] = { product: 'KELVO_PRO', faultReasonResourceType: 9 };
  load();
  await settled();
  expect(store.getState().globalConstant).toBe(stored['globalConstant']);
  expect(Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID).toBe(9);
});

it.each([
  ['all', undefined, 2, '2 form(s) have been uploaded to the server.'],
  ['one', { ...instance(12, true), formName: 'Delivery' }, 1, 'Delivery is uploaded'],
  ['one in vain', instance(12, true), 0, expect.stringContaining('will try again later')],
])('uploads %s of the forms that wait, and goes on counting the others', async (_, wanted, count, message) => {
  const actions = TestBed.inject(AppActions);
  const waiting = [instance(13, true)];
  actions.setOfflineData(waiting);
  const offlineService = TestBed.inject(OfflineServiceProvider);
  const upload = vi.spyOn(offlineService, 'uploadOfflineData').mockResolvedValue(count);
  vi.spyOn(offlineService, 'getFormInstanceUpdates').mockImplementation(
    async () => actions.setOfflineData(waiting).offlineDataList,
  );
  actions.uploadOfflineData(wanted);
  actions.uploadOfflineData();
  expect(store.getState().offlineUploadInProgress).toBe(true);
  await settled();
  expect(upload.mock.calls).toEqual([[wanted]]);
  expect(store.getState()).toMatchObject({
    toastMessage: message,
    offlineState: waiting,
    offlineUploadInProgress: false,
  });
});
