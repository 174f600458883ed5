import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EMPTY, filter, map, mergeMap, tap } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { Action } from './action';
import { AppActions } from './app-actions';
import { AppStore, type Epic } from './app-store';
import { combineEpics } from './combine-epics';
import { selectNow } from './select-now';
import { rootReducer } from '../shell/root-reducer';

const when = (type: string, answer: () => Action): Epic => {
  return action$ =>
    action$.pipe(
      filter(action => action.type === type),
      map(answer),
    );
};

describe('the store', () => {
  let store: AppStore;
  let actions: AppActions;
  const heard: string[] = [];
  const listen: Epic = action$ =>
    action$.pipe(
      tap(({ type }) => heard.push(type)),
      mergeMap(() => EMPTY),
    );

  beforeEach(() => {
    heard.length = 0;
    store = TestBed.inject(AppStore);
    actions = TestBed.inject(Injector).get(AppActions);
  });

  it('reduces first, then hands each action to every handler in the order of dispatch', () => {
    const pages: (string | null)[] = [];
    const first = when('CURRENT_PAGE_SET', () => {
      pages.push(store.getState().currentPage);
      actions.setPreviousPage('login');
      return { type: 'ANSWERED' };
    });
    store.open(rootReducer, combineEpics([first, listen]));
    actions.setCurrentPage('home');
    expect(pages).toEqual(['home']);
    expect(heard).toEqual(['CURRENT_PAGE_SET', 'PREVIOUS_PAGE_SET', 'ANSWERED']);
  });

  it('survives a reply that lacks what it should bring', () => {
    store.open(rootReducer, () => EMPTY);
    store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: {} } as Action);
    expect(store.getState().resourceState.resourceCategory).toBeNull();
  });

  it('tells a page that stays open for days what time it is', () => {
    onTestFinished(() => void vi.useRealTimers());
    vi.useFakeTimers({ toFake: ['Date'], now: 60_000 });
    store.open(rootReducer, () => EMPTY);
    const now = TestBed.runInInjectionContext(() => selectNow(store));
    expect(now()).toBe(60_000);
    vi.setSystemTime(2 * 86_400_500);
    actions.setCurrentDate('1970-01-03');
    expect(now()).toBe(2 * 86_400_000);
  });

  it('delivers a selection at once, then only new values', () => {
    store.open(rootReducer, () => EMPTY);
    const pages: (string | null)[] = [];
    store.select(state => state.currentPage).subscribe(page => pages.push(page));
    actions.setCurrentPage('home');
    actions.setPreviousPage('login');
    actions.setCurrentPage('home');
    expect(pages).toEqual([null, 'home']);
  });

  it('leaves nobody behind who hears of a change after somebody has answered it', () => {
    store.open(rootReducer, () => EMPTY);
    store.select(state => state.currentPage).subscribe(page => page && actions.setPreviousPage(page));
    const previousPage = TestBed.runInInjectionContext(() => store.selectSignal(state => state.previousPage));
    actions.setCurrentPage('home');
    expect(previousPage()).toBe('home');
  });

  describe('when a handler fails', () => {
    beforeEach(() => void vi.useFakeTimers());
    afterEach(() => void vi.useRealTimers());

    it('keeps it and the others alive, and passes the error on to the global handler', () => {
      const console = vi.spyOn(globalThis.console, 'error').mockImplementation(() => undefined);
      const failing = when('NO_OP', () => {
        throw new Error('broken');
      });
      store.open(rootReducer, combineEpics([failing, listen]));
      for (const times of [1, 2]) {
        store.dispatch(actions.noOp());
        expect(() => vi.runAllTimers()).toThrow('broken');
        expect(heard).toHaveLength(times);
        expect(console).toHaveBeenCalledTimes(times);
      }
    });
  });
});
