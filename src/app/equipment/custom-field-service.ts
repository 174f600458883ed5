import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { ServerOrDevice } from '../services/server-or-device';
import { AppStore } from '../store/app-store';
import type { CustomField } from './custom-field';

@Injectable({ providedIn: 'root' })
export class CustomFieldService {
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** The fields of one kind of record: those that the device knows first, then those of the server. */
  loadCustomFields(parentTypeId: number): Observable<CustomField[] | null> {
    const isAskedFor = (field: CustomField) => field.parentTypeId === parentTypeId;
    const isShown = !!this.store.getState().customFieldState.customFields?.some(isAskedFor);
    return this.serverOrDevice
      .follow('customFields', `/api/customFields?parentTypeId=${parentTypeId}`, { isShown, copyAfter: 'none' })
      .pipe(map(({ value }) => value && value.filter(isAskedFor)));
  }
}
