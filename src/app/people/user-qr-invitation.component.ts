import { Component, inject, input, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { PhoneNumberInputComponent } from '../ui/phone-number-input.component';
import { QrCodeGeneratorComponent } from '../ui/qr-code-generator.component';
import { StaffActions } from './staff-actions';

const TEXT_AGAIN_AFTER_MSECS = 10_000;

/** Held out to somebody who has just been invited: their own phone finds the app with it. */
@Component({
  selector: 'app-user-qr-invitation',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
    ModalHeadComponent,
    PhoneNumberInputComponent,
    QrCodeGeneratorComponent,
  ],
  template: `
    <app-modal-head heading="Hi {{ firstName() }}" (closed)="close()" />
    <ion-content>
      <p>Use your device camera to scan the QR code...</p>
      <app-qr-code-generator [url]="qrInvitationUrl()" [imageWidth]="qrCodeWidth" />
      @if (supportsTextInvitations()) {
        <p>If {{ firstName() }} cannot scan the QR code you can send a text invitation</p>
        <div>
          <app-phone-number-input
            label="Phone Number"
            [country]="organisationCountryCode()"
            (numberChange)="phoneNumber.set($event)"
          />
          @if (phoneNumber() && !textSent()) {
            <ion-button (click)="sendText()">Send SMS</ion-button>
          }
        </div>
      }
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" (click)="close()">Done</ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
  styleUrl: './user-qr-invitation.component.scss',
})
export class UserQrInvitationComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly staffActions = inject(StaffActions);

  readonly firstName = input.required<string>();
  readonly qrInvitationUrl = input.required<string>();
  readonly smsInvitationUrl = input('');
  readonly supportsTextInvitations = input(false);
  /** Two letters. */
  readonly organisationCountryCode = input<string>();

  protected readonly qrCodeWidth = Math.min(innerWidth - 40, innerHeight - 60);
  protected readonly phoneNumber = signal('');
  protected readonly textSent = signal(false);

  protected sendText(): void {
    this.textSent.set(true);
    setTimeout(() => this.textSent.set(false), TEXT_AGAIN_AFTER_MSECS);
    this.staffActions.sendTextMessage(`Click to install ${this.smsInvitationUrl()}`, this.phoneNumber());
  }

  protected close(): void {
    void this.ownModal.dismiss();
  }
}
