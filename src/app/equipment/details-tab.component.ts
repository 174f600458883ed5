import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DetailsLocationComponent } from './details-location.component';
import type { Equipment } from './equipment';
import { EquipmentDetailsAboutComponent } from './equipment-details-about.component';
import { EquipmentDetailsReadOnlySectionsComponent } from './equipment-details-read-only-sections.component';
import { EquipmentDetailsSensorComponent } from './equipment-details-sensor.component';

/** All that is known about an item: each card is there when it has something to say. */
@Component({
  selector: 'app-details-tab',
  imports: [
    DetailsLocationComponent,
    EquipmentDetailsAboutComponent,
    EquipmentDetailsReadOnlySectionsComponent,
    EquipmentDetailsSensorComponent,
    IonButton,
    IonIcon,
  ],
  template: `
    <equipment-details-about [equipment]="equipment()" />
    @if (isFoodSafetyEdition()) {
      <equipment-details-sensor [equipment]="equipment()" (openTroubleshooting)="openTroubleshooting.emit()" />
    } @else {
      <equipment-details-location [equipment]="equipment()" />
    }
    <equipment-details-read-only-sections
      [equipment]="equipment()"
      [useMilesInsteadOfKilometres]="useMilesInsteadOfKilometres()"
    />
    @if (canEditFullEquipment()) {
      <ion-button expand="block" fill="outline" shape="round" (click)="editAllDetails.emit()">
        <ion-icon slot="start" src="assets/icon/mdi/edit.svg" aria-hidden="true" />
        Edit all details
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--app-gap);

      > * {
        min-width: 0;
      }
    }
    ion-button {
      margin-inline: 0;
    }
    /* a card with nothing to say */
    :host > :empty {
      display: none;
    }
  `,
})
export class DetailsTabComponent {
  readonly equipment = input.required<Equipment>();
  readonly isFoodSafetyEdition = input(false);
  readonly useMilesInsteadOfKilometres = input(false);
  readonly canEditFullEquipment = input(false);
  readonly openTroubleshooting = output<void>();
  readonly editAllDetails = output<void>();
}
