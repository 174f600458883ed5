import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { defer, from, map, type Observable, of, share, switchMap, timeout } from 'rxjs';
import { uploadAddress } from '../services/attachment';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { PositionService } from '../services/position-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { inShape, listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import { type Equipment, type EquipmentCategory, type EquipmentSequence, primaryIdOptions } from './equipment';

export interface DisplayedEquipment extends Equipment {
  /** Address of its photo. */
  iconUrl?: string;
  /** Of what it is known by. */
  identifierIcon: string;
}

/** A save changes the fields that it names; an id of 0 makes a new item. */
export type EquipmentChanges = Partial<Equipment> & Pick<Equipment, 'plantId'>;

const TIMEOUT_MS = 10_000;
/** The first list after sign-in may take longer. */
const INITIAL_TIMEOUT_MS = 60_000;
/** The server asks the sensor's own network. */
const SENSOR_TIMEOUT_MS = 30_000;
/** A connection may be lost without a word: whoever asks again after that gets another request. */
const STUCK_AFTER_MS = 15_000;

@Injectable({ providedIn: 'root' })
export class EquipmentService {
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly positionService = inject(PositionService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  private items$ = this.requestItems();
  private whenRequested = 0;

  /** The organisation's items. */
  loadEquipment(isInitialLoad = false): Observable<Equipment[] | null> {
    if (Date.now() - this.whenRequested > STUCK_AFTER_MS) this.items$ = this.requestItems();
    return this.items$.pipe(
      timeout({ first: isInitialLoad ? INITIAL_TIMEOUT_MS : TIMEOUT_MS, with: () => of(null) }),
      switchMap(async items => items ?? this.offlineService.getEquipments()),
    );
  }

  /** The items as the server has them now. */
  askForEquipment(): Observable<Equipment[]> {
    return this.requestItems().pipe(
      map(items => {
        if (!items) throw new Error('The server could not be reached. Please try again.');
        return items;
      }),
    );
  }

  /** One item as it is now, in a list that is empty when it is gone. */
  loadEquipmentItem(plantId: number, organisationId: number): Observable<Equipment[]> {
    const isAskedFor = (item: Equipment) => item.plantId === plantId && item.organisationId === organisationId;
    return this.serverOrDevice
      .ask(`/api/plants?id=${plantId}`, listOf(records.equipment), { copyAfter: 'none' })
      .pipe(switchMap(async items => items ?? (await this.offlineService.getEquipments())?.filter(isAskedFor) ?? []));
  }

  loadEquipmentCategoryList(): Observable<EquipmentCategory[]> {
    return this.serverOrDevice.load('equipmentCategoryList', '/api/plantCategories').pipe(map(list => list ?? []));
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

  /** The saved item; null when the server did not say that it is saved. Whoever saves an item stands beside it. */
  saveEquipmentItem(changes: EquipmentChanges): Observable<Equipment | null> {
    const stamped = this.updateEquipmentLocation(changes).catch((error: unknown) => {
      const message = 'Failed to update equipment location:';
      Logger.log(LogLevel.WARN, 'equipment-service', 'saveEquipmentItem', message, error);
      return changes;
    });
    return from(stamped).pipe(switchMap(item => this.post('/api/plants?fromMobile=1', item)));
  }

  switchEquipmentSensorActivity(plantId: number, sensorActive: boolean): Observable<Equipment | null> {
    return this.post('/api/plants/updateSensorActive', { plantId, sensorActive }).pipe(timeout(TIMEOUT_MS));
  }

  /** Anything but an empty reply means that the item has the sensor now. */
  addSensor(serialNumber: string, securityCode: string, plantId: number): Observable<unknown> {
    const url = `${this.networkService.serverUrl}/api/sensorAdmin/addSensor`;
    return this.networkService.post(url, { serialNumber, securityCode, plantId }).pipe(timeout(SENSOR_TIMEOUT_MS));
  }

  async updateEquipmentLocation<Changes extends EquipmentChanges>(changes: Changes): Promise<Changes> {
    const coords = (await this.positionService.getPosition())?.coords;
    return {
      ...changes,
      latitude: coords?.latitude ?? null,
      longitude: coords?.longitude ?? null,
      whenLocationLastModified: Date.now(),
      locationLastModifiedByUserId: String(this.store.getState().userState.user?.userId),
      lastLocationFormInstanceId: null,
    };
  }

  /** Whoever calls it makes the item the edited one first. */
  openEquipmentDetailsPage(
    equipment: Equipment,
    initialQrCode: string | null = null,
    showQrAssignButton = false,
  ): void {
    const state = { equipment, initialQrCode, showQrAssignButton };
    // the page of another item may be open
    void this.navController.navigateForward('equipment/details', { state, onSameUrlNavigation: 'reload' });
  }

  prepareEquipmentForDisplay(equipment: Equipment): DisplayedEquipment {
    const photo = equipment.attachments?.[0]?.fileName;
    const primaryId = primaryIdOptions.find(({ value }) => value === equipment.primaryIdName) ?? primaryIdOptions[0];
    return { ...equipment, iconUrl: photo ? uploadAddress(photo) : undefined, identifierIcon: primaryId.iconName };
  }

  /** Several megabytes: whoever asks while they are on their way gets the same ones. */
  private requestItems(): Observable<Equipment[] | null> {
    return defer(() => {
      this.whenRequested = Date.now();
      return this.serverOrDevice.ask('/api/plants', listOf(records.equipment));
    }).pipe(share());
  }

  private post(path: string, body: unknown): Observable<Equipment | null> {
    return this.networkService
      .post(this.networkService.serverUrl + path, body)
      .pipe(switchMap(reply => inShape(records.equipment, reply, path)));
  }
}
