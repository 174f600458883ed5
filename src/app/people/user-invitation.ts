import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopUpService } from '../services/pop-up-service';
import type { User } from '../signin/user';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';

/** Shows an invited person the way into the app. */
@Injectable({ providedIn: 'root' })
export class UserInvitation {
  private readonly environment = inject(APP_ENVIRONMENT);
  private readonly modalController = inject(ModalController);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  async openQRModal({ email, firstName }: User): Promise<void> {
    const { UserQrInvitationComponent } = await import('./user-qr-invitation.component');
    const modal = await this.modalController.create({
      component: UserQrInvitationComponent,
      componentProps: {
        firstName,
        qrInvitationUrl: this.linkFor(email),
        organisationCountryCode: this.store.getState().organisationState?.countryCode,
      },
    });
    await this.popUpService.untilLoadingHasClosed();
    await modal.present();
  }

  /** The app greets the person by the e-mail address, and starts at the site. */
  private linkFor(email: string): string {
    const { globalConstant, siteState } = this.store.getState();
    const { attributionLinks } = this.environment;
    const siteId = siteState.selectedSite?.siteId;
    const site = siteId ? `&deep_link_sub3=${siteId}` : '';
    const link = attributionLinks[globalConstant?.country ?? ''] ?? attributionLinks.default;
    return `${link}/?deep_link_sub1=${encodeURIComponent(email)}${site}`;
  }
}
