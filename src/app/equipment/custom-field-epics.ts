import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { CustomFieldActions } from './custom-field-actions';
import { CustomFieldService } from './custom-field-service';

@Injectable({ providedIn: 'root' })
export class CustomFieldEpics {
  private readonly appActions = inject(AppActions);
  private readonly customFieldActions = inject(CustomFieldActions);
  private readonly customFieldService = inject(CustomFieldService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly loadCustomFields: Epic = action$ =>
    action$.pipe(
      actionsOfType('CUSTOM_FIELDS_LOAD'),
      mergeMap(({ parentTypeId }) =>
        this.customFieldService.loadCustomFields(parentTypeId).pipe(
          map(fields =>
            fields
              ? this.customFieldActions.customFieldsLoaded(fields, parentTypeId)
              : this.customFieldActions.customFieldLoadError('No custom fields available', parentTypeId),
          ),
          catchError((error: Error) =>
            of(
              this.customFieldActions.customFieldLoadError(
                error.message || 'There was an error loading custom fields',
                parentTypeId,
              ),
            ),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly syncCustomFieldsToOfflineStorageReducer: Epic = action$ =>
    action$.pipe(
      actionsOfType('CUSTOM_FIELDS_LOADED', 'USER_LOGOUT'),
      map(() => {
        const customFields = this.store.getState().customFieldState.customFields ?? [];
        void this.offlineService.saveCustomFields(customFields);
        return this.appActions.offlineStorageCustomFieldSync(customFields);
      }),
    );
}
