import { TestBed } from '@angular/core/testing';
import { EMPTY, mergeMap, tap } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { AppActions } from './app-actions';
import { AppStore, type Epic } from './app-store';
import { lateEpics } from './late-epics';
import { rootReducer } from '../shell/root-reducer';

it('hands late handlers what they missed, in order, and then what they cause', async () => {
  const heard: string[] = [];
  const actions = TestBed.inject(AppActions);
  const listen: Epic = action$ =>
    action$.pipe(
      tap(({ type }) => {
        heard.push(type);
        if (type === 'CURRENT_PAGE_SET') actions.setPreviousPage('login');
      }),
      mergeMap(() => EMPTY),
    );
  const load = vi.fn().mockRejectedValueOnce(new Error('no connection')).mockResolvedValue(listen);
  vi.useFakeTimers();
  TestBed.inject(AppStore).open(rootReducer, lateEpics(load));
  actions.setCurrentPage('home');
  actions.setCurrentDate('2027-01-04');
  await vi.advanceTimersByTimeAsync(2000);
  actions.setSelectedDate('2027-01-04');
  vi.useRealTimers();
  expect(heard).toEqual(['CURRENT_PAGE_SET', 'CURRENT_DATE_SET', 'PREVIOUS_PAGE_SET', 'SELECTED_DATE_SET']);
});
