import { inject, Injectable } from '@angular/core';
import { ChildrenOutletContexts } from '@angular/router';
import { AppActions } from '../store/app-actions';
import { Confirmation } from './confirmation';
import { isHeldBack, mayLeavePage } from './leaving';
import { Overlays } from './overlays';

/**
 * In a browser, a page's code may still have to be fetched when the page is opened. Many never fetch again what they
 * could not fetch once, and old code leaves the server: only the app as a whole can be fetched then.
 */
@Injectable({ providedIn: 'root' })
export class AppReload {
  private readonly appActions = inject(AppActions);
  private readonly confirmation = inject(Confirmation);
  private readonly outlets = inject(ChildrenOutletContexts);
  private readonly overlays = inject(Overlays);

  /** For whoever waits for a page that cannot be opened. */
  async offer(): Promise<void> {
    if (!(await this.isPossible())) {
      this.appActions.showAlertMessage('This page could not be opened. Please check your connection and try again.');
      return;
    }
    const message = 'This page could not be opened. Please reload the app and try again.';
    if (await this.confirmation.ask('We found a problem', message, 'Reload')) await this.start();
  }

  /** Whether the app can be fetched at all. */
  isPossible(): Promise<boolean> {
    return fetch(document.baseURI, { method: 'HEAD', cache: 'no-store' }).then(
      ({ ok }) => ok,
      () => false,
    );
  }

  /** Not over a save that is under way, nor over what somebody has typed and does not give up. */
  async start(): Promise<void> {
    if (isHeldBack()) this.appActions.showAlertMessage('Something is not saved yet. Please try again in a moment.');
    else if ((await this.overlays.closeAll()) && (await mayLeavePage(this.outlets))) location.reload();
  }
}
