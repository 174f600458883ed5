import { Component, inject } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** The sensor is known from now on, but its first readings take their time. */
@Component({
  selector: 'add-equipment-sensor-waiting-screen',
  imports: [IonButton, IonContent, IonFooter, IonIcon, IonToolbar],
  template: `
    <ion-content>
      <div class="band">
        <div class="circle"><ion-icon src="assets/icon/mdi/sensors.svg" aria-hidden="true" /></div>
        <p>Testing communication between the sensor and the Hub/Gateway.</p>
        <p>It can take up to 20 min for sensor readings to show in your charts.</p>
      </div>
    </ion-content>
    <ion-footer>
      <ion-toolbar><ion-button expand="block" (click)="close()">Back to equipment details</ion-button></ion-toolbar>
    </ion-footer>
  `,
  styleUrl: './sensor-picture.scss',
  styles: `
    ion-content {
      --background: var(--app-brand);
    }
    .band {
      align-content: center;
      box-sizing: border-box;
      min-height: 100%;
      padding-top: calc(24px + var(--ion-safe-area-top, 0px));
      text-align: center;
    }
    p {
      max-width: 400px;
      margin: 24px 24px 0;
      font-size: 1.125rem;
      line-height: 1.45;
    }
  `,
})
export class AddEquipmentSensorWaitingScreenComponent {
  private readonly ownModal = inject(IonModalToken);

  protected close(): void {
    void this.ownModal.dismiss(true);
  }
}
