import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf, optional, record } from '../services/shape';
import type { Resource, UnprocessedResource } from './resource';

const searchReply = record<{ resources: Resource[] | null }>({ resources: optional(listOf(records.resource)) });

@Injectable({ providedIn: 'root' })
export class ResourceService {
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** The organisation's library. */
  retrieveResourceList(organisationId: number): Observable<UnprocessedResource[] | null> {
    const path = `/api/resources?v=2&organisationId=${organisationId}&fromMobile=1`;
    return this.serverOrDevice.load('resources', path, { copyAfter: 'any' });
  }

  /** What the library keeps for a record such as a site; nothing while the server does not answer. */
  retrieveResourceDetailsOfParent(
    parentId: number,
    parentTypeName: string,
    organisationId: number,
  ): Observable<Resource[]> {
    const query = `organisationId=${organisationId}&assignedTo=${parentTypeName}&assignedToId=${parentId}`;
    return this.serverOrDevice
      .ask(`/api/resource/search?${query}`, searchReply, { limit: 4000, copyAfter: 'any' })
      .pipe(map(reply => reply?.resources ?? []));
  }
}
