import { inject, Injectable } from '@angular/core';
import { map, type Observable, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { joinedBy, type JoinedLists, WholeRecords } from '../services/whole-records';
import { AppStore } from '../store/app-store';
import type { Supplier } from './supplier';

const SAVE_LIMIT_MSECS = 30_000;
/** For a list that nobody waits for, or of which there is nothing to show yet. */
const LIST_LIMIT_MSECS = 45_000;

const listPath = (organisationId: number) => `/api/suppliers?organisationId=${organisationId}`;
const detailPath = (supplierId: number) => `/api/suppliers?id=${supplierId}`;

export const supplierLists: JoinedLists<Supplier> = { goodsSupplied: joinedBy('|') };

@Injectable({ providedIn: 'root' })
export class SupplierService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly savedSuppliers = new WholeRecords<Supplier>(
    this.store,
    'supplierId',
    ({ name }) => name,
    supplierLists,
  );

  /** The organisation's suppliers: those that the device knows first, then those of the server. */
  getSuppliers(organisationId: number): Observable<Supplier[] | null> {
    const isShown = !!this.store.getState().supplierState.supplierList;
    return this.serverOrDevice
      .follow('suppliers', listPath(organisationId), { isShown, limit: LIST_LIMIT_MSECS })
      .pipe(map(({ value }) => value));
  }

  /** A list of the one supplier, which the app shows as its own list has it until the server has told. */
  getSupplierDetail(supplierId: number, includeResources = false): Observable<Supplier[]> {
    const path = detailPath(supplierId) + (includeResources ? '&includeResources=1' : '');
    return this.serverOrDevice.news(path, listOf(records.supplier));
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  addSupplier(edited: Supplier, opened: Supplier): Observable<Supplier | null> {
    const path = edited.supplierId > 0 ? detailPath(edited.supplierId) : listPath(edited.organisationId!);
    return this.savedSuppliers.save(edited, opened, {
      look: () => this.serverOrDevice.ask(path, listOf(records.supplier), { limit: SAVE_LIMIT_MSECS }),
      post: record =>
        this.networkService
          .post<Supplier>(`${this.networkService.serverUrl}/api/suppliers?fromMobile=1`, record)
          .pipe(timeout(SAVE_LIMIT_MSECS)),
    });
  }
}
