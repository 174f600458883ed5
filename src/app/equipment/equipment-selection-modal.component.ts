import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { EquipmentEntry, EquipmentFolder } from './equipment-entries';
import { EquipmentListComponent } from './equipment-list.component';

/** Picks an item of equipment, or a category; its opener closes it. */
@Component({
  selector: 'equipment-selection-modal',
  imports: [EquipmentListComponent, IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>{{ title() }}</ion-title>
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
      [selectingEquipmentCategory]="selectingEquipmentCategory()"
      [seededEquipmentCategory]="seededEquipmentCategory()"
      (selectedEquipmentEvent)="onEquipmentSelected()($event)"
    />
  `,
})
export class EquipmentSelectionModalComponent {
  readonly title = input('');
  readonly selectingEquipmentCategory = input(false);
  readonly seededEquipmentCategory = input<Pick<EquipmentFolder, 'plantId'> | null>(null);
  readonly onCloseClick = input<() => void>(() => undefined);
  readonly onEquipmentSelected = input<(entry: EquipmentEntry) => void>(() => undefined);
}
