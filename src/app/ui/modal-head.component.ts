import { booleanAttribute, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** What a modal is about, and the way out. Buttons given to it stand at the end, anything else below. */
@Component({
  selector: 'app-modal-head',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        @if (goesBack()) {
          <ion-buttons slot="start">
            <ion-button aria-label="Back" (click)="closed.emit()">
              <ion-icon slot="icon-only" src="assets/icon/mdi/arrow_back.svg" aria-hidden="true" />
            </ion-button>
          </ion-buttons>
        }
        <ion-title
          ><span>{{ heading() }}</span></ion-title
        >
        <ion-buttons slot="end">
          <ng-content select="ion-button" />
          @if (!goesBack()) {
            <ion-button aria-label="Close" (click)="closed.emit()">
              <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
            </ion-button>
          }
        </ion-buttons>
      </ion-toolbar>
      <ng-content />
    </ion-header>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class ModalHeadComponent {
  readonly heading = input.required<string | null | undefined>();
  /** Shows the way out as an arrow, for what a tap on a row has opened. */
  readonly goesBack = input(false, { transform: booleanAttribute });
  readonly closed = output();
}
