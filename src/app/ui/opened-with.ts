import { inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, map } from 'rxjs';

/**
 * What a page was last opened with. Where it is still there under others, Ionic takes the same one for the next opening,
 * too. Its opener hands over a state, be it an empty one; a way back may have none.
 */
export function openedWith<State extends object>(): Signal<Partial<State>> {
  const router = inject(Router);
  const { url } = router;
  const openings$ = router.events.pipe(
    filter(event => event instanceof NavigationEnd && router.url === url),
    map(() => router.currentNavigation()?.extras.state as Partial<State> | undefined),
    filter(state => !!state),
  );
  return toSignal(openings$, { initialValue: history.state ?? {} });
}
