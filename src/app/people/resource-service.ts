import { inject, Injectable } from '@angular/core';
import { catchError, defer, type Observable, of, switchMap } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { UnprocessedResource } from './resource';

@Injectable({ providedIn: 'root' })
export class ResourceService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The organisation's library; the copy on the device whenever the server does not answer with one. */
  retrieveResourceList(organisationId: number): Observable<UnprocessedResource[] | null> {
    const stored$ = defer(() => this.offlineService.getResources());
    if (!this.store.getState().networkStatus) return stored$;
    const url = `${this.networkService.serverUrl}/api/resources?v=2&organisationId=${organisationId}&fromMobile=1`;
    return this.networkService.get<UnprocessedResource[]>(url).pipe(
      catchError(() => {
        Logger.log(LogLevel.WARN, 'resource-service', 'retrieveResourceList', 'connected but internet is not working');
        return of(null);
      }),
      switchMap(resources => (resources ? of(resources) : stored$)),
    );
  }
}
