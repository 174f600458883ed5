import { Component, inject, input, output } from '@angular/core';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentPicker } from '../../equipment/equipment-picker';
import { PickedItemComponent } from './picked-item.component';

/** The item of equipment that an answer is about; a tap lets the user choose another. */
@Component({
  selector: 'app-equipment-choice',
  imports: [PickedItemComponent],
  template: `
    <app-picked-item
      label="Equipment"
      [name]="equipment()?.name ?? 'Select Equipment'"
      [isLocked]="readOnly()"
      (pick)="open()"
    />
  `,
  styles: `
    :host {
      display: block;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
  `,
})
export class EquipmentChoiceComponent {
  private readonly equipmentPicker = inject(EquipmentPicker);

  readonly equipment = input<Equipment | null>();
  readonly readOnly = input(false);
  readonly picked = output<Equipment>();

  async open(): Promise<void> {
    const equipment = await this.equipmentPicker.pickEquipment();
    if (equipment) this.picked.emit(equipment);
  }
}
