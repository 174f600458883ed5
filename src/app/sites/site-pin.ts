import { inject, Injectable } from '@angular/core';
import { Modals } from '../services/modals';
import type { Site } from './site';
import { PinModeEnum } from '../people/staff-model';

/** The door to a protected site. */
@Injectable({ providedIn: 'root' })
export class SitePin {
  private readonly modals = inject(Modals);

  /** Asks for the site's PIN where it has one; false when the user gave up. */
  async opens({ name, pin }: Pick<Site, 'name' | 'pin'>): Promise<boolean> {
    if (!pin) return true;
    const title = `Enter PIN for ${name}`;
    const load = async () => (await import('../people/pin-entry.component')).PinEntryComponent;
    const { role } = await this.modals.open(title, load, {
      title,
      pinMode: PinModeEnum.sitePinEntering,
      existingPin: pin,
    });
    return role === 'confirm';
  }
}
