import { catchError, merge, type Observable } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import type { Action } from './action';
import type { Epic } from './app-store';

/**
 * Runs the handlers side by side, each with a last resort: a failure that a handler did not catch is logged,
 * reaches the global error handler on the next turn, and the handler goes on with the next action.
 */
export function combineEpics(handlers: Epic[]): Epic {
  return (action$, state$) =>
    merge(...handlers.map(handler => handler(action$, state$).pipe(catchError(reportAndGoOn))));
}

function reportAndGoOn(error: unknown, handler$: Observable<Action>): Observable<Action> {
  setTimeout(() => {
    Logger.log(LogLevel.ERROR, 'root-epics', '_combineEpics', 'Error caught in handler:', error);
    throw error;
  });
  return handler$;
}
