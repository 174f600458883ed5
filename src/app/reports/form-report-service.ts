import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { map, type Observable, of, switchMap, tap, timeout } from 'rxjs';
import type { Staff } from '../people/staff';
import { NetworkService } from '../services/network-service';
import * as records from '../services/records';
import { isSame } from '../services/same-list';
import { answered, unlessDone } from '../services/saving';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import type { FormReport, ReportDefinition } from './form-report';
import { FormReportActions } from './form-report-actions';

const SAVE_LIMIT_MSECS = 30_000;
const terms = { limit: 60_000, copyAfter: 'any' } as const;

/** As a server refuses. */
class FormHasReport extends Error {
  readonly error = { message: 'This form has a report already' };
}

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
    const isDone = (reports: FormReport[]) => !reports.some(report => report.formReportId === formReportId);
    return this.post('/api/formReports/delete', { id: formReportId, deletedByUserId }).pipe(
      unlessDone(() => this.askForReports().pipe(map(isDone))),
      tap({ error: () => this.deletedIds.delete(formReportId) }),
    );
  }

  /** A form has one report at most: an earlier try may have made it, or the user on another device. */
  addReport(userId: number, organisationId: number, reportDetail: ReportDefinition): Observable<FormReport> {
    const report = { userId, organisationId, reportDetail: JSON.stringify(reportDetail) };
    const isOnForm = (other: FormReport) => other.reportDetail.formId === reportDetail.formId;
    const find = () =>
      this.askForReports().pipe(
        map(reports => reports.find(isOnForm)),
        tap(held => {
          if (held && !isSame(held.reportDetail, reportDetail)) throw new FormHasReport();
        }),
      );
    return find().pipe(
      switchMap(made => (made ? of(made) : this.post('/api/formReports', report).pipe(unlessDone(find)))),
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

  /** As the server has them now. */
  private askForReports(): Observable<FormReport[]> {
    const { organisationState, userState } = this.store.getState();
    const path = listPath(userState.user!.userId, organisationState!.organisationId);
    return this.serverOrDevice.ask(path, listOf(records.formReport), terms).pipe(answered());
  }
}
