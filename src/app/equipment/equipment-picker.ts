/*
 * Opens one list for two purposes and narrows the answer to the kind of entry that was asked for.
 * Both public methods go through `pick`, which hands the list two callbacks that close the modal.
 * The one for a selection passes the entry to `dismiss`, so it comes back as the modal's data.
 */
import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { Modals } from '../services/modals';
import type { Equipment } from './equipment';
import { type EquipmentEntry, type EquipmentFolder, isFolder } from './equipment-entries';

/**
 * Imported on demand, so that this service does not pull in the list's component statically.
 */
const loadList = async () => (await import('./equipment-selection-modal.component')).EquipmentSelectionModalComponent;

/** Lets the user choose from the organisation's equipment. */
@Injectable({ providedIn: 'root' })
export class EquipmentPicker {
  private readonly modalController = inject(ModalController);
  private readonly modals = inject(Modals);

  /** Undefined when the list was closed without a choice. */
  async pickEquipment(): Promise<Equipment | undefined> {
    const entry = await this.pick('Select Equipment');
    // A folder counts as no choice here.
    return entry && !isFolder(entry) ? entry : undefined;
  }

  /** The list opens at the category that was chosen before. */
  async pickCategory(plantId: number | null): Promise<EquipmentFolder | undefined> {
    const entry = await this.pick('Select category', {
      selectingEquipmentCategory: true,
      seededEquipmentCategory: { plantId },
    });
    return entry && isFolder(entry) ? entry : undefined;
  }

  private async pick(title: string, props: object = {}): Promise<EquipmentEntry | undefined> {
    const { data } = await this.modals.open<EquipmentEntry>(title, loadList, {
      ...props,
      title,
      // Dismissing without an argument leaves `data` undefined.
      onCloseClick: () => void this.modalController.dismiss(),
      onEquipmentSelected: (entry: EquipmentEntry) => void this.modalController.dismiss(entry),
    });
    return data;
  }
}
