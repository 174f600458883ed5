import { concat, type Observable, of, startWith, switchMap, takeWhile } from 'rxjs';

const ENDED = Symbol('the replies have ended');

/** What was asked for before a record was saved may not know of it: it is asked for again. */
export const askAgainAfter = <Reply>(saved$: Observable<unknown>, ask: () => Observable<Reply>): Observable<Reply> =>
  saved$.pipe(
    startWith(null),
    switchMap(() => concat(ask(), of(ENDED))),
    takeWhile((reply): reply is Reply => reply !== ENDED),
  );
