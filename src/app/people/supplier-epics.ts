import { inject, Injectable } from '@angular/core';
import {
  catchError,
  concatMap,
  EMPTY,
  filter,
  ignoreElements,
  map,
  mergeMap,
  of,
  startWith,
  switchMap,
  tap,
} from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { tellUnsaved } from '../services/saving';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { askAgainAfter } from '../services/ask-again-after';
import { SupplierActions } from './supplier-actions';
import { SupplierService } from './supplier-service';

@Injectable({ providedIn: 'root' })
export class SupplierEpics {
  private readonly appActions = inject(AppActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);
  private readonly supplierActions = inject(SupplierActions);
  private readonly supplierService = inject(SupplierService);

  readonly loadSupplierList: Epic = action$ =>
    action$.pipe(
      actionsOfType('SUPPLIER_LIST_LOAD'),
      mergeMap(({ orgId }) =>
        askAgainAfter(action$.pipe(actionsOfType('SUPPLIER_SAVED')), () =>
          this.supplierService.getSuppliers(orgId),
        ).pipe(
          map(suppliers => this.supplierActions.supplierListLoaded(suppliers)),
          catchError((error: Error) =>
            of(this.supplierActions.supplierListLoadError(error.message || 'There was an error loading supplier list')),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** The editor gets the supplier opened last as the list has it, and what the server says of it later. */
  readonly loadSupplierDetail: Epic = action$ =>
    action$.pipe(
      actionsOfType('SUPPLIER_SELECT'),
      switchMap(({ selectedSupplier }) => {
        const { supplierId } = selectedSupplier;
        const detail$ = askAgainAfter(action$.pipe(actionsOfType('SUPPLIER_SAVED')), () =>
          supplierId > 0 ? this.supplierService.getSupplierDetail(supplierId) : EMPTY,
        );
        return detail$.pipe(
          startWith([selectedSupplier]),
          filter(([supplier]) => !!supplier),
          map(([supplier]) => this.supplierActions.supplierSelected(supplier)),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly saveSupplier: Epic = action$ =>
    action$.pipe(
      actionsOfType('SUPPLIER_SAVE'),
      // in turn, so that the last change of a supplier is the one that stays
      concatMap(({ selectedSupplier, opened }) => {
        const { organisationId } = this.store.getState().organisationState ?? {};
        return this.supplierService.addSupplier(selectedSupplier, opened).pipe(
          map(saved => saved ?? new Error('Unable to save Supplier')),
          catchError((error: Error) => of(error)),
          // the save itself goes on after a sign-out
          filter(() => this.store.getState().organisationState?.organisationId === organisationId),
          map(result => {
            if (!('supplierId' in result)) {
              this.appActions.showToastMessage(tellUnsaved(result, `${selectedSupplier.name} could not be saved`));
              return this.supplierActions.supplierSaveError(result.message || 'There was an error saving the Supplier');
            }
            this.appActions.showToastMessage(`${result.name} has been saved`);
            return this.supplierActions.supplierSaved(result);
          }),
        );
      }),
    );

  /** Without a network, the list is read from the device again. */
  readonly storeSavedSupplier: Epic = action$ =>
    action$.pipe(
      actionsOfType('SUPPLIER_SAVED'),
      tap(() => {
        const { supplierList } = this.store.getState().supplierState;
        if (supplierList) void this.offlineService.saveSuppliers(supplierList);
      }),
      ignoreElements(),
    );
}
