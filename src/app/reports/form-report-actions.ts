import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { FormReport, ReportDefinition } from './form-report';

@Injectable({ providedIn: 'root' })
export class FormReportActions {
  private readonly store = inject(AppStore);

  /** Without `forceRefresh`, a list of the last hour is used again. */
  loadFormReportList(organisationId: number, userId: number, forceRefresh = true) {
    return this.store.dispatch({ type: 'FORM_REPORT_LIST_LOAD', organisationId, userId, forceRefresh } as const);
  }

  formReportListLoaded(formReportList: FormReport[]) {
    return { type: 'FORM_REPORT_LIST_LOADED', formReportList } as const;
  }

  formReportListLoadError(message: unknown) {
    return { type: 'FORM_REPORT_LIST_LOAD_ERROR', message } as const;
  }

  updateLastRefreshTime(newRefreshTime: number) {
    return this.store.dispatch({ type: 'FORM_REPORT_UPDATE_LAST_REFRESH_TIME_ACTION', newRefreshTime } as const);
  }

  formReportDelete(formReportId: number, deletedByUserId: number) {
    return this.store.dispatch({ type: 'FORM_REPORT_LIST_DELETE_ACTION', formReportId, deletedByUserId } as const);
  }

  formReportDeleted() {
    return { type: 'FORM_REPORT_LIST_DELETED_ACTION' } as const;
  }

  formReportDeleteError(msg: unknown) {
    return { type: 'FORM_REPORT_DELETE_ERROR_ACTION', msg } as const;
  }

  addFormReport(organisationId: number, userId: number, reportDetail: ReportDefinition) {
    return this.store.dispatch({ type: 'FORM_REPORT_LIST_ADD_ACTION', organisationId, userId, reportDetail } as const);
  }

  formReportAdded(newReport: FormReport) {
    return { type: 'FORM_REPORT_LIST_ADDED_ACTION', newReport } as const;
  }

  formReportAddError(msg: unknown) {
    return { type: 'FORM_REPORT_ADD_ERROR_ACTION', msg } as const;
  }
}
