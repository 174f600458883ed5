import { inject, Injectable } from '@angular/core';
import { filter, firstValueFrom, timeout } from 'rxjs';
import type { CapturedImage } from '../services/file-service';
import { Modals, NOT_OPENED } from '../services/modals';
import { PATIENCE_MS } from '../services/saving';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { CustomFieldActions } from './custom-field-actions';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import type { PhotoSource } from './equipment-image-capture-service';

/** Opens the editor of equipment. */
@Injectable({ providedIn: 'root' })
export class EquipmentEditor {
  private readonly customFieldActions = inject(CustomFieldActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly localSettings = inject(LocalSettingsService);
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);

  /**
   * At one of its pages: key information, photo, operational details, QR code. Restricted, it shows only that one.
   * A photo given for a new item is read first. False when it did not open.
   */
  async openEquipmentPage(
    equipment: Equipment,
    initialQrCode: string | null = null,
    initialPageNumber = 0,
    restrictToInitialPage = false,
    analysed: { photo?: CapturedImage; photoSource?: PhotoSource } = {},
  ): Promise<boolean> {
    const load = async () => {
      await this.loadCustomFields();
      return (await import('./add-edit-equipment.component')).AddEditEquipmentComponent;
    };
    const { data: isSaved, role } = await this.modals.open<boolean>(
      equipment.plantId ? 'Edit equipment' : 'Add equipment',
      load,
      {
        equipment,
        initialQrCode,
        initialPageNumber,
        restrictToInitialPage,
        ...analysed,
        useMilesInsteadOfKilometres: await this.localSettings.getUseMilesInsteadOfKilometresSettings(),
      },
    );
    if (isSaved && equipment.plantId) this.equipmentActions.editEquipment(equipment);
    return role !== NOT_OPENED;
  }

  /** Without them an item would be saved without its own. */
  private async loadCustomFields(): Promise<void> {
    if (this.store.getState().customFieldState.customFields) return;
    this.customFieldActions.loadCustomFields(Configuration.EQUIPMENT_PARENT_TYPE_ID);
    const customFields$ = this.store.select(state => state.customFieldState.customFields);
    await firstValueFrom(customFields$.pipe(filter(Boolean), timeout(PATIENCE_MS)));
  }
}
