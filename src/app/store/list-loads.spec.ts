// @vitest-environment happy-dom
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of, Subject, throwError } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { BulletinActions } from '../bulletins/bulletin-actions';
import { BulletinEpics } from '../bulletins/bulletin-epics';
import { CustomFieldActions } from '../equipment/custom-field-actions';
import { CustomFieldEpics } from '../equipment/custom-field-epics';
import { EquipmentActions } from '../equipment/equipment-actions';
import { EquipmentEpics } from '../equipment/equipment-epics';
import { ResourceActions } from '../library/resource-actions';
import { ResourceEpics } from '../library/resource-epics';
import { StaffActions } from '../people/staff-actions';
import { StaffEpics } from '../people/staff-epics';
import { SupplierActions } from '../people/supplier-actions';
import { SupplierEpics } from '../people/supplier-epics';
import { FormReportActions } from '../reports/form-report-actions';
import { FormReportEpics } from '../reports/form-report-epics';
import { TasksActions } from '../tasks/tasks-actions';
import { TasksEpics } from '../tasks/tasks-epics';
import { FormSaving } from '../forms/engine/form-saving';
import { PopUpService } from '../services/pop-up-service';
import { HazardActions } from '../work/hazard-actions';
import { HazardEpics } from '../work/hazard-epics';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import type { AppState } from './app-state';
import { AppStore } from './app-store';

let store: AppStore;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      // for saves, of which there are none here
      { provide: FormSaving, useValue: {} },
      { provide: PopUpService, useValue: {} },
    ],
  });
  store = openStore(
    TestBed.inject(BulletinEpics).loadBulletins,
    TestBed.inject(TasksEpics).loadTasks,
    TestBed.inject(FormReportEpics).loadFormReportList,
    TestBed.inject(HazardEpics).loadHazardBoard,
    TestBed.inject(StaffEpics).loadStaffList,
    TestBed.inject(SupplierEpics).loadSupplierList,
    TestBed.inject(ResourceEpics).loadResourceList,
    TestBed.inject(EquipmentEpics).loadEquipmentList,
    TestBed.inject(EquipmentEpics).loadEquipmentCategoryList,
    TestBed.inject(EquipmentEpics).loadEquipmentSequenceList,
    TestBed.inject(CustomFieldEpics).loadCustomFields,
  );
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 8 } } as { type: string });
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u8' } } as { type: string });
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation: {} } } as { type: string });
});

