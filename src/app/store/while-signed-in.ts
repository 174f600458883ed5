import { firstValueFrom, fromEvent, type MonoTypeOperatorFunction, type Observable, skip, takeUntil } from 'rxjs';
import type { AppStore } from './app-store';

/** A person has one user id for each organisation. */
const userChanges = (store: AppStore) => store.select(state => state.userState.user?.userId).pipe(skip(1));

/** Gives up what was started for a user once they have signed out or opened another organisation. */
export function whileSignedIn<T>(store: AppStore): MonoTypeOperatorFunction<T> {
  return takeUntil(userChanges(store));
}

/** The same for work in several steps: its signal says when it must leave no trace any more. */
export async function workWhileSignedIn<T>(store: AppStore, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const stay = new AbortController();
  const changes = userChanges(store).subscribe(() => stay.abort());
  return work(stay.signal).finally(() => changes.unsubscribe());
}

/** Sends a request of such work. */
export function replyUnless<T>(signal: AbortSignal, request$: Observable<T>): Promise<T> {
  signal.throwIfAborted();
  return firstValueFrom(request$.pipe(takeUntil(fromEvent(signal, 'abort'))));
}
