import { inject, Injectable } from '@angular/core';
import { Modals } from '../services/modals';
import { siteNameOf } from '../ui/site-name.pipe';
import type { NewSite, Site } from './site';
import { PinModeEnum } from '../people/staff-model';

/** The door to a protected site. */
@Injectable({ providedIn: 'root' })
export class SitePin {
  private readonly modals = inject(Modals);

  /** Asks for the site's PIN where it has one; false when the user gave up. */
  async opens({ pin, ...site }: Pick<Site | NewSite, 'name' | 'pin' | 'siteId'>): Promise<boolean> {
    if (!pin) return true;
    const title = `Enter PIN for ${siteNameOf(site)}`;
    const load = async () => (await import('../people/pin-entry.component')).PinEntryComponent;
    const { role } = await this.modals.open(title, load, {
      title,
      pinMode: PinModeEnum.sitePinEntering,
      existingPin: pin,
    });
    return role === 'confirm';
  }
}
