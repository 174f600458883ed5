import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { NetworkService } from '../services/network-service';
import { Configuration } from '../store/configuration';
import type { Tag } from './task';

/** Finds and creates the short names by which an organisation groups its records. */
@Injectable({ providedIn: 'root' })
export class TagService {
  private readonly networkService = inject(NetworkService);

  /** Tags of one kind of record; all of them without a query. */
  searchTags(
    query: string,
    organisationId: number,
    parentTypeId: number = Configuration.RESOURCE_PARENT_TYPE_ID,
  ): Observable<Tag[]> {
    const parts = [
      ...(parentTypeId ? [`parentTypeId=${parentTypeId}`] : []),
      ...(organisationId ? [`organisationId=${organisationId}`] : []),
      ...(query ? [`query=${encodeURIComponent(query)}`] : []),
    ];
    return this.networkService
      .get<Tag[]>(`${this.networkService.serverUrl}/api/tags${parts.length ? '?' : ''}${parts.join('&')}`)
      .pipe(map(tags => tags ?? []));
  }

  /** Answers them with their ids; null means that none was created. */
  createTags(
    tags: Tag[],
    organisationId: number,
    parentTypeId: number = Configuration.RESOURCE_PARENT_TYPE_ID,
  ): Observable<Tag[] | null> {
    const body = tags.map(tag => ({ ...tag, organisationId, parentTypeId }));
    return this.networkService.post<Tag[]>(`${this.networkService.serverUrl}/api/tags`, body);
  }
}
