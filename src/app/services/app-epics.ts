import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import {
  catchError,
  concat,
  concatAll,
  defer,
  EMPTY,
  from,
  ignoreElements,
  map,
  mergeMap,
  Observable,
  of,
  switchMap,
  tap,
  timeout,
  TimeoutError,
} from 'rxjs';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { findInstance, putInstance } from '../forms/engine/instance-identity';
import { actionsOfType } from '../store/actions-of-type';
import type { ActionOfType } from '../store/app-action';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { upsert } from '../store/upsert';
import type { Task } from '../tasks/task';
import { EventService } from './event-service';
import type { GlobalConstant } from './global-constant';
import { GlobalConstantService } from './global-constant-service';
import { Logger, LogLevel } from './logger';
import { MessagingService } from './messaging-service';
import { OfflineServiceProvider } from './offline-service';

const formInstanceChanges = [
  'FORM_INSTANCE_LIST_LOADED',
  'FORM_INSTANCE_LOADED',
  'FORM_UPDATE_FORM_INSTANCE',
  'FORM_ANSWER_SAVED',
  'SITE_SELECT',
  'FORM_BULK_ANSWER_SAVED',
  'EMPTY_FORM_INSTANCE_LIST',
  'USER_LOGOUT',
] as const;
type FormInstanceChange = ActionOfType[(typeof formInstanceChanges)[number]];

const OFFLINE_UPLOAD_LIMIT_MS = 180_000;
const UPLOAD_PROBLEM = 'There was a problem uploading your form, it has been saved offline and will try again later';

/** The work that belongs to no domain: the server's constants, and the copies of the state's lists on the device. */
@Injectable({ providedIn: 'root' })
export class AppEpics {
  private readonly appActions = inject(AppActions);
  private readonly eventService = inject(EventService);
  private readonly formActions = inject(FormActions);
  private readonly globalConstantService = inject(GlobalConstantService);
  private readonly messagingService = inject(MessagingService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** Whether the state has the forms of the selected site, and not only those that were saved since it was selected. */
  private hasFormsOfSite = false;

  readonly selectedDateChanged: Epic = action$ =>
    action$.pipe(
      actionsOfType('SELECTED_DATE_SET'),
      tap(() => {
        const { formState, siteState } = this.store.getState();
        if (formState.availableForms) {
          this.formActions.loadFormInstanceForPeriod('All', formState.availableForms, siteState.selectedSite);
        }
        this.appActions.hideLoading();
      }),
      ignoreElements(),
    );

  readonly uploadOfflineData: Epic = action$ =>
    action$.pipe(
      actionsOfType('OFFLINE_UPLOAD'),
      mergeMap(({ formInstanceDetailsToFindAndUpload: wanted }) => {
        if (this.store.getState().offlineUploadInProgress) {
          return of(this.appActions.offlineUploadSkipDueToUploadInProgress());
        }
        this.appActions.offlineUploadInProgress();
        return from(this.offlineService.uploadOfflineData(wanted)).pipe(
          timeout(OFFLINE_UPLOAD_LIMIT_MS),
          tap(count => this.tellOfUpload(count, wanted)),
          switchMap(count =>
            concat(
              of(this.appActions.offlineDataUploaded(count)),
              // the state has just forgotten all of them, also those that still wait
              defer(() => this.offlineService.getFormInstanceUpdates()).pipe(ignoreElements()),
            ),
          ),
          catchError(error => of(this.reportUploadFailure(error))),
        );
      }),
    );

  readonly loadGlobalConstants: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOAD_GLOBAL_CONSTANT'),
      mergeMap(({ organisationId, forMaintenanceWindow }) =>
        this.globalConstantService.getGlobalConstants(forMaintenanceWindow).pipe(
          map(constants => {
            if (!constants) throw new Error('No globalConstants available');
            this.keepGlobalConstants(constants);
            return this.appActions.globalConstantLoaded(constants, organisationId, forMaintenanceWindow);
          }),
          catchError(error => {
            if (!forMaintenanceWindow) {
              this.appActions.hideLoading();
              this.appActions.showAlertMessage(
                'Oops we could not load your configuration. Please close the app and restart.',
              );
            }
            return of(this.appActions.globalConstantLoadError(error.message));
          }),
        ),
      ),
    );

  readonly sendTextMessage: Epic = action$ =>
    action$.pipe(
      actionsOfType('SEND_TEXT_MESSAGE'),
      mergeMap(({ message, mobileNumber }) => {
        const { organisationId } = this.store.getState().organisationState!;
        return this.messagingService.sendTextMessage(message, mobileNumber, organisationId).pipe(
          map(response => {
            if (response === null) throw new Error('There was an error sending invitation text');
            void this.offlineService.displayToast('Text invitation sent');
            return this.appActions.textMessageSent(response);
          }),
          catchError(error => {
            void this.offlineService.displayToast('Text invitation count not be sent');
            return of(this.appActions.textMessageSendError(error.message));
          }),
        );
      }),
    );

