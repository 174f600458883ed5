import { TestBed } from '@angular/core/testing';
import { type Observable, of, throwError, TimeoutError } from 'rxjs';
import { expect, it } from 'vitest';
import { AppActions } from '../store/app-actions';
import { Configuration } from '../store/configuration';
import { device, deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { AppEpics } from './app-epics';

it.each<[string, Observable<unknown>]>([
  ['refuses', throwError(() => new TimeoutError())],
  ['is under maintenance', of(null)],
])('signs in with the stored constants when the server %s, and says so when there are none', async (_, reply$) => {
  server.reply$ = reply$;
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(AppEpics).loadGlobalConstants);
  const load = () => store.dispatch(TestBed.inject(AppActions).loadGlobalConstant(12));
  load();
  await settled();
  expect(store.getState().alertMessage).toBe(
    'Oops we could not load your configuration. Please close the app and restart.',
  );

  const globalConstant = { product: 'KELVO_PRO', faultReasonResourceType: 9 };
  device.stored = { globalConstant };
  load();
  await settled();
  expect(store.getState().globalConstant).toBe(globalConstant);
  expect(Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID).toBe(9);
});
