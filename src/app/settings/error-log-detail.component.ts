import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import type { ErrorLogEntry } from './error-log';

@Component({
  selector: 'app-error-log-detail',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonIcon, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>Error Detail</ion-title>
        <ion-buttons slot="end">
          <ion-button aria-label="Close" (click)="close()">
            <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <h2>{{ errorMsg() }}</h2>
      <p>{{ stacktrace() }}</p>
    </ion-content>
  `,
  styles: `
    h2,
    p {
      margin: 16px;
      overflow-wrap: anywhere;
    }
    h2 {
      font-size: 1.0625rem;
    }
    p {
      color: var(--app-muted);
    }
  `,
})
export class ErrorLogDetailComponent {
  private readonly modalController = inject(ModalController);

  readonly errorMsg = input.required<ErrorLogEntry['errorMsg']>();
  readonly stacktrace = input.required<ErrorLogEntry['stacktrace']>();

  protected async close(): Promise<void> {
    await this.modalController.dismiss();
  }
}
