import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, type Mock, vi } from 'vitest';
import type { Site } from '../../sites/site';
import { SiteActions } from '../../sites/site-actions';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { device, deviceAndServer, openStore, setOnline, settled } from '../../../testing/stand-ins';
import type { FormInstance } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { OfflineFormEpics } from './offline-form-epics';
import { OfflineUpload } from './offline-upload';

const harbour = { siteId: 1 } as Site;
const depot = { siteId: 2 } as Site;
const today = String(Date.now());
const instance = (formInstanceId: number, isComplete: boolean): FormInstance => ({
  formInstanceId,
  localId: formInstanceId,
  formId: 6,
  answerDate: today,
  isComplete,
});
const day = [instance(11, false), instance(12, false)];

let store: AppStore;
let formActions: FormActions;
let upload: Mock<OfflineUpload['upload']>;

beforeEach(() => {
  device.stored = { formInstances: day };
  upload = vi.fn();
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: OfflineUpload, useValue: { upload } }],
  });
  const epics = TestBed.inject(OfflineFormEpics);
  formActions = TestBed.inject(FormActions);
  store = openStore(epics.uploadOfflineData, epics.syncFormInstancesToOfflineStorageReducer);
  store.dispatch(TestBed.inject(SiteActions).siteSelected(harbour));
});

const selectSite = (site: Site) => TestBed.inject(SiteActions).selectSite(site);
const listLoaded = (formInstances: FormInstance[], goneInstances: FormInstance[] = []) =>
  formActions.formInstanceListLoaded(formInstances, false, [], goneInstances);

it('keeps the forms of the day on the device while there is no network', async () => {
  setOnline(false);
  selectSite(harbour);
  formActions.formInstanceListLoaded([day[0]], true);
  selectSite(depot);
  await settled();
  expect(device.stored['formInstances']).toBe(day);
});

it('adds what is saved without a network to the forms on the device', async () => {
  setOnline(false);
  store.dispatch(formActions.formInstanceSaved(instance(12, true)));
  store.dispatch(formActions.formInstanceSaved(instance(13, true)));
  await settled();
  expect(device.stored['formInstances']).toEqual([day[0], instance(12, true), instance(13, true)]);
});

it('adds what is saved while the forms of the site load to those on the device', async () => {
  setOnline(true);
  selectSite(harbour);
  store.dispatch(formActions.formInstanceSaved(instance(12, true)));
  await settled();
  expect(device.stored['formInstances']).toEqual([day[0], instance(12, true)]);
  listLoaded([instance(14, true)]);
  store.dispatch(formActions.formInstanceSaved(instance(15, true)));
  await settled();
  expect(device.stored['formInstances']).toEqual([day[0], ...[12, 14, 15].map(id => instance(id, true))]);
});

it('keeps the forms of the selected site on the device, forgets them with the site, and before that those that are gone', async () => {
  setOnline(true);
  selectSite(harbour);
  formActions.formInstanceListLoaded(day, true);
  await settled();
  expect(device.stored['formInstances']).toBe(day);
  listLoaded([instance(14, true)], [day[1]]);
  await settled();
  expect(device.stored['formInstances']).toEqual([day[0], instance(14, true)]);
  selectSite(depot);
  await settled();
  expect(device.stored['formInstances']).toEqual([]);
});

it.each([
  ['all', undefined, false, 2, '2 form(s) have been uploaded to the server.'],
  ['one', { ...instance(12, true), formName: 'Delivery' }, false, 1, 'Delivery is uploaded'],
  ['one in vain', instance(12, true), false, 0, expect.stringContaining('will try again later')],
  ['none, quietly,', undefined, true, 0, null],
])('uploads %s of the forms that wait, and goes on counting the others', async (_, wanted, isQuiet, count, message) => {
  const actions = TestBed.inject(AppActions);
  const waiting = [instance(13, true)];
  actions.setOfflineData(waiting);
  upload.mockResolvedValue(count);
  actions.uploadOfflineData(wanted, isQuiet);
  actions.uploadOfflineData();
  expect(store.getState().offlineUploadInProgress).toBe(true);
  await settled();
  expect(upload.mock.calls).toEqual([[wanted, isQuiet]]);
  expect(store.getState()).toMatchObject({
    toastMessage: message,
    offlineState: waiting,
    offlineUploadInProgress: false,
  });
});
