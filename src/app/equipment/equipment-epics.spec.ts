// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { NEVER, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import type { Action } from '../store/action';
import { ActionStream } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { rootReducer } from '../store/root-reducer';
import type { Equipment } from './equipment';
import { EquipmentEpics } from './equipment-epics';
import { EquipmentService } from './equipment-service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  { load: 'the first', initialLoad: true, seconds: 60 },
  { load: 'a later', initialLoad: false, seconds: 10 },
])('gives $load load $seconds seconds before it takes the list on the device', async ({ initialLoad, seconds }) => {
  TestBed.configureTestingModule({
    providers: [
      { provide: NetworkService, useValue: { get: () => NEVER } },
      { provide: OfflineServiceProvider, useValue: { getEquipments: async () => [{ plantId: 1 }] } },
    ],
  });
  TestBed.inject(AppStore).open(rootReducer, () => NEVER);
  TestBed.inject(AppActions).setNetworkConnectionType('wifi', true, false, null);
  const emitted: Action[] = [];
  const action$ = new ActionStream();
  TestBed.inject(EquipmentEpics)
    .loadEquipmentList(action$, NEVER)
    .subscribe(action => emitted.push(action));
  action$.next({ type: 'EQUIPMENT_LIST_LOAD', organisationId: 7, initialLoad } as Action);

  await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
  expect(emitted).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(emitted).toEqual([{ type: 'EQUIPMENT_LIST_LOADED', equipments: [{ plantId: 1, primaryIdName: 'systemId' }] }]);
});

it('asks the server once for a list that two want at the same time, and anew for whoever comes later', async () => {
  const replies: Subject<Equipment[]>[] = [];
  const get = () => (replies.push(new Subject()), replies.at(-1));
  TestBed.configureTestingModule({ providers: [{ provide: NetworkService, useValue: { get } }] });
  TestBed.inject(AppStore).open(rootReducer, () => NEVER);
  TestBed.inject(AppActions).setNetworkConnectionType('wifi', true, false, null);
  const received: unknown[] = [];
  const load = () =>
    TestBed.inject(EquipmentService)
      .loadEquipment()
      .subscribe(list => received.push(list));
  const list = [{ plantId: 1, name: 'Pump' }] as Equipment[];

  load();
  load();
  replies[0].next(list);
  replies[0].complete();
  await vi.advanceTimersByTimeAsync(0);
  load();
  expect(received).toEqual([list, list]);
  expect(replies).toHaveLength(2);
});
