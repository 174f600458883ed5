import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { catchError, map, type Observable, of, tap, timeout } from 'rxjs';
import type { Staff } from '../people/staff';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { isRefusal } from '../services/saving';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import type { FormReport, ReportDefinition } from './form-report';
import { FormReportActions } from './form-report-actions';

const SAVE_LIMIT_MSECS = 30_000;
const terms = { limit: 60_000, copyAfter: 'any' } as const;

const listPath = (userId: number, organisationId: number) =>
  `/api/formReports?organisationId=${organisationId}&userId=${userId}`;

@Injectable({ providedIn: 'root' })
export class ReportService {
  private readonly networkService = inject(NetworkService);
  private readonly reportActions = inject(FormReportActions);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** What the page of a report opens with, as the page before it says. */
  selectedReport: FormReport | null = null;
  /** Signs what is changed in bulk; without one, the first change asks who does. */
  selectedStaff: Staff | null = null;

  /** A list that was asked for before still has them. */
  private readonly deletedIds = new Set<number>();

  /**
   * The user's reports: those that the device knows first, then those of the server. Unless forced, a list that the server
   * sent within the last hour is used again.
   */
  retrieveReportList(userId: number, organisationId: number, forceRefresh: boolean): Observable<FormReport[] | null> {
    const { formReportState, networkStatus } = this.store.getState();
    const { formReportList, lastRefreshTime } = formReportState;
    const isRecent = !!lastRefreshTime && dayjs(lastRefreshTime).isAfter(dayjs().subtract(1, 'hour'), 'minute');
    if (networkStatus && !forceRefresh && isRecent) return of(formReportList);
    return this.serverOrDevice
      .follow('reportList', listPath(userId, organisationId), { isShown: !!formReportList, ...terms })
      .pipe(
        map(({ value, isCopy }) => {
          if (!isCopy) this.reportActions.updateLastRefreshTime(Date.now());
          return value?.some(report => this.isDeleted(report))
            ? value.filter(report => !this.isDeleted(report))
            : value;
        }),
      );
  }

  deleteReport(formReportId: number, deletedByUserId: number): Observable<unknown> {
    this.deletedIds.add(formReportId);
    return this.post('/api/formReports/delete', { id: formReportId, deletedByUserId }).pipe(
      catchError(failure =>
        this.lookAfter(failure, reports => !reports.some(report => report.formReportId === formReportId)),
      ),
      tap({ error: () => this.deletedIds.delete(formReportId) }),
    );
  }

  addReport(userId: number, organisationId: number, reportDetail: ReportDefinition): Observable<FormReport> {
    const report = { userId, organisationId, reportDetail: JSON.stringify(reportDetail) };
    return this.post('/api/formReports', report).pipe(
      catchError(failure =>
        // a form has one report at most
        this.lookAfter(failure, reports => reports.find(other => other.reportDetail.formId === reportDetail.formId)),
      ),
    );
  }

  private isDeleted({ formReportId }: FormReport): boolean {
    return this.deletedIds.has(formReportId);
  }

  private post(path: string, body: object): Observable<FormReport> {
    return this.networkService.post<unknown>(this.networkService.serverUrl + path, body).pipe(
      timeout(SAVE_LIMIT_MSECS),
      map(reply => records.formReport(reply, 'the report')),
    );
  }

  /** The server may have done it all the same, with only its reply lost: its list tells. */
  private lookAfter<Done>(failure: unknown, find: (reports: FormReport[]) => Done | undefined): Observable<Done> {
    const { organisationState, userState } = this.store.getState();
    if (isRefusal(failure) || !organisationState || !userState.user) throw failure;
    const path = listPath(userState.user.userId, organisationState.organisationId);
    return this.serverOrDevice.ask(path, listOf(records.formReport), terms).pipe(
      map(reports => {
        const done = reports && find(reports);
        if (!done) throw failure;
        return done;
      }),
    );
  }
}
