import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { CustomFieldEpics } from '../equipment/custom-field-epics';
import type { Equipment } from '../equipment/equipment';
import { EquipmentActions } from '../equipment/equipment-actions';
import { EquipmentEpics } from '../equipment/equipment-epics';
import { OfflineFormEpics } from '../forms/waiting/offline-form-epics';
import { OfflineUpload } from '../forms/waiting/offline-upload';
import { LoginActions } from '../signin/login-actions';
import { device, deviceAndServer, openStore, settled } from '../../testing/stand-ins';
import { AppStore } from './app-store';

let store: AppStore;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: OfflineUpload, useValue: {} }],
  });
  store = openStore(
    TestBed.inject(OfflineFormEpics).syncFormInstancesToOfflineStorageReducer,
    TestBed.inject(EquipmentEpics).syncEquipmentToOfflineStorageReducer,
    TestBed.inject(EquipmentEpics).syncEquipmentCategoryListToOfflineStorageReducer,
    TestBed.inject(CustomFieldEpics).syncCustomFieldsToOfflineStorageReducer,
  );
});

it('keeps the stored equipment when one item comes before the list', async () => {
  const stored = [{ plantId: 1 }, { plantId: 2 }];
  device.stored['equipments'] = stored;
  store.dispatch(TestBed.inject(EquipmentActions).equipmentSavedOrLoaded({ plantId: 2 } as Equipment));
  await settled();
  expect(device.stored['equipments']).toBe(stored);
});

it('leaves empty lists behind at sign-out', () => {
  TestBed.inject(LoginActions).logout(false);
  expect(device.stored).toEqual({
    formInstances: [],
    equipments: [],
    equipmentCategoryList: [],
    customFields: [],
  });
});
