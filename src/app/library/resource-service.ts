import { inject, Injectable } from '@angular/core';
import { catchError, defer, map, type Observable, of, switchMap, timeout } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { Resource, UnprocessedResource } from './resource';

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

  /** What the library keeps for a record such as a site; nothing while the server does not answer. */
  retrieveResourceDetailsOfParent(
    parentId: number,
    parentTypeName: string,
    organisationId: number,
  ): Observable<Resource[]> {
    const query = `organisationId=${organisationId}&assignedTo=${parentTypeName}&assignedToId=${parentId}`;
    return this.networkService
      .get<{ resources?: Resource[] }>(`${this.networkService.serverUrl}/api/resource/search?${query}`)
      .pipe(
        timeout(4000),
        map(reply => reply?.resources ?? []),
        catchError((error: unknown) => {
          const message = 'resourceService.retrieveResourceDetailsOfParent error';
          Logger.log(LogLevel.ERROR, 'resource-service', 'retrieveResourceDetailsOfParent', message, error);
          return of([]);
        }),
      );
  }
}
