import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { SupplierActions } from './supplier-actions';
import { SupplierService } from './supplier-service';

@Injectable({ providedIn: 'root' })
export class SupplierEpics {
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);
  private readonly supplierActions = inject(SupplierActions);
  private readonly supplierService = inject(SupplierService);

  readonly loadSupplierList: Epic = action$ =>
    action$.pipe(
      actionsOfType('SUPPLIER_LIST_LOAD'),
      mergeMap(({ orgId }) =>
        this.supplierService.getSuppliers(orgId).pipe(
          map(suppliers => {
            if (suppliers) void this.offlineService.saveSuppliers(suppliers);
            return this.supplierActions.supplierListLoaded(suppliers);
          }),
          catchError((error: Error) =>
            of(this.supplierActions.supplierListLoadError(error.message || 'There was an error loading supplier list')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );
}
