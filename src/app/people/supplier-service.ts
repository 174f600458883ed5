import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, type Observable, of, switchMap } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { Supplier } from './supplier';

@Injectable({ providedIn: 'root' })
export class SupplierService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The organisation's suppliers; the copy on the device when the server cannot be reached or has no news. */
  getSuppliers(organisationId: number): Observable<Supplier[] | null> {
    const stored$ = defer(() => this.offlineService.getSuppliers());
    if (!this.store.getState().networkStatus) return stored$;
    const url = `${this.networkService.serverUrl}/api/suppliers?organisationId=${organisationId}`;
    return this.networkService.get<Supplier[]>(url).pipe(
      switchMap(suppliers => (suppliers ? of(suppliers) : stored$)),
      catchError(error => {
        if (!(error instanceof HttpErrorResponse)) throw error;
        Logger.log(LogLevel.WARN, 'supplier-service', 'getSuppliers', 'connected but internet is not working');
        return stored$;
      }),
    );
  }
}
