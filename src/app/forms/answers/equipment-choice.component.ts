import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentPicker } from '../../equipment/equipment-picker';

/** The item of equipment that an answer is about; a tap lets the user choose another. */
@Component({
  selector: 'app-equipment-choice',
  imports: [IonIcon],
  template: `
    <button type="button" [disabled]="readOnly()" (click)="open()">
      <small>Equipment</small>
      <span>{{ equipment()?.name ?? 'Select Equipment' }}</span>
      <ion-icon src="assets/icon/mdi/arrow_drop_down.svg" aria-hidden="true" />
    </button>
  `,
  styles: `
    button {
      display: grid;
      grid-template-columns: 1fr auto;
      align-items: center;
      width: 100%;
      min-height: 60px;
      padding: 8px 12px 8px 14px;
      border: 1px solid var(--app-line);
      border-radius: 12px;
      background: var(--app-surface);
      color: inherit;
      font: inherit;
      text-align: start;
    }
    small {
      color: var(--app-muted);
      font-size: 0.875rem;
    }
    span {
      grid-row: 2;
      font-weight: 600;
      overflow-wrap: anywhere;
    }
    ion-icon {
      grid-row: 1 / 3;
      grid-column: 2;
      font-size: 1.5rem;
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
