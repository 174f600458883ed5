import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { CustomField } from './custom-field';

@Injectable({ providedIn: 'root' })
export class CustomFieldActions {
  private readonly store = inject(AppStore);

  /** The fields of one kind of record. */
  loadCustomFields(parentTypeId: number) {
    return this.store.dispatch({ type: 'CUSTOM_FIELDS_LOAD', parentTypeId } as const);
  }

  customFieldsLoaded(customFields: CustomField[], parentTypeId: number) {
    return { type: 'CUSTOM_FIELDS_LOADED', parentTypeId, customFields } as const;
  }

  customFieldLoadError(message: string, parentTypeId: number) {
    return { type: 'CUSTOM_FIELDS_LOAD_ERROR', parentTypeId, message } as const;
  }
}