  readonly syncFormInstancesToOfflineStorageReducer: Epic = action$ =>
    action$.pipe(
      actionsOfType(...formInstanceChanges),
      map(action => this.formInstancesToKeep(action)),
      concatAll(),
      map(formInstances => {
        void this.offlineService.saveInstances(formInstances);
        return this.appActions.offlineStorageFormInstanceSync(formInstances);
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

  readonly syncCustomFieldsToOfflineStorageReducer: Epic = action$ =>
    action$.pipe(
      actionsOfType('CUSTOM_FIELDS_LOADED', 'USER_LOGOUT'),
      map(() => {
        const customFields = this.store.getState().customFieldState.customFields ?? [];
        void this.offlineService.saveCustomFields(customFields);
        return this.appActions.offlineStorageCustomFieldSync(customFields);
      }),
    );

  readonly syncTasksToOfflineStorageReducer: Epic = action$ =>
    action$.pipe(
      actionsOfType('TASKS_LOADED', 'TASK_SAVED_OR_LOADED', 'USER_LOGOUT'),
      map(action =>
        action.type === 'TASK_SAVED_OR_LOADED'
          ? this.storedTasksWith(action.task)
          : of(this.store.getState().tasksState.tasksList),
      ),
      concatAll(),
      map(tasksList => {
        void this.offlineService.saveTaskList(tasksList);
        return this.appActions.offlineStorageTaskListSync(tasksList);
      }),
    );

  readonly testingCrashThrowError: Epic = action$ =>
    action$.pipe(
      actionsOfType('TESTING_CRASH_THROW_ERROR_IN_EPIC'),
      map(() => {
        throw new Error('This is a test error from TESTING_CRASH_THROW_ERROR_IN_EPIC');
      }),
    );

  readonly testingCrashThrowErrorAsync: Epic = action$ =>
    action$.pipe(
      actionsOfType('TESTING_CRASH_THROW_ERROR_IN_EPIC_ASYNC'),
      mergeMap(async () => {
        try {
          await new Promise((_, reject) => setTimeout(reject, 1000, 'Test message'));
          return this.appActions.testingCrashThrowErrorInEpicAsyncComplete();
        } catch (error) {
          Logger.log(LogLevel.DEBUG, 'app-epics', 'testingCrashThrowErrorAsync', 'catching error:', error);
          return this.appActions.testingCrashThrowErrorInEpicAsyncFailed(
            'There was an error caught in testingAsyncMethod',
          );
        }
      }),
    );

  readonly testingCrashHeartBeat: Epic = action$ =>
    action$.pipe(
      actionsOfType('TESTING_CRASH_HEART_BEAT'),
      map(() => this.appActions.testingCrashHeartBeatComplete()),
    );

  private tellOfUpload(count: number, wanted?: FormInstance): void {
    setTimeout(() => this.appActions.hideLoading('app-epic uploadOfflineData'), 1500);
    if (count) {
      const all = `${count} form(s) have been uploaded to the server.`;
      this.appActions.showToastMessage(wanted ? `${wanted.formName} is uploaded` : all);
      this.eventService.offlineFormUploadedEvent.emit(true);
    } else if (this.store.getState().offlineState.length) {
      this.appActions.showToastMessage(UPLOAD_PROBLEM);
    }
  }

  private reportUploadFailure(error: Error) {
    Logger.log(LogLevel.ERROR, 'app-epics', 'uploadOfflineData', 'catching error:', error);
    this.appActions.hideLoading();
    this.eventService.throwErrorEvent.emit(error);
    const { isForeground } = this.store.getState();
    if (error instanceof TimeoutError || error instanceof HttpErrorResponse) {
      if (isForeground) this.appActions.showToastMessage(UPLOAD_PROBLEM);
      return this.appActions.offlineUploadError(error.message || 'There was error uploading offline data');
    }
    const message = error.message || 'There was an error uploading locally saved forms';
    if (isForeground) this.appActions.showAlertMessage(message);
    return this.appActions.offlineUploadError(message);
  }

  private keepGlobalConstants(constants: GlobalConstant): void {
    void this.offlineService.saveGlobalConstant(constants);
    if (constants.faultReasonResourceType) {
      Configuration.CORRECTIVE_ACTIONS_RESOURCE_TYPE_ID = constants.faultReasonResourceType;
    }
  }

  /** The state has no other tasks when they could not be loaded; the device still does. */
  private storedTasksWith(task: Task): Observable<Task[]> {
    return task.bulletinId
      ? defer(async () => upsert(await this.offlineService.getTaskList(), 'bulletinId', task))
      : EMPTY;
  }

  /**
   * The list that the device keeps after a change; nothing when it keeps the one it has.
   * Without a network, and while a site's forms load, the state holds less than the device, whose copy answers for the
   * day's forms when they cannot be had.
   */
  private formInstancesToKeep(action: FormInstanceChange): Observable<FormInstance[]> {
    const { formState, networkStatus, siteState } = this.store.getState();
    const held = formState.formInstances ?? [];
    switch (action.type) {
      case 'USER_LOGOUT':
      case 'EMPTY_FORM_INSTANCE_LIST':
        this.hasFormsOfSite = false;
        return of([]);
      case 'SITE_SELECT': {
        this.hasFormsOfSite = false;
        const siteBefore = siteState.selectedSite;
        const hasChanged = siteBefore && siteBefore.siteId !== action.selectedSite?.siteId;
        return networkStatus && hasChanged ? of([]) : EMPTY;
      }
      case 'FORM_INSTANCE_LIST_LOADED':
        if (action.fromLocalStore || action.isCompact) return EMPTY;
        this.hasFormsOfSite = true;
        return networkStatus ? of(held) : EMPTY;
      default: {
        if (networkStatus && this.hasFormsOfSite) return of(held);
        const changed = 'formInstance' in action ? [action.formInstance] : action.updatedFormInstances;
        return defer(async () => {
          const stored = (await this.offlineService.getInstances()) ?? [];
          return changed.reduce(
            (list, one) => (one ? putInstance(list, findInstance(held, one) ?? one) : list),
            stored,
          );
        });
      }
    }
  }
}
