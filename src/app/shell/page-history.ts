import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { NavigationCancel, NavigationCancellationCode, NavigationStart, Router, UrlSerializer } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';

type Way = Parameters<NavController['setDirection']>;

/** Going back in the app goes back in the browser's history too: its Back would lead to the page that was closed. */
@Injectable()
export class PageHistory extends NavController {
  private readonly addresses: Location;
  /** Of the navigation that is about to start. */
  private way?: Way;

  constructor() {
    const addresses = inject(Location);
    const router = inject(Router);
    super(inject(Platform), addresses, inject(UrlSerializer), router);
    this.addresses = addresses;
    router.events.subscribe(event => {
      // Ionic has just forgotten the way of this navigation with that of the one whose place it takes
      const isReplaced =
        event instanceof NavigationCancel && event.code === NavigationCancellationCode.SupersededByNewNavigation;
      if (isReplaced && this.way) super.setDirection(...this.way);
      if (event instanceof NavigationStart) this.way = undefined;
    });
  }

  override setDirection(...way: Way): void {
    this.way = way;
    super.setDirection(...way);
  }

  override async navigateBack(url: string, options?: Parameters<NavController['navigateBack']>[1]): Promise<boolean> {
    const former = findFormer(this.addresses.prepareExternalUrl(url));
    const state = former && (await returnTo(former));
    return super.navigateBack(url, { replaceUrl: true, state, ...options });
  }
}

/** The visit before this one, if it was there. Nothing on a phone, where nobody sees that history, or in older browsers. */
function findFormer(path: string): NavigationHistoryEntry | undefined {
  if (Capacitor.isNativePlatform() || !('navigation' in window)) return undefined;
  const former = navigation.entries()[navigation.currentEntry!.index - 1];
  return former?.sameDocument && new URL(former.url!).pathname === path ? former : undefined;
}

/** Answers the state of that visit. The router does not hear of it: it is about to be told where to go. */
function returnTo({ key }: NavigationHistoryEntry): Promise<object> {
  return new Promise(resolve => {
    const arrive = (event: PopStateEvent) => {
      event.stopPropagation();
      resolve(event.state);
    };
    addEventListener('popstate', arrive, { capture: true, once: true });
    navigation.traverseTo(key);
  });
}
