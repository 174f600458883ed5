import { inject, Injectable } from '@angular/core';
import { map, type Observable, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import { NewRecords } from './new-records';
import type { Supplier } from './supplier';

const DETAIL_LIMIT_MSECS = 10_000;
const SAVE_LIMIT_MSECS = 30_000;

const listPath = (organisationId: number) => `/api/suppliers?organisationId=${organisationId}`;

@Injectable({ providedIn: 'root' })
export class SupplierService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly newSuppliers = new NewRecords<Supplier>('supplierId', ({ name }) => name);

  /** The organisation's suppliers: those that the device knows first, then those of the server. */
  getSuppliers(organisationId: number): Observable<Supplier[] | null> {
    const isShown = !!this.store.getState().supplierState.supplierList;
    return this.serverOrDevice
      .follow('suppliers', listPath(organisationId), { isShown })
      .pipe(map(({ value }) => value));
  }

  /** A list of the one supplier; null when there is no news of it. */
  getSupplierDetail(supplierId: number, includeResources = false): Observable<Supplier[] | null> {
    const path = `/api/suppliers?id=${supplierId}${includeResources ? '&includeResources=1' : ''}`;
    return this.serverOrDevice.ask(path, listOf(records.supplier), { limit: DETAIL_LIMIT_MSECS, copyAfter: 'any' });
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  addSupplier(supplier: Supplier): Observable<Supplier | null> {
    return this.newSuppliers.save(supplier, this.store.getState().supplierState.supplierList, {
      load: () => this.serverOrDevice.ask(listPath(supplier.organisationId!), listOf(records.supplier)),
      post: record =>
        this.networkService
          .post<Supplier>(`${this.networkService.serverUrl}/api/suppliers?fromMobile=1`, record)
          .pipe(timeout(SAVE_LIMIT_MSECS)),
    });
  }
}
