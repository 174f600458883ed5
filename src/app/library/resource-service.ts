import { inject, Injectable } from '@angular/core';
import { map, type Observable, of, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf, optional, record } from '../services/shape';
import { AppStore } from '../store/app-store';
import type { Resource } from './resource';
import { splitCategories } from './resource-categories';

const resourceList = listOf(records.resource);
const searchReply = record<{ resources: Resource[] | null }>({ resources: optional(resourceList) });
const nextItem = record<{ originalResource: Resource | null }>({ originalResource: optional(records.resource) });

/** On a bad line, late is better than never. */
const LIMIT_MSECS = 60_000;
const SAVE_LIMIT_MSECS = 30_000;

@Injectable({ providedIn: 'root' })
export class ResourceService {
  private readonly networkService = inject(NetworkService);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** The organisation's library, with a record for each category of a resource: the device's first, then the server's. */
  retrieveResourceList(organisationId: number): Observable<Resource[] | null> {
    const path = `/api/resources?v=2&organisationId=${organisationId}&fromMobile=1`;
    const isShown = !!this.store.getState().resourceState.resourceList;
    return this.serverOrDevice
      .follow('resources', path, { isShown, limit: LIMIT_MSECS, copyAfter: 'any', prepare: splitCategories })
      .pipe(map(({ value }) => value));
  }

  /** One resource with its address and its files; null while the server has no news of it. */
  retrieveSingleResourceDetail(resourceId: number): Observable<Resource | null> {
    return this.serverOrDevice
      .ask(`/api/resources?v=2&id=${resourceId}&showDetail=1`, resourceList)
      .pipe(map(resources => resources?.[0] ?? null));
  }

  /** What the library keeps for a record such as a site; null while the server does not answer. */
  retrieveResourceDetailsOfParent(
    parentId: number,
    parentTypeName: string,
    organisationId: number,
  ): Observable<Resource[] | null> {
    const query = `organisationId=${organisationId}&assignedTo=${parentTypeName}&assignedToId=${parentId}`;
    return this.serverOrDevice
      .ask(`/api/resource/search?${query}`, searchReply, { limit: LIMIT_MSECS, copyAfter: 'any' })
      .pipe(map(reply => reply && (reply.resources ?? [])));
  }

  /** The saved record; null when nothing was saved. */
  saveResourceItem(resource: Resource): Observable<Resource | null> {
    if (!this.store.getState().networkStatus) return of(null);
    return this.networkService
      .post<Resource>(`${this.networkService.serverUrl}/api/resources`, resource)
      .pipe(timeout(SAVE_LIMIT_MSECS));
  }

  /** What an album plays next to the user. */
  getNextPlaylistItem(playlistAlbumId: number): Observable<Resource | null> {
    return this.serverOrDevice
      .ask(`/api/resource/nextPlaylistItem?playlistAlbumId=${playlistAlbumId}`, nextItem, { copyAfter: 'any' })
      .pipe(map(item => item?.originalResource ?? null));
  }

  /** The items of an album, in the order in which they are played; null while the server does not answer. */
  loadPlaylistAlbum(playlistAlbumId: number): Observable<Resource[] | null> {
    const query = `playlistAlbumsToSearch=${playlistAlbumId}&fromMobile=1`;
    return this.serverOrDevice
      .ask(`/api/resource/searchPlaylists?${query}`, searchReply, { limit: LIMIT_MSECS, copyAfter: 'any' })
      .pipe(map(reply => reply && (reply.resources ?? [])));
  }
}
