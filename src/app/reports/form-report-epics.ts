import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of, switchMap } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { AppActions } from '../store/app-actions';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import type { FormReport } from './form-report';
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
        this.formReportService.retrieveReportList(userId, organisationId, forceRefresh).pipe(
          map(reports => this.formReportActions.formReportListLoaded(reports ?? [])),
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
          switchMap(() => this.storedReports()),
          whileSignedIn(this.store),
          map(stored => {
            Logger.log(LogLevel.INFO, 'form-report-epics', 'deleteFormReport', formReportId);
            void this.offlineService.saveReportList(stored.filter(report => report.formReportId !== formReportId));
            void this.popUpService.showToast({ message: 'Form report deleted' }, 3000);
            return this.formReportActions.formReportDeleted();
          }),
          catchError(error => {
            this.reportFailure('The form report could not be deleted');
            return of(this.formReportActions.formReportDeleteError(error));
          }),
        ),
      ),
    );

  readonly addFormReport: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_REPORT_LIST_ADD_ACTION'),
      mergeMap(({ userId, organisationId, reportDetail }) =>
        this.formReportService.addReport(userId, organisationId, reportDetail).pipe(
          switchMap(async added => ({ added, stored: await this.storedReports() })),
          whileSignedIn(this.store),
          map(({ added, stored }) => {
            Logger.log(LogLevel.INFO, 'form-report-epics', 'addFormReport', added.formReportId);
            void this.offlineService.saveReportList([...stored, added]);
            return this.formReportActions.formReportAdded(added);
          }),
          catchError(error => {
            this.reportFailure('The form report could not be saved');
            return of(this.formReportActions.formReportAddError(error));
          }),
        ),
      ),
    );

  private async storedReports(): Promise<FormReport[]> {
    return (await this.offlineService.getReportList()) ?? [];
  }

  /** The server may have done it all the same, with only its reply lost: its list tells. */
  private reportFailure(message: string): void {
    const { organisationState, userState } = this.store.getState();
    if (!organisationState || !userState.user) return;
    this.appActions.showToastMessage(message);
    this.formReportActions.loadFormReportList(organisationState.organisationId, userState.user.userId);
  }
}
