import { defer, EMPTY, merge, queueScheduler, retry, switchMap, timer } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import type { Action } from './action';
import type { Epic } from './app-store';

/**
 * Handlers that are fetched while the first page can already be used.
 * Once there, they receive what happened until then, in order, before anything new.
 */
export function lateEpics(load: () => Promise<Epic>): Epic {
  return (action$, state$) => {
    const early: Action[] = [];
    const listening = action$.subscribe(action => early.push(action));
    const catchUp = defer(() => {
      listening.unsubscribe();
      queueScheduler.schedule(() => early.forEach(action => action$.next(action)));
      return EMPTY;
    });
    return defer(load).pipe(
      retry({
        delay: error => {
          Logger.log(LogLevel.ERROR, 'late-epics', 'lateEpics', 'no handlers yet', error);
          return timer(2000);
        },
      }),
      switchMap(epics => merge(epics(action$, state$), catchUp)),
    );
  };
}
