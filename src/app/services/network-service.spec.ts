import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Network } from '@capacitor/network';
import { firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Action } from '../store/action';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { device, deviceAndServer } from '../../testing/stand-ins';
import { NetworkService } from './network-service';

vi.mock('@capacitor/network', () => ({
  Network: { addListener: vi.fn(), getStatus: vi.fn() },
}));

const maintenance = { maintenance_window_active: 'true', maintenance_window_message_mobile: 'Back at noon' };
const dispatched: Action[] = [];
let service: NetworkService;
let server: HttpTestingController;

const networkState = () => dispatched.findLast(action => action.type === 'SET_NETWORK_CONNECTION_TYPE');
const request = (path: string) => firstValueFrom(service.get(`https://prod.example${path}`));

beforeEach(async () => {
  vi.useFakeTimers();
  vi.mocked(Network.getStatus).mockResolvedValue({ connected: true, connectionType: 'wifi' });
  dispatched.length = 0;
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      {
        provide: APP_ENVIRONMENT,
        useValue: { testUrl: 'https://test.example', demoUrl: 'https://demo.example', prodUrl: 'https://prod.example' },
      },
      { provide: AppStore, useValue: { dispatch: (action: Action) => (dispatched.push(action), action) } },
      deviceAndServer,
      NetworkService,
    ],
  });
  service = TestBed.inject(NetworkService);
  server = TestBed.inject(HttpTestingController);
  await vi.advanceTimersByTimeAsync(0);
});
afterEach(() => vi.useRealTimers());

it('talks to the production server until another is chosen, and remembers the choice', async () => {
  await service.restoreServer();
  expect(service.serverUrl).toBe('https://prod.example');
  await service.setServer('Demo', 'https://own.example');
  await service.restoreServer();
  expect(service.serverUrl).toBe('https://own.example');
  await service.resetServer();
  expect(service.serverUrl).toBe('https://demo.example');
  await service.setServer(undefined, 'https://own.example');
  expect(device.stored).toEqual({ currentENV: 'Demo', serverDomain: 'https://own.example' });
});

it.each([
  { from: 'https://prod.example', to: 'https://au.example', follows: true },
  { from: 'https://prod.example', to: 'http://prod.example', follows: false },
  { from: 'http://localhost:4200', to: 'http://localhost:4200/abroad', follows: true },
])('follows a server from $from to $to: $follows', async ({ from, to, follows }) => {
  await service.setServer('Prod', from);
  expect(service.mayFollow(to)).toBe(follows);
});

it('has no news in a maintenance window, counts as offline and asks every five minutes whether it has ended', async () => {
  const reply = request('/api/sites');
  server.expectOne('https://prod.example/api/sites').flush([], { headers: maintenance });
  expect(await reply).toBeNull();
  expect(networkState()).toMatchObject({ isOnline: false, maintenanceWindowMessage: 'Back at noon' });

  const unreached = request('/api/forms');
  server.expectOne('https://prod.example/api/forms').error(new ProgressEvent('error'));
  await expect(unreached).rejects.toMatchObject({ status: 0 });
  expect(networkState()).toMatchObject({ inMaintenanceWindow: true });

  const polls = () => dispatched.filter(action => action.type === 'LOAD_GLOBAL_CONSTANT');
  await vi.advanceTimersByTimeAsync(600_000);
  expect(polls()).toEqual(
    Array(2).fill({ type: 'LOAD_GLOBAL_CONSTANT', organisationId: -1, forMaintenanceWindow: true }),
  );

  const next = request('/api/sites');
  server.expectOne('https://prod.example/api/sites').flush([{ siteId: 1 }]);
  expect(await next).toEqual([{ siteId: 1 }]);
  expect(networkState()).toMatchObject({ isOnline: true, inMaintenanceWindow: false });
  await vi.advanceTimersByTimeAsync(600_000);
  expect(polls()).toHaveLength(2);
});

it('passes a refusal on, and learns of a maintenance window from it', async () => {
  const reply = request('/api/sites');
  const refusal = { status: 500, statusText: 'Server Error', headers: maintenance };
  server.expectOne('https://prod.example/api/sites').flush({ error: 'Down' }, refusal);
  await expect(reply).rejects.toMatchObject({ status: 500, error: { error: 'Down' } });
  expect(networkState()).toMatchObject({ isOnline: false, inMaintenanceWindow: true });
});

it.each([
  ['wifi', true, true],
  ['unknown', true, true],
  ['none', true, false],
  ['wifi', false, false],
] as const)('takes a %s connection (connected: %s) for online: %s', async (connectionType, connected, isOnline) => {
  vi.mocked(Network.getStatus).mockResolvedValue({ connected, connectionType });
  expect(await service.isOnline()).toBe(isOnline);
});
