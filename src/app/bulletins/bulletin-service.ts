import { inject, Injectable } from '@angular/core';
import { defer, type Observable, of, switchMap } from 'rxjs';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { Bulletin } from './bulletin';

@Injectable({ providedIn: 'root' })
export class BulletinService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The organisation's records, or those of one supplier; without news from the server, the ones on the device. */
  getBulletins(organisationId: number, supplierId?: number | null): Observable<Bulletin[] | null> {
    const stored$ = defer(() => this.offlineService.getBulletins());
    if (!this.store.getState().networkStatus) return stored$;
    const query = [
      ...(organisationId ? [`organisationId=${organisationId}`] : []),
      ...(supplierId ? [`supplierId=${supplierId}`] : []),
    ];
    return this.networkService
      .get<Bulletin[]>(`${this.networkService.serverUrl}/api/bulletins?${query.join('&')}`)
      .pipe(switchMap(bulletins => (bulletins ? of(bulletins) : stored$)));
  }
}
