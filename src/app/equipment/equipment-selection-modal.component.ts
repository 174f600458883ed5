import { Component, input } from '@angular/core';
import { ModalHeadComponent } from '../ui/modal-head.component';
import type { EquipmentEntry, EquipmentFolder } from './equipment-entries';
import { EquipmentListComponent } from './equipment-list.component';

/** Picks an item of equipment, or a category; its opener closes it. */
@Component({
  selector: 'equipment-selection-modal',
  imports: [EquipmentListComponent, ModalHeadComponent],
  template: `
    <app-modal-head [heading]="title()" (closed)="onCloseClick()()" />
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
