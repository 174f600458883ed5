import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { EquipmentActions } from './equipment-actions';
import { EquipmentService } from './equipment-service';
import { EquipmentUtil } from './equipment-util';

@Injectable({ providedIn: 'root' })
export class EquipmentEpics {
  private readonly appActions = inject(AppActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentService = inject(EquipmentService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly loadEquipmentList: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_LIST_LOAD'),
      mergeMap(({ initialLoad }) =>
        this.equipmentService.loadEquipment(initialLoad).pipe(
          map(equipments =>
            equipments
              ? this.equipmentActions.equipmentListLoaded(equipments.map(EquipmentUtil.setPrimaryIdName))
              : this.equipmentActions.equipmentListLoadError('No equipment available'),
          ),
          catchError((error: Error) =>
            of(
              this.equipmentActions.equipmentListLoadError(
                error.message || 'There was an error loading equipment data',
              ),
            ),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** The dashboard's readings follow a fresh list, which the equipment pages do not see change under them. */
  readonly sensorsLoaded: Epic = action$ =>
    action$.pipe(
      actionsOfType('DASHBOARD_SENSORS_LOADED'),
      mergeMap(() =>
        this.equipmentService.loadEquipment().pipe(
          map(equipments => {
            if (!equipments) return this.equipmentActions.equipmentListLoadError('No equipments available');
            void this.offlineService.saveEquipments(equipments);
            return this.equipmentActions.equipmentListLoadedForDashboard(equipments);
          }),
          catchError((error: Error) =>
            of(
              this.equipmentActions.equipmentListLoadError(
                error.message || 'There was an error loading equipment list',
              ),
            ),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly loadEquipmentCategoryList: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_CATEGORY_LIST_LOAD'),
      mergeMap(() =>
        this.equipmentService.loadEquipmentCategoryList().pipe(
          map(categories => this.equipmentActions.equipmentCategoryListLoaded(categories)),
          catchError((error: Error) =>
            of(
              this.equipmentActions.equipmentCategoryListLoadError(
                error.message || 'There was an error loading equipment category list',
              ),
            ),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly loadEquipmentSequenceList: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_SEQUENCE_LIST_LOAD'),
      mergeMap(() =>
        this.equipmentService.loadEquipmentSequenceList().pipe(
          map(sequences => {
            void this.offlineService.saveEquipmentSequenceList(sequences);
            return this.equipmentActions.equipmentSequenceListLoaded(sequences);
          }),
          catchError((error: Error) =>
            of(
              this.equipmentActions.equipmentSequenceListLoadError(
                error.message || 'There was an error loading equipment sequence list',
              ),
            ),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly syncEquipmentToOfflineStorageReducer: Epic = action$ =>
    action$.pipe(
      actionsOfType(
        'EQUIPMENT_LIST_LOADED',
        'EQUIPMENT_ACTIVATED_SENSOR',
        'EQUIPMENT_DEACTIVATED_SENSOR',
        'EQUIPMENT_SAVED_OR_LOADED',
        'USER_LOGOUT',
      ),
      map(() => {
        const equipment = this.store.getState().equipmentState.equipment ?? [];
        void this.offlineService.saveEquipments(equipment);
        return this.appActions.offlineStorageEquipmentSync(equipment);
      }),
    );

  readonly syncEquipmentCategoryListToOfflineStorageReducer: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_CATEGORY_LIST_LOADED', 'USER_LOGOUT'),
      map(() => {
        const categories = this.store.getState().equipmentState.equipmentCategories ?? [];
        void this.offlineService.saveEquipmentCategoryList(categories);
        return this.appActions.offlineStorageEquipmentCategoryListSync(categories);
      }),
    );
}
