import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { Modals } from '../services/modals';
import type { Equipment } from './equipment';

/** Lets the user choose an item of the organisation's equipment. */
@Injectable({ providedIn: 'root' })
export class EquipmentPicker {
  private readonly modalController = inject(ModalController);
  private readonly modals = inject(Modals);

  /** Undefined when the list was closed without a choice. */
  async pickEquipment(): Promise<Equipment | undefined> {
    const load = async () => (await import('./equipment-selection-modal.component')).EquipmentSelectionModalComponent;
    const { data } = await this.modals.open<Equipment>('Select Equipment', load, {
      onCloseClick: () => void this.modalController.dismiss(),
      onEquipmentSelected: (equipment: Equipment) => void this.modalController.dismiss(equipment),
    });
    return data;
  }
}
