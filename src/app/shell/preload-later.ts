import type { PreloadingStrategy, Route } from '@angular/router';
import { defer, lastValueFrom, type Observable } from 'rxjs';

const START_MS = 3000;

/**
 * Fetches the other pages ahead of need, once the first one has had the network and the processor to itself, and one
 * after another: a page that somebody opens meanwhile would wait behind all of them.
 */
export class PreloadLater implements PreloadingStrategy {
  private last?: Promise<unknown>;

  preload(_route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return defer(() => {
      this.last ??= new Promise(resolve => setTimeout(resolve, START_MS));
      // one that fails is fetched again with the next navigation, or when somebody opens it
      return (this.last = this.last.then(() => lastValueFrom(load(), { defaultValue: null })).catch(() => null));
    });
  }
}
