import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import type { Site } from './site';
import { PinModeEnum } from './staff-model';

/** The door to a protected site. */
@Injectable({ providedIn: 'root' })
export class SitePin {
  private readonly modalController = inject(ModalController);

  /** Asks for the site's PIN where it has one; false when the user gave up. */
  async opens({ name, pin }: Pick<Site, 'name' | 'pin'>): Promise<boolean> {
    if (!pin) return true;
    const { PinEntryComponent } = await import('./pin-entry.component');
    const modal = await this.modalController.create({
      component: PinEntryComponent,
      componentProps: { title: `Enter PIN for ${name}`, pinMode: PinModeEnum.sitePinEntering, existingPin: pin },
    });
    await modal.present();
    // two modals that close at once would leave the page below them hidden from screen readers
    return (await modal.onDidDismiss()).role === 'confirm';
  }
}
