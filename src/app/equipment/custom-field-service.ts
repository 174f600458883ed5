import { inject, Injectable } from '@angular/core';
import { type Observable, switchMap } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import type { CustomField } from './custom-field';

@Injectable({ providedIn: 'root' })
export class CustomFieldService {
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** The fields of one kind of record. */
  loadCustomFields(parentTypeId: number): Observable<CustomField[]> {
    return this.serverOrDevice
      .ask(`/api/customFields?parentTypeId=${parentTypeId}`, listOf(records.customField), { copyAfter: 'none' })
      .pipe(switchMap(async fields => fields ?? this.readStored(parentTypeId)));
  }

  private async readStored(parentTypeId: number): Promise<CustomField[]> {
    const fields = await this.offlineService.getCustomFields();
    return (fields ?? []).filter(field => field.parentTypeId === parentTypeId);
  }
}
