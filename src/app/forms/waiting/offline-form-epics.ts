import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import {
  catchError,
  concatAll,
  defer,
  EMPTY,
  from,
  map,
  mergeMap,
  Observable,
  of,
  tap,
  timeout,
  TimeoutError,
} from 'rxjs';
import { EventService } from '../../services/event-service';
import { Logger, LogLevel } from '../../services/logger';
import { OfflineServiceProvider } from '../../services/offline-service';
import { actionsOfType } from '../../store/actions-of-type';
import type { ActionOfType } from '../../store/app-action';
import { AppActions } from '../../store/app-actions';
import { AppStore, type Epic } from '../../store/app-store';
import type { FormInstance } from '../engine/form';
import { findInstance, mergeInstances } from '../engine/instance-identity';
import { isDateInRange } from '../engine/scheduled-forms';
import { OfflineUpload } from './offline-upload';
import { formsToUpload } from './upload-times';

const formInstanceChanges = [
  'FORM_INSTANCE_LIST_LOADED',
  'FORM_INSTANCE_LOADED',
  'FORM_INSTANCE_DELETED',
  'FORM_UPDATE_FORM_INSTANCE',
  'FORM_ANSWER_SAVED',
  'SITE_SELECT',
  'FORM_BULK_ANSWER_SAVED',
  'EMPTY_FORM_INSTANCE_LIST',
  'USER_LOGOUT',
] as const;
type FormInstanceChange = ActionOfType[(typeof formInstanceChanges)[number]];

/** The longest period that a list of saved forms shows. */
const DAYS_KEPT = 31;
const OFFLINE_UPLOAD_LIMIT_MS = 180_000;
const UPLOAD_PROBLEM = 'There was a problem uploading your form, it has been saved offline and will try again later';

/** Sends the forms that wait on the device, and keeps a copy of the day's forms for when the server cannot be reached. */
@Injectable({ providedIn: 'root' })
export class OfflineFormEpics {
  private readonly appActions = inject(AppActions);
  private readonly eventService = inject(EventService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly offlineUpload = inject(OfflineUpload);
  private readonly store = inject(AppStore);

  /** What the state held after the last change. */
  private held: FormInstance[] | null = null;
  /** What the device holds, once it was needed: more than the state, which has only what was asked for in this run. */
  private kept?: FormInstance[];

  readonly uploadOfflineData: Epic = action$ =>
    action$.pipe(
      actionsOfType('OFFLINE_UPLOAD'),
      mergeMap(({ formInstanceDetailsToFindAndUpload: wanted, isQuiet }) => {
        if (this.store.getState().offlineUploadInProgress) {
          return of(this.appActions.offlineUploadSkipDueToUploadInProgress());
        }
        this.appActions.offlineUploadInProgress();
        return from(this.offlineUpload.upload(wanted, isQuiet)).pipe(
          timeout(OFFLINE_UPLOAD_LIMIT_MS),
          tap(count => this.tellOfUpload(count, isQuiet, wanted)),
          map(count => this.appActions.offlineDataUploaded(count)),
          catchError(error => of(this.reportUploadFailure(error, isQuiet))),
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

  private tellOfUpload(count: number, isQuiet: boolean, wanted?: FormInstance): void {
    if (!isQuiet) setTimeout(() => this.hideUpload(), 1500);
    if (count) {
      const all = `${count} form(s) have been uploaded to the server.`;
      this.appActions.showToastMessage(wanted ? `${wanted.formName} is uploaded` : all);
      this.eventService.offlineFormUploadedEvent.emit(true);
    } else if (!isQuiet && formsToUpload(this.store.getState()).length) {
      this.appActions.showToastMessage(UPLOAD_PROBLEM);
    }
  }

  private reportUploadFailure(error: Error, isQuiet: boolean) {
    Logger.log(LogLevel.ERROR, 'offline-form-epics', 'uploadOfflineData', 'catching error:', error);
    if (isQuiet) return this.appActions.offlineUploadError(error.message);
    this.hideUpload();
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

  /** The list of saved forms covers itself while one of them goes up. */
  private hideUpload(): void {
    this.appActions.showUpload(false);
    this.appActions.hideLoading('offline-form-epics uploadOfflineData');
  }

  /** The list that the device keeps after a change; nothing when it keeps the one it has. */
  private formInstancesToKeep(action: FormInstanceChange): Observable<FormInstance[]> {
    const { formState, networkStatus, siteState } = this.store.getState();
    const [former, held] = [this.held, formState.formInstances];
    this.held = held;
    const forget = defer(() => of((this.kept = [])));
    switch (action.type) {
      case 'USER_LOGOUT':
      case 'EMPTY_FORM_INSTANCE_LIST':
        return forget;
      case 'SITE_SELECT': {
        // without a network, those of the former site cannot be had again
        const hasChanged = siteState.selectedSite && siteState.selectedSite.siteId !== action.selectedSite?.siteId;
        return networkStatus && hasChanged ? forget : EMPTY;
      }
      case 'FORM_INSTANCE_LIST_LOADED':
        if (action.fromLocalStore) return EMPTY;
    }
    if (!held || held === former) return EMPTY;
    return defer(async () => {
      this.kept ??= ((await this.offlineService.getInstances()) ?? []).filter(isRecent);
      const left = this.kept.filter(instance => !findInstance(former, instance) || findInstance(held, instance));
      return (this.kept = mergeInstances(left, held));
    });
  }
}

const isRecent = (instance: FormInstance) =>
  isDateInRange(instance, dayjs().subtract(DAYS_KEPT, 'day').valueOf(), Infinity);
