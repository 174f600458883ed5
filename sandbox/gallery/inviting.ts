import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { UserInvitation } from '../../src/app/people/user-invitation';
import { UserQrInvitationComponent } from '../../src/app/people/user-qr-invitation.component';
import type { User } from '../../src/app/signin/user';
import { SampleComponent } from './sample.component';

@Component({
  selector: 'app-gallery-inviting',
  imports: [IonButton, SampleComponent],
  template: `
    <app-sample name="Invitation of a new user">
      <ion-button fill="outline" (click)="userInvitation.openQRModal(zoe)">With a code</ion-button>
      <ion-button fill="outline" (click)="offerText()">Or by text message</ion-button>
    </app-sample>
  `,
})
export default class GalleryInviting {
  private readonly modalController = inject(ModalController);
  protected readonly userInvitation = inject(UserInvitation);
  protected readonly zoe = { firstName: 'Zoë', email: 'zoe.marsh+site@harbourworks.example' } as User;

  protected async offerText(): Promise<void> {
    const modal = await this.modalController.create({
      component: UserQrInvitationComponent,
      componentProps: {
        firstName: this.zoe.firstName,
        qrInvitationUrl: 'https://join.example',
        smsInvitationUrl: 'https://join.example',
        supportsTextInvitations: true,
        organisationCountryCode: 'AU',
      },
    });
    await modal.present();
  }
}
