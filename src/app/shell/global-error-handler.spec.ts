// @vitest-environment happy-dom
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { FirebaseCrashlytics } from '@capacitor-firebase/crashlytics';
import { beforeEach, expect, it, vi } from 'vitest';
import { EventService } from '../services/event-service';
import { APP_ENVIRONMENT } from '../store/app-environment';
import type { ErrorLogEntry } from '../settings/error-log';
import { device, deviceAndServer, holdState } from '../../testing/stand-ins';
import { GlobalErrorHandler } from './global-error-handler';

vi.mock('@capacitor-firebase/crashlytics', () => ({
  FirebaseCrashlytics: { log: vi.fn(), recordException: vi.fn(), setEnabled: vi.fn(), setUserId: vi.fn() },
}));

const errorLog = () => device.stored['errorLog'] as ErrorLogEntry[] | undefined;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [{ provide: APP_ENVIRONMENT, useValue: { identity: { projectId: 'accounts' } } }, deviceAndServer],
  });
  holdState({
    lastRequestUrl: '/api/sites?latitude=-36.8',
    organisationState: { organisationId: 12 },
    userState: {},
  });
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.spyOn(Capacitor, 'isPluginAvailable').mockReturnValue(true);
});

function errorWithFrames(count: number): Error {
  const error = new Error('The lid is off');
  const frames = Array.from(
    { length: count },
    (_, line) => `    at open${line} (https://app.example/main.js:${line}:7)`,
  );
  error.stack = ['Error: The lid is off', ...frames].join('\n');
  return error;
}

it('reports an error of a phone whole and keeps its first 20 frames, even when the report fails', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.mocked(FirebaseCrashlytics.recordException).mockRejectedValueOnce(new Error('no service'));
  TestBed.inject(GlobalErrorHandler).handleError(errorWithFrames(35));
  await vi.waitFor(() => expect(errorLog()).toHaveLength(1), 10_000);
  expect(errorLog()![0].errorMsg).toMatch(/^\d{4}-\d\d-\d\dT[\d:.]+Z The lid is off$/);
  expect(errorLog()![0].stacktrace).toHaveLength(20);
  expect(errorLog()![0].stacktrace[1]).toBe('open1 (https://app.example/main.js:1)');

  await vi.waitFor(() => expect(FirebaseCrashlytics.recordException).toHaveBeenCalled(), 10_000);
  const message = 'The orgId is 12 The last request url was /api/sites';
  expect(FirebaseCrashlytics.log).toHaveBeenCalledWith({ message });
  expect(vi.mocked(FirebaseCrashlytics.recordException).mock.calls[0][0].stacktrace).toHaveLength(35);
});

it('notes which request failed, not whose it was or from where', async () => {
  const failure = new HttpErrorResponse({ status: 500, url: 'https://server.example/api/users?firebaseId=u7&v=4' });
  TestBed.inject(GlobalErrorHandler);
  TestBed.inject(EventService).logErrorLocallyEvent.emit(failure);
  await vi.waitFor(() => expect(errorLog()).toHaveLength(1), 10_000);
  expect(errorLog()![0].errorMsg).toMatch(/ Http failure response for https:\/\/server.example\/api\/users 500/);
});

it('keeps the newest 51 entries, though they come at once; in a browser breadcrumbs only', async () => {
  const events = TestBed.inject(EventService);
  TestBed.inject(GlobalErrorHandler).handleError(errorWithFrames(1));
  for (let step = 1; step <= 53; step += 1) events.logErrorLocallyEvent.emit(new Error(`step ${step}`));
  await vi.waitFor(() => expect(errorLog()?.at(-1)?.errorMsg).toMatch(/ step 53$/), 10_000);
  expect(errorLog()).toHaveLength(51);
  expect(errorLog()![0]).toEqual({ errorMsg: expect.stringMatching(/ step 3$/), stacktrace: '' });
});
