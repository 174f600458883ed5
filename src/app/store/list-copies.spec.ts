import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { CustomFieldEpics } from '../equipment/custom-field-epics';
import { EquipmentEpics } from '../equipment/equipment-epics';
import { OfflineFormEpics } from '../forms/waiting/offline-form-epics';
import { OfflineUpload } from '../forms/waiting/offline-upload';
import { KeyValueStore } from '../services/key-value-store';
import { NetworkService } from '../services/network-service';
import { LoginActions } from '../signin/login-actions';
import { TasksActions } from '../tasks/tasks-actions';
import { TasksEpics } from '../tasks/tasks-epics';
import type { Action } from './action';
import { AppStore } from './app-store';
import { combineEpics } from './combine-epics';
import { rootReducer } from './root-reducer';

let stored: Record<string, unknown>;
let store: AppStore;

beforeEach(() => {
  stored = {};
  const keyValueStore = {
    get: async (key: string) => stored[key] ?? null,
    set: async (key: string, value: unknown) => void (stored[key] = value),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: KeyValueStore, useValue: keyValueStore },
      { provide: NetworkService, useValue: {} },
      { provide: OfflineUpload, useValue: {} },
    ],
  });
  store = TestBed.inject(AppStore);
  store.open(
    rootReducer,
    combineEpics([
      TestBed.inject(OfflineFormEpics).syncFormInstancesToOfflineStorageReducer,
      TestBed.inject(EquipmentEpics).syncEquipmentToOfflineStorageReducer,
      TestBed.inject(EquipmentEpics).syncEquipmentCategoryListToOfflineStorageReducer,
      TestBed.inject(CustomFieldEpics).syncCustomFieldsToOfflineStorageReducer,
      TestBed.inject(TasksEpics).syncTasksToOfflineStorageReducer,
    ]),
  );
});

it('keeps the stored tasks when one is saved after the others could not be loaded', async () => {
  stored['taskList'] = [{ bulletinId: 1 }, { bulletinId: 2 }];
  store.dispatch(TestBed.inject(TasksActions).tasksLoadError('Timeout has occurred'));
  const task = { bulletinId: 2, message: 'Fence the crane' };
  store.dispatch({ type: 'TASK_SAVED_OR_LOADED', task } as Action);
  await new Promise(resolve => setTimeout(resolve));
  expect(stored['taskList']).toEqual([{ bulletinId: 1 }, task]);
});

it('leaves empty lists behind at sign-out', () => {
  TestBed.inject(LoginActions).logout(false);
  expect(stored).toEqual({
    formInstances: [],
    equipments: [],
    equipmentCategoryList: [],
    customFields: [],
    taskList: [],
  });
});
