import { inject, Injectable } from '@angular/core';
import {
  catchError,
  defer,
  EMPTY,
  filter,
  forkJoin,
  map,
  merge,
  mergeMap,
  of,
  switchMap,
  take,
  takeUntil,
  timer,
} from 'rxjs';
import { FormActions } from '../forms/engine/form-actions';
import { OfflineServiceProvider } from '../services/offline-service';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { EquipmentActions } from './equipment-actions';
import { EquipmentService } from './equipment-service';

/** So long a form waits for the first list, in milliseconds. */
const PATIENCE = 10_000;
/** The sensors arrive soon after the first list, which takes long to load: they follow that one. */
const JUST_LOADED_MS = 60_000;

@Injectable({ providedIn: 'root' })
export class EquipmentEpics {
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentService = inject(EquipmentService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  private whenLoaded = 0;

  readonly loadEquipmentList: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_LIST_LOAD'),
      mergeMap(({ initialLoad }) =>
        this.equipmentService.loadEquipment(initialLoad).pipe(
          map(({ value: equipments, isCopy }) => {
            if (!equipments) return this.equipmentActions.equipmentListLoadErrorFromEpic('No equipment available');
            if (!isCopy) this.whenLoaded = Date.now();
            return this.equipmentActions.equipmentListLoadedFromEpic(equipments);
          }),
          catchError((error: Error) =>
            of(
              this.equipmentActions.equipmentListLoadErrorFromEpic(
                error.message || 'There was an error loading equipment data',
              ),
            ),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** A form opens with the items that the app knows, and asks for those that are there now: they renew its rows. */
  readonly loadEquipmentListForForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_LIST_LOAD_FOR_FORM'),
      mergeMap(request => {
        const { hasSequenceQuestion, organisationId, selectedForm } = request;
        const load = () => {
          this.equipmentActions.loadEquipmentList(organisationId, true);
          if (hasSequenceQuestion) this.equipmentActions.loadEquipmentSequenceList();
        };
        const { equipmentState, networkStatus } = this.store.getState();
        if (equipmentState.equipment?.length && (equipmentState.equipmentSequences || !hasSequenceQuestion)) {
          if (networkStatus) load();
          return of(this.formActions.formLoadedForOpeningForm(selectedForm, request));
        }
        const loaded$ = forkJoin([
          action$.pipe(actionsOfType('EQUIPMENT_LIST_LOADED', 'EQUIPMENT_LIST_LOAD_ERROR'), take(1)),
          hasSequenceQuestion
            ? action$.pipe(
                actionsOfType('EQUIPMENT_SEQUENCE_LIST_LOADED', 'EQUIPMENT_SEQUENCE_LIST_LOAD_ERROR'),
                take(1),
              )
            : of(null),
        ]);
        const load$ = defer(() => {
          load();
          return EMPTY;
        });
        return merge(loaded$, timer(PATIENCE), load$).pipe(
          take(1),
          map(() => {
            const { equipmentState, networkStatus } = this.store.getState();
            if (networkStatus || !hasSequenceQuestion || equipmentState.equipmentSequences) {
              return this.formActions.formLoadedForOpeningForm(selectedForm, request);
            }
            this.appActions.hideLoading();
            this.appActions.showAlertMessage(
              'Equipment sequences are not available offline. Please connect to the internet and try again.',
              'Error',
            );
            return this.formActions.formDetailLoadError('Equipment sequences not available offline');
          }),
          takeUntil(action$.pipe(actionsOfType('FORM_OPEN_FORM_AND_INSTANCE', 'FORM_AND_INSTANCE_UNSELECT'))),
          whileSignedIn(this.store),
        );
      }),
    );

  /** The dashboard's readings follow a fresh list, which the equipment pages do not see change under them. */
  readonly sensorsLoaded: Epic = action$ =>
    action$.pipe(
      actionsOfType('DASHBOARD_SENSORS_LOADED'),
      mergeMap(() => {
        const { equipment } = this.store.getState().equipmentState;
        if (equipment && Date.now() - this.whenLoaded < JUST_LOADED_MS) {
          return of(this.equipmentActions.equipmentListLoadedForDashboard(equipment));
        }
        return this.equipmentService.loadEquipment(!equipment).pipe(
          take(1),
          map(({ value: equipments }) =>
            equipments
              ? this.equipmentActions.equipmentListLoadedForDashboard(equipments)
              : this.equipmentActions.equipmentListLoadErrorFromEpic('No equipments available'),
          ),
          catchError((error: Error) =>
            of(
              this.equipmentActions.equipmentListLoadErrorFromEpic(
                error.message || 'There was an error loading equipment list',
              ),
            ),
          ),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly loadEquipmentCategoryList: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_CATEGORY_LIST_LOAD'),
      mergeMap(() =>
        this.equipmentService.loadEquipmentCategoryList().pipe(
          map(categories =>
            categories
              ? this.equipmentActions.equipmentCategoryListLoaded(categories)
              : this.equipmentActions.equipmentCategoryListLoadError('No equipment categories available'),
          ),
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
          map(sequences => this.equipmentActions.equipmentSequenceListLoadedFromEpic(sequences)),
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

  /** A saved item is shown as the server has it now; of two opened one after the other, the second. */
  readonly loadEquipmentItem: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_EDIT_EQUIPMENT'),
      switchMap(({ equipment }) => {
        if (!(equipment.plantId > 0)) return of(this.equipmentActions.equipmentSavedOrLoaded(equipment));
        return this.equipmentService.loadEquipmentItem(equipment.plantId, equipment.organisationId).pipe(
          map(item =>
            item
              ? this.equipmentActions.equipmentSavedOrLoaded(item)
              : this.equipmentActions.equipmentError('Could not load equipment item'),
          ),
          catchError((error: Error) =>
            of(this.equipmentActions.equipmentError(error.message || 'Fail to load equipment item')),
          ),
          // what was saved meanwhile is newer
          takeUntil(
            action$.pipe(
              actionsOfType('EQUIPMENT_SAVED_OR_LOADED'),
              filter(saved => saved.equipment.plantId === equipment.plantId),
            ),
          ),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly saveEquipmentItem: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_SAVE_EQUIPMENT'),
      mergeMap(({ equipment }) =>
        this.equipmentService.saveEquipmentItem(equipment).pipe(
          map(saved =>
            saved
              ? this.equipmentActions.equipmentSavedOrLoaded(saved, true)
              : this.equipmentActions.equipmentError('Could not save Equipment item'),
          ),
          catchError((error: Error) =>
            of(this.equipmentActions.equipmentError(error.message || 'Fail to save Equipment item')),
          ),
          // the save itself goes on after a sign-out
          filter(() => this.store.getState().organisationState?.organisationId === equipment.organisationId),
        ),
      ),
    );

  readonly switchEquipmentSensor: Epic = action$ =>
    action$.pipe(
      actionsOfType('EQUIPMENT_ACTIVATE_SENSOR', 'EQUIPMENT_DEACTIVATE_SENSOR'),
      mergeMap(({ plantId, sensorActive }) => {
        const fail = (message?: string) =>
          sensorActive
            ? this.equipmentActions.equipmentSensorActivateError(message || 'Fail to activate')
            : this.equipmentActions.equipmentSensorDeactivateError(message || 'Fail to deactivate');
        return this.equipmentService.switchEquipmentSensorActivity(plantId, sensorActive).pipe(
          map(item => {
            if (!item) return fail();
            return sensorActive
              ? this.equipmentActions.equipmentSensorActivated(item)
              : this.equipmentActions.equipmentSensorDeactivated(item);
          }),
          catchError((error: Error) => of(fail(error.message))),
          whileSignedIn(this.store),
        );
      }),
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
      // the device keeps its list until another has come
      filter(({ type }) => type === 'USER_LOGOUT' || !!this.store.getState().equipmentState.equipment),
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
