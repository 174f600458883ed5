// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { defer, firstValueFrom, ignoreElements, map, of, Subject, tap, throwError, timer } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server } from '../../testing/stand-ins';
import type { Form } from '../forms/engine/form';
import type { FormRequest } from '../forms/engine/form-actions';
import type { FormerReply } from '../services/long-list-interceptor';
import { NetworkService } from '../services/network-service';
import { PositionService } from '../services/position-service';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import { EquipmentEpics } from './equipment-epics';
import { EquipmentService } from './equipment-service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** News is asked for once the server knows who asks. */
function signIn(): void {
  const store = TestBed.inject(AppStore);
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as never);
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation: {} } } as never);
}

it.each([
  { load: 'the first', initialLoad: true, seconds: 60 },
  { load: 'a later', initialLoad: false, seconds: 10 },
])('gives $load load $seconds seconds before it says that there is no list', async ({ initialLoad, seconds }) => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(EquipmentEpics).loadEquipmentList);
  const isMissing = () => store.getState().equipmentState.isEquipmentMissing;
  TestBed.inject(EquipmentActions).loadEquipmentList(7, initialLoad);

  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
  expect(isMissing()).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  expect(isMissing()).toBe(true);
});

it('asks the server once for a list that two want at the same time, and anew for whoever comes later', async () => {
  const replies: Subject<Equipment[]>[] = [];
  server.reply$ = defer(() => (replies.push(new Subject()), replies.at(-1)!));
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  signIn();
  const received: unknown[] = [];
  const load = (isInitialLoad?: boolean) =>
    TestBed.inject(EquipmentService)
      .loadEquipment(isInitialLoad)
      .subscribe(({ value }) => received.push(value));
  const list = [{ plantId: 1, name: 'Pump', primaryIdName: 'systemId' }] as Equipment[];

  load();
  load();
  await vi.advanceTimersByTimeAsync(0);
  replies[0].next(list);
  replies[0].complete();
  await vi.advanceTimersByTimeAsync(0);
  expect(received).toEqual([list, list]);
  load(true);
  await vi.advanceTimersByTimeAsync(0);
  expect(replies).toHaveLength(2);

  // that one hangs
  await vi.advanceTimersByTimeAsync(16_000);
  load();
  await vi.advanceTimersByTimeAsync(0);
  expect(replies).toHaveLength(3);
});

it('spares a reply being read again only where the app shows what it brought', async () => {
  const formers: (FormerReply | undefined)[] = [];
  const get = (_: string, former: FormerReply) => {
    formers.push({ ...former });
    former.bytes = new Uint8Array([formers.length]);
    return timer(1000).pipe(map(() => [{ plantId: 1, name: `Pump ${formers.length}` }]));
  };
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: NetworkService, useValue: { serverUrl: '', get } }],
  });
  const store = openStore(TestBed.inject(EquipmentEpics).loadEquipmentList);
  const load = (time: number) => {
    TestBed.inject(EquipmentActions).loadEquipmentList(7);
    return vi.advanceTimersByTimeAsync(time);
  };
  await load(1000);
  const value = store.getState().equipmentState.equipment;
  // somebody gives the second one up, whose bytes are there already
  const second = TestBed.inject(EquipmentService).loadEquipment().subscribe();
  second.unsubscribe();
  await load(1000);
  const known = { value, bytes: new Uint8Array([1]) };
  expect(formers.slice(1)).toEqual([known, known]);
});

it('shows what the device has until the server answers, and keeps what was saved meanwhile', async () => {
  device.stored = { equipments: [{ plantId: 1 }, { plantId: 2, name: 'Pump' }] };
  const items$ = new Subject<unknown>();
  server.replies = {
    '/api/plants': items$,
    '/api/plants/updateSensorActive': of({ plantId: 2, name: 'Pump', sensorActive: true }),
  };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(EquipmentEpics);
  const store = openStore(epics.loadEquipmentList, epics.switchEquipmentSensor);
  signIn();
  const actions = TestBed.inject(EquipmentActions);
  const listed = () => store.getState().equipmentState.equipment;
  actions.loadEquipmentList(7, true);
  await vi.advanceTimersByTimeAsync(0);
  expect(listed()).toMatchObject([{ plantId: 1 }, { plantId: 2 }]);

  await vi.advanceTimersByTimeAsync(5000);
  actions.activateEquipmentSensor(2);
  await vi.advanceTimersByTimeAsync(0);
  items$.next([{ plantId: 2, name: 'Pump' }, { plantId: 3 }]);
  await vi.advanceTimersByTimeAsync(0);
  expect(listed()).toMatchObject([{ plantId: 2, sensorActive: true }, { plantId: 3 }]);
});

it.each([
  { register: 'that it knows', known: [{ plantId: 1 }], opened: 0, sees: [1] },
  { register: 'that it waits for, without one', known: null, opened: 9000, sees: [1, 2] },
])('opens a form with the register $register', async ({ known, opened, sees }) => {
  server.replies = { '/api/plants': timer(9000).pipe(map(() => [{ plantId: 1 }, { plantId: 2 }])) };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(EquipmentEpics);
  const seen: unknown[] = [];
  const follow: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOADED_FORM'),
      tap(() => seen.push(listed())),
      ignoreElements(),
    );
  const store = openStore(epics.loadEquipmentList, epics.loadEquipmentListForForm, follow);
  const listed = () => store.getState().equipmentState.equipment?.map(({ plantId }) => plantId);
  const actions = TestBed.inject(EquipmentActions);
  if (known) actions.equipmentListLoaded(known as Equipment[]);
  store.dispatch(actions.loadEquipmentListForForm(7, {} as Form, false, {} as FormRequest));
  await vi.advanceTimersByTimeAsync(opened);
  expect(seen).toEqual([sees]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect([seen.length, listed()]).toEqual([1, [1, 2]]);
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
  // the place where somebody last met it stays
  expect(sent).toEqual([changes, changes]);
});

it.each([
  ['was connected and only the reply is lost', 'a17', { plantId: 5, sensorId: 'a17' }],
  ['was not connected', null, 'Unknown sensor'],
  ['sits elsewhere, and the item has another one', 'B2', 'Unknown sensor'],
])('says so when a sensor %s', async (_, sensorId, outcome) => {
  server.replies = {
    '/api/sensorAdmin/addSensor': throwError(() => 'Unknown sensor'),
    '/api/plants': of([{ plantId: 5, sensorId }]),
  };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  const added = firstValueFrom(TestBed.inject(EquipmentService).addSensor('A17', '', 5)).catch(failure => failure);
  await vi.advanceTimersByTimeAsync(0);
  expect(await added).toEqual(typeof outcome === 'string' ? outcome : expect.objectContaining(outcome));
});

it.each([
  { holds: 'A17', requests: ['/api/plants?id=5', '/api/plants?fromMobile=1'] },
  { holds: 'B2', requests: ['/api/plants?id=5'] },
])('removes the sensor A17 from an item that holds $holds by now only if that is it', async ({ holds, requests }) => {
  server.replies = { '/api/plants': of([{ plantId: 5, sensorId: holds }]) };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  const item = { plantId: 5, sensorId: 'A17' } as Equipment;
  TestBed.inject(EquipmentService)
    .removeSensor(item)
    .subscribe({ error: () => undefined });
  await vi.advanceTimersByTimeAsync(0);
  expect(server.requests.slice(0, 2)).toEqual(requests);
});
