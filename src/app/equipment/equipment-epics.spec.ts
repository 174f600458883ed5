// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { defer, firstValueFrom, of, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server } from '../../testing/stand-ins';
import { NetworkService } from '../services/network-service';
import { PositionService } from '../services/position-service';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import { EquipmentEpics } from './equipment-epics';
import { EquipmentService } from './equipment-service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  { load: 'the first', initialLoad: true, seconds: 60 },
  { load: 'a later', initialLoad: false, seconds: 10 },
])('gives $load load $seconds seconds before it takes the list on the device', async ({ initialLoad, seconds }) => {
  device.stored = { equipments: [{ plantId: 1 }] };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(EquipmentEpics).loadEquipmentList);
  const listed = () => store.getState().equipmentState.equipment;
  TestBed.inject(EquipmentActions).loadEquipmentList(7, initialLoad);

  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
  expect(listed()).toBeNull();
  await vi.advanceTimersByTimeAsync(1);
  expect(listed()).toMatchObject([{ plantId: 1, primaryIdName: 'systemId' }]);
});

it('asks the server once for a list that two want at the same time, and anew for whoever comes later', async () => {
  const replies: Subject<Equipment[]>[] = [];
  server.reply$ = defer(() => (replies.push(new Subject()), replies.at(-1)!));
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  const received: unknown[] = [];
  const load = (isInitialLoad?: boolean) =>
    TestBed.inject(EquipmentService)
      .loadEquipment(isInitialLoad)
      .subscribe(list => received.push(list));
  const list = [{ plantId: 1, name: 'Pump' }] as Equipment[];

  load();
  load();
  replies[0].next(list);
  replies[0].complete();
  await vi.advanceTimersByTimeAsync(0);
  load(true);
  expect(received).toEqual([list, list]);
  expect(replies).toHaveLength(2);

  // that one hangs
  await vi.advanceTimersByTimeAsync(16_000);
  load();
  expect(replies).toHaveLength(3);
});

it('shows what the device has until the server answers, and nothing old after that', async () => {
  device.stored = { equipments: [{ plantId: 1 }], equipmentCategoryList: [{ plantCategoryId: 3 }] };
  const items$ = new Subject<unknown>();
  server.replies = { '/api/plants': items$, '/api/plantCategories': of([{ plantCategoryId: 4 }]) };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(EquipmentEpics);
  const store = openStore(
    epics.loadEquipmentList,
    epics.showStoredEquipment,
    epics.loadEquipmentCategoryList,
    epics.showStoredCategories,
  );
  TestBed.inject(EquipmentActions).loadEquipmentList(7);
  TestBed.inject(EquipmentActions).loadEquipmentCategoryList();
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getState().equipmentState.equipment).toMatchObject([{ plantId: 1 }]);
  expect(store.getState().equipmentState.equipmentCategories).toMatchObject([{ plantCategoryId: 4 }]);
  items$.next([{ plantId: 2 }]);
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getState().equipmentState.equipment).toMatchObject([{ plantId: 2 }]);
});

it.each([
  { then: 'the item as the server has it', reply: [{ plantId: 5, name: 'Pump 2' }], edited: 'Pump 2', failure: null },
  { then: 'why there is none', reply: [], edited: undefined, failure: 'Could not load equipment item' },
])('opens an item and shows $then', async ({ reply, edited, failure }) => {
  server.reply$ = of(reply);
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(EquipmentEpics).loadEquipmentItem);
  TestBed.inject(EquipmentActions).editEquipment({ plantId: 5, name: 'Pump', organisationId: 7 } as Equipment);
  await vi.advanceTimersByTimeAsync(0);
  expect(server.requests).toEqual(['/api/plants?id=5']);
  expect(store.getState().equipmentState.editedEquipment?.name).toBe(edited);
  expect(store.getState().toastMessage).toBe(failure);
});

it('saves an item, wherever that may be', async () => {
  const sent: unknown[] = [];
  const post = (_: string, body: object) => of((sent.push(body), { ...body, name: 'Pump' }));
  const getPosition = vi.fn().mockResolvedValueOnce(null).mockRejectedValueOnce(new Error('No permission'));
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: NetworkService, useValue: { serverUrl: '', post } },
      { provide: PositionService, useValue: { getPosition } },
    ],
  });
  openStore();
  const changes = { plantId: 5, serialNumber: 'P-1' };
  const save = () => firstValueFrom(TestBed.inject(EquipmentService).saveEquipmentItem(changes));
  expect(await save()).toMatchObject({ plantId: 5, name: 'Pump' });
  await save();
  expect(sent).toEqual([expect.objectContaining({ ...changes, latitude: null, longitude: null }), changes]);
});
