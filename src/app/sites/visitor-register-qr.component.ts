import { Component, inject, input } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { QrCodeGeneratorComponent } from '../ui/qr-code-generator.component';

/** Held out to visitors, whose own phones open the site's register with it. */
@Component({
  selector: 'app-visitor-register-qr',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar, QrCodeGeneratorComponent],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title><span>Visitor Register QR Code</span></ion-title>
        <ion-buttons slot="end">
          <ion-button aria-label="Close visitor register modal" (click)="closeModal()">
            <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <div>
        <h2>{{ siteName() }}</h2>
        <p>Site Code: {{ siteCode() }}</p>
        <p>Scan this QR code to access the visitor register for this site</p>
        <app-qr-code-generator [url]="qrCodeUrl()" [imageWidth]="300" />
        <small>{{ qrCodeUrl() }}</small>
      </div>
    </ion-content>
  `,
  styles: `
    div {
      display: grid;
      justify-items: center;
      gap: 12px;
      padding: 32px 16px;
      text-align: center;
      overflow-wrap: anywhere;
    }
    h2,
    p {
      margin: 0;
    }
    h2 {
      font-size: 1.375rem;
      font-weight: 700;
    }
    p,
    small {
      max-width: 300px;
      color: var(--app-muted);
    }
    small {
      font-size: 0.8125rem;
    }
  `,
})
export class VisitorRegisterQrComponent {
  private readonly ownModal = inject(IonModalToken);

  readonly qrCodeUrl = input.required<string>();
  readonly siteName = input.required<string>();
  readonly siteCode = input.required<string>();

  protected closeModal(): void {
    void this.ownModal.dismiss();
  }
}