describe.each([
  {
    list: 'messages',
    load: () => TestBed.inject(BulletinActions).loadBulletins(7, 0),
    url: '/api/bulletins?organisationId=7',
    key: 'bulletins',
    copy: [{ bulletinId: 1, message: 'From the device' }],
    held: ({ bulletinState }: AppState) => bulletinState.bulletins,
  },
  {
    list: 'tasks',
    load: () => TestBed.inject(TasksActions).loadTasks(),
    url: '/api/tasks?includeResourceReferences=true&includeAttachments=true',
    key: 'taskList',
    copy: [{ bulletinId: 2, message: 'From the device' }],
    held: ({ tasksState }: AppState) => tasksState.tasksList,
  },
  {
    list: 'form reports',
    load: () => TestBed.inject(FormReportActions).loadFormReportList(7, 8),
    url: '/api/formReports?organisationId=7&userId=8',
    key: 'reportList',
    copy: [{ formReportId: 3, reportDetail: { formId: 30, selectedQuestions: [] } }],
    held: ({ formReportState }: AppState) => formReportState.formReportList,
  },
  {
    list: 'hazard board',
    load: () => TestBed.inject(HazardActions).hazardBoardLoad(9),
    url: '/api/formInstances/loadHazardBoard?siteId=9',
    key: 'hazardBoard',
    copy: { siteId: 9, formId: 1, formInstanceId: 4, answers: [] },
    held: ({ hazardState }: AppState) => hazardState.hazardBoard,
  },
  {
    list: 'staff',
    load: () => TestBed.inject(StaffActions).loadStaffList(7),
    url: '/api/staffs?organisationId=7',
    key: 'staffs',
    copy: [{ staffId: 5, firstName: 'Ana', engagementObject: null }],
    held: ({ staffState }: AppState) => staffState.staffList,
  },
  {
    list: 'suppliers',
    load: () => TestBed.inject(SupplierActions).loadSupplierList(7),
    url: '/api/suppliers?organisationId=7',
    key: 'suppliers',
    copy: [{ supplierId: 6 }],
    held: ({ supplierState }: AppState) => supplierState.supplierList,
  },
  {
    list: 'resources',
    load: () => TestBed.inject(ResourceActions).loadResourceList(7),
    url: '/api/resources?v=2&organisationId=7&fromMobile=1',
    key: 'resources',
    copy: [{ resourceId: 7, resourceCategoryId: 2 }],
    held: ({ resourceState }: AppState) => resourceState.resourceList,
  },
  {
    list: 'equipment items',
    load: () => TestBed.inject(EquipmentActions).loadEquipmentList(7),
    url: '/api/plants',
    key: 'equipments',
    copy: [{ plantId: 8 }],
    held: ({ equipmentState }: AppState) => equipmentState.equipment,
  },
  {
    list: 'equipment categories',
    load: () => TestBed.inject(EquipmentActions).loadEquipmentCategoryList(),
    url: '/api/plantCategories',
    key: 'equipmentCategoryList',
    copy: [{ plantCategoryId: 9 }],
    held: ({ equipmentState }: AppState) => equipmentState.equipmentCategories,
  },
  {
    list: 'equipment sequences',
    load: () => TestBed.inject(EquipmentActions).loadEquipmentSequenceList(),
    url: '/api/plantSequences?includePlants=true',
    key: 'equipmentSequenceList',
    copy: [{ plantSequenceId: 10, plants: [] }],
    held: ({ equipmentState }: AppState) => equipmentState.equipmentSequences,
  },
  {
    list: 'custom fields',
    load: () => TestBed.inject(CustomFieldActions).loadCustomFields(4),
    url: '/api/customFields?parentTypeId=4',
    key: 'customFields',
    copy: [{ customFieldId: 11, parentTypeId: 4 }],
    held: ({ customFieldState }: AppState) => customFieldState.customFields,
  },
])('$list', ({ load, url, key, copy, held }) => {
  beforeEach(() => (device.stored = { [key]: copy }));

  it('come from the device while the server is under maintenance', async () => {
    const maintained$ = new Subject<null>();
    server.reply$ = maintained$;
    load();
    await settled();
    setOnline(false);
    maintained$.next(null);
    await settled();
    expect(server.requests).toEqual([url]);
    expect(held(store.getState())).toMatchObject(copy);
    expect(device.stored[key]).toMatchObject(copy);
  });

  it('lose no more than what cannot be used', async () => {
    device.stored = {};
    server.reply$ = of(
      Array.isArray(copy) ? [null, ...copy, 'none', []] : { ...copy, answers: [null, { questionId: 5 }] },
    );
    load();
    await settled();
    const usable = Array.isArray(copy) ? copy : { ...copy, answers: [{ questionId: 5 }] };
    expect(held(store.getState())).toMatchObject(usable);
  });

  it('survive a refusal', async () => {
    server.reply$ = throwError(() => new HttpErrorResponse({ status: 500 }));
    load();
    await settled();
    expect(held(store.getState())).toMatchObject(copy);
    expect(device.stored[key]).toMatchObject(copy);
  });

  it('stay away when they arrive after their user has left', async () => {
    const late$ = new Subject<unknown>();
    server.reply$ = late$;
    load();
    store.dispatch({ type: 'USER_LOGOUT' });
    const before = held(store.getState());
    late$.next(Array.isArray(copy) ? [] : { siteId: 9, formInstanceId: 5 });
    await settled();
    expect(held(store.getState())).toBe(before);
    expect(device.stored[key]).toBe(copy);
  });
});

it("does not take another site's hazards for this one's", async () => {
  device.stored = { hazardBoard: { siteId: 1, answers: [] } };
  setOnline(false);
  TestBed.inject(HazardActions).hazardBoardLoad(2);
  await settled();
  expect(store.getState().hazardState).toMatchObject({ hazardBoard: null, isLoadingData: false });
});

it('uses a list of form reports again for an hour, unless told otherwise', async () => {
  device.stored = {};
  server.reply$ = of([
    { formReportId: 3, reportDetail: '{"formId":30}' },
    { formReportId: 4, reportDetail: '{"form' },
  ]);
  const actions = TestBed.inject(FormReportActions);
  actions.loadFormReportList(7, 8, false);
  for (const minutesAgo of [59, 61]) {
    actions.updateLastRefreshTime(Date.now() - minutesAgo * 60_000);
    actions.loadFormReportList(7, 8, false);
  }
  await settled();
  expect(server.requests).toHaveLength(2);
  // one whose definition cannot be read is still there to be deleted
  expect(store.getState().formReportState.formReportList).toMatchObject([
    { formReportId: 3, reportDetail: { formId: 30, selectedQuestions: [] } },
    { formReportId: 4, reportDetail: { formId: -1, selectedQuestions: [] } },
  ]);
});
