import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import { type Known, ServerOrDevice } from './server-or-device';

const held = [{ supplierId: 1, name: 'Fern' }];
const news = [...held, { supplierId: 2, name: 'Kauri' }];
const path = '/api/suppliers';
let seen: Known<unknown>[];

beforeEach(() => {
  seen = [];
  device.stored = { suppliers: held };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore();
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as never);
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation: {} } } as never);
});

async function follow(isShown = false): Promise<void> {
  TestBed.inject(ServerOrDevice)
    .follow('suppliers', path, { isShown })
    .subscribe(known => seen.push(known));
  await settled();
}

it('shows what the device holds at once, and keeps what the server says later', async () => {
  const late$ = new Subject();
  server.reply$ = late$;
  await follow();
  expect(seen).toEqual([{ value: held, isCopy: true }]);
  late$.next(news);
  await settled();
  expect(seen[1]).toEqual({ value: news, isCopy: false });
  expect(device.stored['suppliers']).toEqual(news);
});

it('draws and writes nothing anew when the server has no news', async () => {
  server.reply$ = of(structuredClone(held));
  await follow();
  expect(seen[1].value).toBe(seen[0].value);
  expect(device.stored['suppliers']).toBe(held);
});

it('asks again once the server can be reached, and says nothing of failures', async () => {
  setOnline(false);
  await follow();
  expect(server.requests).toEqual([]);
  server.reply$ = throwError(() => new HttpErrorResponse({ status: 500 }));
  setOnline(true);
  await settled();
  expect(seen).toHaveLength(1);
  setOnline(false);
  server.reply$ = of(news);
  setOnline(true);
  await settled();
  expect(seen[1].value).toEqual(news);
});

it.each([
  ['holds nothing', {}, false],
  ['held nothing the last time', { suppliers: [] }, false],
  ['is out of date already', { suppliers: held }, true],
])('waits for the server when the device %s', async (_, stored, isShown) => {
  device.stored = stored;
  server.reply$ = of(news);
  await follow(isShown);
  expect(seen).toEqual([{ value: news, isCopy: false }]);
});
