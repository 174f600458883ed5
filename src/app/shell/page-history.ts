import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { NavigationCancel, NavigationCancellationCode, NavigationStart, Router, UrlSerializer } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';

type Way = Parameters<NavController['setDirection']>;

/** Leads from page to page. */
@Injectable()
export class PageHistory extends NavController {
  /** Of the navigation that is about to start. */
  private way?: Way;

  constructor() {
    const router = inject(Router);
    super(inject(Platform), inject(Location), inject(UrlSerializer), router);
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
}
