import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, NEVER, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import { StaffActions } from './staff-actions';
import { StaffService } from './staff-service';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it.each([
  ['fails', throwError(() => new HttpErrorResponse({ status: 500 }))],
  ['is silent', NEVER],
  ['has no news', of(null)],
])('answers with the person on the roster when the server %s', async (_, reply$) => {
  server.reply$ = reply$;
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore();
  store.dispatch(TestBed.inject(StaffActions).staffListLoaded([{ staffId: 4 }, { staffId: 5 }] as never));

  const detail = firstValueFrom(TestBed.inject(StaffService).getStaffDetail(5));
  await vi.advanceTimersByTimeAsync(3000);
  expect(await detail).toEqual([{ staffId: 5 }]);
});
