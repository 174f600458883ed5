import { inject, Injectable } from '@angular/core';
import { catchError, ignoreElements, map, mergeMap, of, tap } from 'rxjs';
import { askAgainAfter } from '../services/ask-again-after';
import { Logger, LogLevel } from '../services/logger';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { tellUnsaved } from '../services/saving';
import { AppActions } from '../store/app-actions';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { FormReportActions } from './form-report-actions';
import { ReportService } from './form-report-service';

@Injectable({ providedIn: 'root' })
export class FormReportEpics {
  private readonly appActions = inject(AppActions);
  private readonly formReportActions = inject(FormReportActions);
  private readonly formReportService = inject(ReportService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  readonly loadFormReportList: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_REPORT_LIST_LOAD'),
      mergeMap(({ userId, organisationId, forceRefresh }) =>
        askAgainAfter(action$.pipe(actionsOfType('FORM_REPORT_LIST_ADDED_ACTION')), () =>
          this.formReportService.retrieveReportList(userId, organisationId, forceRefresh),
        ).pipe(
          map(reports =>
            reports
              ? this.formReportActions.formReportListLoaded(reports)
              : this.formReportActions.formReportListLoadError('The form reports could not be loaded'),
          ),
          catchError(error => of(this.formReportActions.formReportListLoadError(error))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly deleteFormReport: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_REPORT_LIST_DELETE_ACTION'),
      mergeMap(({ formReportId, deletedByUserId }) =>
        this.formReportService.deleteReport(formReportId, deletedByUserId).pipe(
          map(() => {
            Logger.log(LogLevel.INFO, 'form-report-epics', 'deleteFormReport', formReportId);
            void this.popUpService.showToast({ message: 'Form report deleted' }, 3000);
            return this.formReportActions.formReportDeleted();
          }),
          catchError(error => {
            this.reportFailure(tellUnsaved(error, 'The form report could not be deleted'));
            return of(this.formReportActions.formReportDeleteError(error));
          }),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly addFormReport: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_REPORT_LIST_ADD_ACTION'),
      mergeMap(({ userId, organisationId, reportDetail }) =>
        this.formReportService.addReport(userId, organisationId, reportDetail).pipe(
          map(added => {
            Logger.log(LogLevel.INFO, 'form-report-epics', 'addFormReport', added.formReportId);
            return this.formReportActions.formReportAdded(added);
          }),
          catchError(error => {
            this.reportFailure(tellUnsaved(error, 'The form report could not be saved'));
            return of(this.formReportActions.formReportAddError(error));
          }),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly storeFormReports: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_REPORT_LIST_ADDED_ACTION', 'FORM_REPORT_LIST_DELETED_ACTION'),
      tap(() => {
        const { formReportList } = this.store.getState().formReportState;
        if (formReportList) void this.offlineService.saveReportList(formReportList);
      }),
      ignoreElements(),
    );

  /** What the user did not get rid of comes back. */
  private reportFailure(message: string): void {
    const { organisationState, userState } = this.store.getState();
    if (!organisationState || !userState.user) return;
    this.appActions.showToastMessage(message);
    this.formReportActions.loadFormReportList(organisationState.organisationId, userState.user.userId);
  }
}
