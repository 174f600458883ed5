import { inject, Injectable } from '@angular/core';
import { Modals } from '../services/modals';
import { PopUpService } from '../services/pop-up-service';
import type { User } from '../signin/user';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';

/** Shows an invited person the way into the app. */
@Injectable({ providedIn: 'root' })
export class UserInvitation {
  private readonly environment = inject(APP_ENVIRONMENT);
  private readonly modals = inject(Modals);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  async openQRModal({ email, firstName }: User): Promise<void> {
    await this.popUpService.untilLoadingHasClosed();
    const load = async () => (await import('./user-qr-invitation.component')).UserQrInvitationComponent;
    await this.modals.open('Invitation', load, {
      firstName,
      qrInvitationUrl: this.linkFor(email),
      organisationCountryCode: this.store.getState().organisationState?.countryCode,
    });
  }

  /** The app greets the person by the e-mail address, and starts at the site. */
  private linkFor(email: string): string {
    const { globalConstant, siteState } = this.store.getState();
    const { attributionLinks } = this.environment;
    const link = attributionLinks[globalConstant?.country ?? ''] ?? attributionLinks.default;
    const siteId = siteState.selectedSite?.siteId;
    return `${link}/?deep_link_sub1=${encodeURIComponent(email)}${siteId ? `&deep_link_sub3=${siteId}` : ''}`;
  }
}
