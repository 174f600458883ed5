import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { catchError, map, type Observable, of, switchMap, timeout } from 'rxjs';
import type { Staff } from '../people/staff';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import type { FormReport, ReportDefinition } from './form-report';
import { FormReportActions } from './form-report-actions';

const SAVE_LIMIT_MSECS = 30_000;

@Injectable({ providedIn: 'root' })
export class ReportService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly reportActions = inject(FormReportActions);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** What the page of a report opens with, as the page before it says. */
  selectedReport: FormReport | null = null;
  /** Signs what is changed in bulk; without one, the first change asks who does. */
  selectedStaff: Staff | null = null;

  /** The user's reports. Unless forced, a list that the server sent within the last hour is used again. */
  retrieveReportList(userId: number, organisationId: number, forceRefresh: boolean): Observable<FormReport[] | null> {
    const { formReportState, networkStatus } = this.store.getState();
    const { formReportList, lastRefreshTime } = formReportState;
    const isRecent = !!lastRefreshTime && dayjs(lastRefreshTime).isAfter(dayjs().subtract(1, 'hour'), 'minute');
    if (networkStatus && !forceRefresh && isRecent) return of(formReportList);
    const path = `/api/formReports?organisationId=${organisationId}&userId=${userId}`;
    return this.serverOrDevice.ask(path, listOf(records.formReport)).pipe(
      switchMap(async reports => {
        if (!reports) return this.offlineService.getReportList();
        void this.offlineService.saveReportList(reports);
        this.reportActions.updateLastRefreshTime(Date.now());
        return reports;
      }),
      catchError(() => of(null)),
    );
  }

  deleteReport(formReportId: number, deletedByUserId: number): Observable<FormReport> {
    return this.post('/api/formReports/delete', { id: formReportId, deletedByUserId });
  }

  addReport(userId: number, organisationId: number, reportDetail: ReportDefinition): Observable<FormReport> {
    const report = { userId, organisationId, reportDetail: JSON.stringify(reportDetail) };
    return this.post('/api/formReports', report);
  }

  private post(path: string, body: object): Observable<FormReport> {
    return this.networkService.post<unknown>(this.networkService.serverUrl + path, body).pipe(
      timeout(SAVE_LIMIT_MSECS),
      map(reply => records.formReport(reply, 'the report')),
    );
  }
}
