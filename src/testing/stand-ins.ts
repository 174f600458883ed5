import { DestroyRef, inject, type Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, type Observable } from 'rxjs';
import { beforeEach } from 'vitest';
import { KeyValueStore } from '../app/services/key-value-store';
import { NetworkService } from '../app/services/network-service';
import { SecureStore } from '../app/services/secure-store';
import { AppActions, type NetworkConnectionType } from '../app/store/app-actions';
import { AppStore, type Epic } from '../app/store/app-store';
import { combineEpics } from '../app/store/combine-epics';
import { rootReducer } from '../app/shell/root-reducer';

/** What the app keeps on the device, by key. */
export const device = { stored: {} as Record<string, unknown> };

/** The organisation's server, which says nothing until a test lets it. */
export const server = {
  /** By path. */
  replies: {} as Record<string, Observable<unknown>>,
  /** To every other request. */
  reply$: NEVER as Observable<unknown>,
  /** Each with its path and query. */
  requests: [] as string[],
};

// whoever imports this begins each test with an empty device and a silent server
beforeEach(() => {
  device.stored = {};
  Object.assign(server, { replies: {}, reply$: NEVER, requests: [] });
});

function openDevice() {
  const app = inject(DestroyRef);
  return {
    get: async (key: string) => device.stored[key] ?? null,
    // what the app of an earlier test has still to write is not for this one
    set: async (key: string, value: unknown) => void (app.destroyed || (device.stored[key] = value)),
    remove: async (key: string) => void delete device.stored[key],
    flush: async () => undefined,
  };
}

const serverUrl = 'https://server.example';
const { isOrganisationServer } = NetworkService.prototype;

function ask(url: string): Observable<unknown> {
  const request = url.slice(serverUrl.length);
  server.requests.push(request);
  return server.replies[request.split('?')[0]] ?? server.reply$;
}

/** Connects the app with the two. */
export const deviceAndServer: Provider[] = [
  { provide: KeyValueStore, useFactory: openDevice },
  { provide: SecureStore, useFactory: openDevice },
  { provide: NetworkService, useValue: { serverUrl, isOrganisationServer, get: ask, post: ask, postFile: ask } },
];

/** The app's store, online and with the handlers that a test tries. */
export function openStore(...epics: Epic[]): AppStore {
  const store = TestBed.inject(AppStore);
  store.open(rootReducer, combineEpics(epics));
  setOnline(true);
  return store;
}

/** A store whose state nothing changes but the test, with as much of it as the test needs. */
export function holdState(state: object, ...epics: Epic[]): AppStore {
  const store = TestBed.inject(AppStore);
  store.open(() => state as ReturnType<AppStore['getState']>, combineEpics(epics));
  return store;
}

export function setOnline(isOnline: boolean, connectionType: NetworkConnectionType = 'wifi'): void {
  TestBed.inject(AppActions).setNetworkConnectionType(connectionType, isOnline, false, null);
}

/** Once everything has happened that waits for nothing. */
export const settled = () => new Promise(resolve => setTimeout(resolve));
