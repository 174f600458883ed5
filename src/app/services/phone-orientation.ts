import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { ScreenOrientation } from '@capacitor/screen-orientation';
import { Platform } from '@ionic/angular/platform';

/** The pages of a phone stand upright, only its pictures and grids turn; tablets and browsers turn as they like. */
@Injectable({ providedIn: 'root' })
export class PhoneOrientation {
  private readonly isPhone = Capacitor.isNativePlatform() && !inject(Platform).is('tablet');

  async unlock(): Promise<void> {
    if (this.isPhone) await ScreenOrientation.unlock();
  }

  async lockToLandscapeOnPhone(): Promise<void> {
    if (this.isPhone) await ScreenOrientation.lock({ orientation: 'landscape' });
  }

  async lockToPortraitOnPhone(): Promise<void> {
    if (this.isPhone) await ScreenOrientation.lock({ orientation: 'portrait' });
  }
}
