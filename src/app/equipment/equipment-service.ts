import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { map, type Observable, of, share, switchMap, timeout } from 'rxjs';
import { uploadAddress } from '../services/attachment';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { type Equipment, type EquipmentCategory, type EquipmentSequence, primaryIdOptions } from './equipment';

export interface DisplayedEquipment extends Equipment {
  iconUrl?: string;
  identifierIcon: string;
}

const TIMEOUT_MS = 10_000;
/** The first list after sign-in may take longer. */
const INITIAL_TIMEOUT_MS = 60_000;

@Injectable({ providedIn: 'root' })
export class EquipmentService {
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** Several megabytes: whoever asks while they are on their way gets the same ones. */
  private readonly items$ = this.serverOrDevice.ask('/api/plants', listOf(records.equipment)).pipe(share());

  /** The organisation's items. */
  loadEquipment(isInitialLoad = false): Observable<Equipment[] | null> {
    return this.items$.pipe(
      timeout({ first: isInitialLoad ? INITIAL_TIMEOUT_MS : TIMEOUT_MS, with: () => of(null) }),
      switchMap(async items => items ?? this.offlineService.getEquipments()),
    );
  }

  loadEquipmentCategoryList(): Observable<EquipmentCategory[]> {
    return this.serverOrDevice
      .load('equipmentCategoryList', '/api/plantCategories', { copyAfter: 'none' })
      .pipe(map(categories => categories ?? []));
  }

  /** Fails when neither the server nor the device has them: without their order, items cannot be asked for. */
  loadEquipmentSequenceList(): Observable<EquipmentSequence[]> {
    return this.serverOrDevice
      .load('equipmentSequenceList', '/api/plantSequences?includePlants=true', { copyAfter: 'none' })
      .pipe(
        map(sequences => {
          if (!sequences) throw new Error('Equipment sequences not available offline');
          return sequences;
        }),
      );
  }

  /** With the address of its photo, if it has one, and the icon of what it is known by. */
  prepareEquipmentForDisplay(equipment: Equipment): DisplayedEquipment {
    const photo = equipment.attachments?.[0]?.fileName;
    const primaryId = primaryIdOptions.find(({ value }) => value === equipment.primaryIdName) ?? primaryIdOptions[0];
    return { ...equipment, iconUrl: photo ? uploadAddress(photo) : undefined, identifierIcon: primaryId.iconName };
  }

  /** Whoever calls it makes the item the edited one first. */
  openEquipmentDetailsPage(
    equipment: Equipment,
    initialQrCode: string | null = null,
    showQrAssignButton = false,
  ): void {
    const state = { equipment, initialQrCode, showQrAssignButton };
    void this.navController.navigateForward('equipment/details', { state });
  }
}
