import { inject, Injectable } from '@angular/core';
import { firstValueFrom, map, type Observable, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import type { Tag } from './task';

/** Finds and creates the short names by which an organisation groups its records. */
@Injectable({ providedIn: 'root' })
export class TagService {
  private readonly networkService = inject(NetworkService);
  private readonly store = inject(AppStore);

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
      .pipe(map(tags => listOf(records.tag)(tags ?? [], 'tags')));
  }

  /** Gives an id to those that have none; they come first. */
  async createNewOnes(tags: Tag[], parentTypeId: number = Configuration.ACTION_PARENT_TYPE_ID): Promise<Tag[]> {
    const newOnes = tags.filter(({ tagId }) => !tagId);
    if (!newOnes.length) return tags;
    const organisationId = this.store.getState().organisationState?.organisationId;
    const body = newOnes.map(tag => ({ ...tag, organisationId, parentTypeId }));
    const created = await firstValueFrom(
      this.networkService.post<Tag[]>(`${this.networkService.serverUrl}/api/tags`, body).pipe(timeout(10_000)),
    );
    if (!created?.length) throw new Error('The tags could not be saved. Please try again.');
    return [...created, ...tags.filter(({ tagId }) => tagId)];
  }
}
