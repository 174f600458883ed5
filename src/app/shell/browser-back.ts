import { inject, Injectable } from '@angular/core';
import { NavigationCancel, NavigationCancellationCode, NavigationStart, Router } from '@angular/router';
import { filter, pairwise, startWith } from 'rxjs';
import type { Overlay } from '../services/overlays';

const { SupersededByNewNavigation } = NavigationCancellationCode;

const OVER_THE_PAGE = [
  'ion-menu.show-menu',
  ...['ion-modal', 'ion-popover', 'ion-action-sheet', 'ion-alert'].map(overlay => `${overlay}:not(.overlay-hidden)`),
].join();

/** Where something lies over the page, a browser's Back means what a phone's back button means there: the page stays. */
@Injectable({ providedIn: 'root' })
export class BrowserBack {
  private readonly router = inject(Router);

  constructor() {
    this.router.events
      .pipe(
        startWith(null),
        pairwise(),
        filter(([, event]) => event instanceof NavigationStart && event.navigationTrigger === 'popstate'),
      )
      .subscribe(([before]) => {
        // the page already asks whether it may be left, and the answer now counts for this Back
        if (before instanceof NavigationCancel && before.code === SupersededByNewNavigation) return;
        // what has begun to leave is in nobody's way
        if ([...document.querySelectorAll<Overlay>(OVER_THE_PAGE)].every(({ presented }) => presented === false))
          return;
        this.router.currentNavigation()?.abort();
        document.dispatchEvent(new Event('backbutton'));
      });
  }
}
