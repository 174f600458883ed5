import type { PreloadingStrategy, Route } from '@angular/router';
import { catchError, EMPTY, type Observable, switchMap, timer } from 'rxjs';

const START_MS = 3000;

/** Fetches the other pages ahead of need, once the first one has had the network and the processor to itself. */
export class PreloadLater implements PreloadingStrategy {
  preload(_route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return timer(START_MS).pipe(
      switchMap(load),
      // it is fetched again with the next navigation, or when somebody opens it
      catchError(() => EMPTY),
    );
  }
}
