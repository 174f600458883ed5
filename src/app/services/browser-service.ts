import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';

/** What may leave the app: a link from outside can name any app of the device. */
const OPENABLE = /^(https?|mailto|tel):/i;

/** Opens addresses outside the app: pages in the system's browser, the others in the app that they belong to. */
@Injectable({ providedIn: 'root' })
export class BrowserService {
  private readonly store = inject(AppStore);

  /** Does nothing without a network, nor for an address that may not be opened. */
  openUrl(url: string): void {
    if (this.store.getState().networkStatus && OPENABLE.test(url)) this.open(url);
  }

  open(url: string): void {
    if (!OPENABLE.test(url)) throw new Error('This address may not be opened');
    // a phone's shell hands over what would open a window; the other page must not reach this one
    window.open(url, '_system', 'noopener');
  }
}
