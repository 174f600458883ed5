import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { catchError, defer, map, type Observable, of, share, switchMap, timeout, TimeoutError } from 'rxjs';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { Equipment, EquipmentCategory, EquipmentSequence } from './equipment';

const TIMEOUT_MS = 10_000;
/** The first list after sign-in may take longer. */
const INITIAL_TIMEOUT_MS = 60_000;

@Injectable({ providedIn: 'root' })
export class EquipmentService {
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** Several megabytes: whoever asks while they are on their way gets the same ones. */
  private readonly items$ = defer(() => this.get<Equipment[]>('/api/plants')).pipe(share());

  /** The organisation's items; also those on the device when the server refuses or takes too long. */
  loadEquipment(isInitialLoad = false): Observable<Equipment[] | null> {
    const request$ = this.items$.pipe(
      timeout(isInitialLoad ? INITIAL_TIMEOUT_MS : TIMEOUT_MS),
      catchError(error => {
        if (error instanceof HttpErrorResponse || error instanceof TimeoutError) return of(null);
        throw error;
      }),
    );
    return this.orStored(request$, this.offlineService.getEquipments);
  }

  loadEquipmentCategoryList(): Observable<EquipmentCategory[]> {
    const request$ = this.get<EquipmentCategory[]>('/api/plantCategories');
    return this.orStored(request$, this.offlineService.getEquipmentCategoryList).pipe(
      map(categories => categories ?? []),
    );
  }

  /** Fails when neither the server nor the device has them: without their order, items cannot be asked for. */
  loadEquipmentSequenceList(): Observable<EquipmentSequence[]> {
    const request$ = this.get<EquipmentSequence[]>('/api/plantSequences?includePlants=true');
    return this.orStored(request$, this.offlineService.getEquipmentSequenceList).pipe(
      map(sequences => {
        if (!sequences) throw new Error('Equipment sequences not available offline');
        return sequences;
      }),
    );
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

  private get<T>(path: string): Observable<T | null> {
    return this.networkService.get<T>(this.networkService.serverUrl + path);
  }

  /** Without a network, and when the server has no news, the copy on the device answers. */
  private orStored<T>(request$: Observable<T | null>, readStored: () => Promise<T | null>): Observable<T | null> {
    const stored$ = defer(readStored);
    return this.store.getState().networkStatus
      ? request$.pipe(switchMap(reply => (reply ? of(reply) : stored$)))
      : stored$;
  }
}
