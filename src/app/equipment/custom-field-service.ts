import { inject, Injectable } from '@angular/core';
import { defer, type Observable, of, switchMap } from 'rxjs';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { CustomField } from './custom-field';

@Injectable({ providedIn: 'root' })
export class CustomFieldService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The fields of one kind of record; those on the device without a network or news from the server. */
  loadCustomFields(parentTypeId: number): Observable<CustomField[]> {
    const stored$ = defer(() => this.readStored(parentTypeId));
    if (!this.store.getState().networkStatus) return stored$;
    return this.networkService
      .get<CustomField[]>(`${this.networkService.serverUrl}/api/customFields?parentTypeId=${parentTypeId}`)
      .pipe(switchMap(fields => (fields ? of(fields) : stored$)));
  }

  private async readStored(parentTypeId: number): Promise<CustomField[]> {
    const fields = await this.offlineService.getCustomFields();
    return (fields ?? []).filter(field => field.parentTypeId === parentTypeId);
  }
}
