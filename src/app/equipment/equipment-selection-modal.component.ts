import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { Equipment } from './equipment';
import { type EquipmentEntry, isFolder } from './equipment-entries';
import { EquipmentListComponent } from './equipment-list.component';

/** Picks an item of equipment; its opener closes it. */
@Component({
  selector: 'equipment-selection-modal',
  imports: [EquipmentListComponent, IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>Select Equipment</ion-title>
        <ion-buttons slot="end">
          <ion-button aria-label="Close" (click)="onCloseClick()()">
            <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <equipment-list
      [preventOpeningEquipmentDetails]="true"
      [isModal]="true"
      [hideTaskTab]="true"
      (selectedEquipmentEvent)="select($event)"
    />
  `,
})
export class EquipmentSelectionModalComponent {
  readonly onCloseClick = input<() => void>(() => undefined);
  readonly onEquipmentSelected = input<(equipment: Equipment) => void>(() => undefined);

  protected select(entry: EquipmentEntry): void {
    if (!isFolder(entry)) this.onEquipmentSelected()(entry);
  }
}
