import { type MonoTypeOperatorFunction, skip, takeUntil } from 'rxjs';
import type { AppStore } from './app-store';

/** Gives up what was started for a user once they have signed out or opened another organisation. */
export function whileSignedIn<T>(store: AppStore): MonoTypeOperatorFunction<T> {
  // a person has one user id for each organisation
  return takeUntil(store.select(state => state.userState.user?.userId).pipe(skip(1)));
}
