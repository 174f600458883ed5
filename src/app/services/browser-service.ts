import { inject, Injectable } from '@angular/core';
import { Browser } from '@capacitor/browser';
import { Capacitor } from '@capacitor/core';
import { AppStore } from '../store/app-store';

/** Opens web pages outside the app. */
@Injectable({ providedIn: 'root' })
export class BrowserService {
  private readonly store = inject(AppStore);

  /** Does nothing without a network or an address; nobody hears of a failure. */
  async openUrl(url: string): Promise<void> {
    if (this.store.getState().networkStatus && /^https?:/i.test(url)) {
      await this.open(url).catch(() => undefined);
    }
  }

  async open(url: string): Promise<void> {
    if (Capacitor.isNativePlatform()) {
      await Browser.open({ url });
    } else {
      // the other page must not reach this one
      window.open(url, '_blank', 'noopener');
    }
  }
}
