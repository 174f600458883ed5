import { TestBed } from '@angular/core/testing';
import { type Observable, of, throwError, TimeoutError } from 'rxjs';
import { expect, it } from 'vitest';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { rootReducer } from '../store/root-reducer';
import { AppEpics } from './app-epics';
import { KeyValueStore } from './key-value-store';
import { NetworkService } from './network-service';

const settled = () => new Promise(resolve => setTimeout(resolve));

it.each<[string, Observable<unknown>]>([
  ['refuses', throwError(() => new TimeoutError())],
  ['is under maintenance', of(null)],
])('signs in with the stored constants when the server %s, and says so when there are none', async (_, reply$) => {
  let stored: object | null = null;
  TestBed.configureTestingModule({
    providers: [
      { provide: KeyValueStore, useValue: { get: async () => stored, set: async () => undefined } },
      { provide: NetworkService, useValue: { serverUrl: 'https://server.example', get: () => reply$ } },
    ],
  });
  const store = TestBed.inject(AppStore);
  store.open(rootReducer, TestBed.inject(AppEpics).loadGlobalConstants);
  const actions = TestBed.inject(AppActions);
  actions.setNetworkConnectionType('wifi', true, false, null);
  const load = () => store.dispatch(actions.loadGlobalConstant(12));
  load();
  await settled();
  expect(store.getState().alertMessage).toBe(
    'Oops we could not load your configuration. Please close the app and restart.',
  );

  stored = { product: 'KELVO_PRO', faultReasonResourceType: 9 };
  load();
  await settled();
  expect(store.getState().globalConstant).toBe(stored);
  expect(Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID).toBe(9);
});
