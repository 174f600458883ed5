import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { catchError, defer, from, map, type Observable, of, share, switchMap, tap, timeout } from 'rxjs';
import { findEquipment } from '../forms/engine/display-values';
import { uploadAddress } from '../services/attachment';
import { Logger, LogLevel } from '../services/logger';
import type { FormerReply } from '../services/long-list-interceptor';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { PositionService } from '../services/position-service';
import * as records from '../services/records';
import { isSame } from '../services/same-list';
import { isRefusal } from '../services/saving';
import { type Known, ServerOrDevice, type Terms } from '../services/server-or-device';
import { inShape, listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import { upsert } from '../store/upsert';
import { tagIdsOf } from '../tasks/task';
import { type Equipment, type EquipmentCategory, type EquipmentSequence, primaryIdOptions } from './equipment';
import { EquipmentUtil } from './equipment-util';

export interface DisplayedEquipment extends Equipment {
  /** Address of its photo. */
  iconUrl?: string;
  /** Of what it is known by. */
  identifierIcon: string;
}

/** A save changes the fields that it names; an id of 0 makes a new item. */
export type EquipmentChanges = Partial<Equipment> & Pick<Equipment, 'plantId'>;

const LIST_PATH = '/api/plants';
const TIMEOUT_MS = 10_000;
/** For the first list after sign-in, and for news that nobody waits for. */
const LONG_TIMEOUT_MS = 60_000;
/** For a sensor, the server asks the sensor's own network. */
const SAVE_TIMEOUT_MS = 30_000;
/** A connection may be lost without a word: whoever asks again after that gets another request. */
const STUCK_AFTER_MS = 15_000;

const itemPath = (plantId: number) => `${LIST_PATH}?id=${plantId}`;

function fail(): never {
  throw new Error('The server could not be reached. Please try again.');
}

@Injectable({ providedIn: 'root' })
export class EquipmentService {
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly positionService = inject(PositionService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  private onTheirWay$ = this.requestItems();
  private whenRequested = 0;
  private readonly items$ = defer(() => {
    if (Date.now() - this.whenRequested > STUCK_AFTER_MS) this.onTheirWay$ = this.requestItems();
    return this.onTheirWay$;
  });
  /** By list: the reply that it came with. One that was changed here since is another. */
  private readonly replies = new WeakMap<Equipment[], Uint8Array>();
  /** By id: when the server last told of one item. */
  private readonly whenHeardOf = new Map<number, number>();

  /** The organisation's items: those that the device knows first, then those of the server. */
  loadEquipment(isInitialLoad = false): Observable<Known<Equipment[] | null>> {
    let reply: Uint8Array | undefined;
    return this.serverOrDevice
      .follow('equipments', LIST_PATH, {
        isShown: !!this.store.getState().equipmentState.equipment,
        limit: isInitialLoad ? LONG_TIMEOUT_MS : TIMEOUT_MS,
        request$: this.items$,
        prepare: items => {
          reply = this.replies.get(items);
          return items;
        },
      })
      .pipe(
        map(({ value, isCopy }) => {
          if (value && reply && !isCopy) this.replies.set(value, reply);
          return { value: value && this.keepNewer(value), isCopy };
        }),
      );
  }

  /** The items as the server has them now. */
  askForEquipment(): Observable<Equipment[]> {
    return this.ask(LIST_PATH, { limit: LONG_TIMEOUT_MS }).pipe(map(items => items ?? fail()));
  }

  /** One item as the server has it now; undefined when it is gone. */
  askForEquipmentItem(plantId: number): Observable<Equipment | undefined> {
    return this.ask(itemPath(plantId), { limit: TIMEOUT_MS }).pipe(map(items => (items ?? fail())[0]));
  }

  /** The same, or the item that the app has while the server does not answer. */
  loadEquipmentItem(plantId: number, organisationId: number): Observable<Equipment | undefined> {
    return this.ask(itemPath(plantId), { limit: LONG_TIMEOUT_MS, copyAfter: 'any' }).pipe(
      switchMap(async items => {
        const { equipment } = this.store.getState().equipmentState;
        const held = findEquipment(equipment ?? (await this.offlineService.getEquipments()), plantId);
        if (!items) return held?.organisationId === organisationId ? held : undefined;
        this.whenHeardOf.set(plantId, Date.now());
        return isSame(items[0], held) ? held : items[0];
      }),
    );
  }

  loadEquipmentCategoryList(): Observable<EquipmentCategory[] | null> {
    const isShown = !!this.store.getState().equipmentState.equipmentCategories;
    return this.serverOrDevice
      .follow('equipmentCategoryList', '/api/plantCategories', { isShown })
      .pipe(map(({ value }) => value));
  }

  /** Fails when neither the server nor the device has them: without their order, items cannot be asked for. */
  loadEquipmentSequenceList(): Observable<EquipmentSequence[]> {
    const isShown = !!this.store.getState().equipmentState.equipmentSequences;
    return this.serverOrDevice
      .follow('equipmentSequenceList', '/api/plantSequences?includePlants=true', { isShown, copyAfter: 'none' })
      .pipe(
        map(({ value }) => {
          if (!value) throw new Error('Equipment sequences not available offline');
          return value;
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
    return from(stamped).pipe(
      switchMap(item => this.post('/api/plants?fromMobile=1', item)),
      timeout(SAVE_TIMEOUT_MS),
    );
  }

  /** For an item that is there: a lost reply is no failure when the item has the changes. */
  changeEquipmentItem({ plantId, ...values }: EquipmentChanges): Observable<Equipment | null> {
    const { customFields, tags, ...others } = values;
    // they are sent in one way and arrive in another
    const hasTags = ({ tagItems }: Equipment) =>
      tags === undefined || isSame(tagIdsOf(tagItems).map(String).sort(), tags.split('|').filter(Boolean).sort());
    const hasValues = (item: Equipment) =>
      hasTags(item) &&
      Object.entries(others).every(([field, value]) => isSame(item[field as keyof Equipment] ?? null, value)) &&
      (customFields ?? []).every(value => item.customFields?.some(held => isSame({ ...held, ...value }, held)));
    return this.saveEquipmentItem({ plantId, ...values }).pipe(
      catchError(failure => this.findDone(failure, plantId, hasValues)),
    );
  }

  /** Answers the item as it is where somebody has put another sensor there since. */
  removeSensor({ plantId, sensorId }: Equipment): Observable<Equipment | null> {
    return this.askForEquipmentItem(plantId).pipe(
      switchMap(item =>
        item && item.sensorId !== sensorId ? of(item) : this.changeEquipmentItem({ plantId, sensorId: null }),
      ),
    );
  }

  switchEquipmentSensorActivity(plantId: number, sensorActive: boolean): Observable<Equipment | null> {
    return this.post('/api/plants/updateSensorActive', { plantId, sensorActive }).pipe(timeout(TIMEOUT_MS));
  }

  /** Anything but an empty reply means that the item has this sensor now. */
  addSensor(serialNumber: string, securityCode: string, plantId: number): Observable<unknown> {
    const url = `${this.networkService.serverUrl}/api/sensorAdmin/addSensor`;
    const isInIt = ({ sensorId }: Equipment) => sensorId?.toLowerCase() === serialNumber.toLowerCase();
    return this.networkService.post(url, { serialNumber, securityCode, plantId }).pipe(
      timeout(SAVE_TIMEOUT_MS),
      catchError(failure => this.findDone(failure, plantId, isInIt)),
    );
  }

  /** Without a position, the last one that is known stays. */
  async updateEquipmentLocation<Changes extends EquipmentChanges>(changes: Changes): Promise<Changes> {
    const position = await this.positionService.getPosition();
    if (!position) return changes;
    const { latitude, longitude } = position.coords;
    return {
      ...changes,
      latitude,
      longitude,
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

  /** What failed may have been done, and only the reply be lost: the item tells. */
  private findDone(failure: unknown, plantId: number, isDone: (item: Equipment) => boolean): Observable<Equipment> {
    return this.askForEquipmentItem(plantId).pipe(
      // what the server has refused needs no better reason
      catchError(() => (isRefusal(failure) ? of(undefined) : fail())),
      map(item => {
        if (item && isDone(item)) return item;
        throw failure;
      }),
    );
  }

  /**
   * Several megabytes: whoever asks while they are on their way gets the same ones, and they are read only where they
   * bring news.
   */
  private requestItems(): Observable<Equipment[] | null> {
    return defer(() => {
      this.whenRequested = Date.now();
      const { equipment } = this.store.getState().equipmentState;
      const former: FormerReply = { value: equipment, bytes: (equipment && this.replies.get(equipment)) ?? undefined };
      return this.ask(LIST_PATH, { former }).pipe(
        tap(items => items && former.bytes && this.replies.set(items, former.bytes)),
      );
    }).pipe(share());
  }

  /** An item that was saved while the list was on its way is newer than the list. */
  private keepNewer(items: Equipment[]): Equipment[] {
    const shown = this.store.getState().equipmentState.equipment ?? [];
    return shown
      .filter(({ plantId }) => (this.whenHeardOf.get(plantId) ?? 0) > this.whenRequested)
      .reduce((list, item) => upsert(list, 'plantId', item), items);
  }

  private ask(path: string, terms: Terms<Equipment[]> = {}): Observable<Equipment[] | null> {
    return this.serverOrDevice
      .ask(path, listOf(records.equipment), { copyAfter: 'none', ...terms })
      .pipe(map(items => items && items.map(EquipmentUtil.setPrimaryIdName)));
  }

  private post(path: string, body: unknown): Observable<Equipment | null> {
    return this.networkService.post(this.networkService.serverUrl + path, body).pipe(
      switchMap(reply => inShape(records.equipment, reply, path)),
      tap(item => item && this.whenHeardOf.set(item.plantId, Date.now())),
    );
  }
}
