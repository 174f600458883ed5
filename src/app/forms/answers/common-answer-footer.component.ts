import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

@Component({
  selector: 'app-common-answer-footer',
  imports: [IonButton, IonFooter, IonIcon, IonToolbar],
  template: `
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" [disabled]="disableSave()" (click)="saveChanges.emit()">
          <ion-icon slot="start" src="assets/icon/mdi/check.svg" aria-hidden="true" />
          Save
        </ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
})
export class CommonAnswerFooterComponent {
  readonly disableSave = input(true);
  readonly saveChanges = output();
}
