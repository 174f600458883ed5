import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { ServerOrDevice } from '../services/server-or-device';
import type { Bulletin } from './bulletin';

@Injectable({ providedIn: 'root' })
export class BulletinService {
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** The organisation's records, or those of one supplier. */
  getBulletins(organisationId: number, supplierId?: number | null): Observable<Bulletin[] | null> {
    const query = [
      ...(organisationId ? [`organisationId=${organisationId}`] : []),
      ...(supplierId ? [`supplierId=${supplierId}`] : []),
    ];
    return this.serverOrDevice.load('bulletins', `/api/bulletins?${query.join('&')}`, { copyAfter: 'none' });
  }
}
