import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { FormReportActions } from './form-report-actions';
import { ReportService } from './form-report-service';

@Injectable({ providedIn: 'root' })
export class FormReportEpics {
  private readonly formReportActions = inject(FormReportActions);
  private readonly formReportService = inject(ReportService);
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
}
