import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { ServerOrDevice } from '../services/server-or-device';
import type { Supplier } from './supplier';

@Injectable({ providedIn: 'root' })
export class SupplierService {
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** The organisation's suppliers. */
  getSuppliers(organisationId: number): Observable<Supplier[] | null> {
    return this.serverOrDevice.load('suppliers', `/api/suppliers?organisationId=${organisationId}`);
  }
}
