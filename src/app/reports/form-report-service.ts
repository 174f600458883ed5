import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { catchError, defer, type Observable, of, switchMap } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { StoredFormReport } from './form-report';
import { FormReportActions } from './form-report-actions';

@Injectable({ providedIn: 'root' })
export class ReportService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly reportActions = inject(FormReportActions);
  private readonly store = inject(AppStore);

  /** The user's reports. Unless forced, a list that the server sent within the last hour is used again. */
  retrieveReportList(
    userId: number,
    organisationId: number,
    forceRefresh: boolean,
  ): Observable<StoredFormReport[] | null> {
    const stored$ = defer(() => this.offlineService.getReportList());
    const { formReportState, networkStatus } = this.store.getState();
    const { formReportList, lastRefreshTime } = formReportState;
    if (!networkStatus) return stored$;
    if (!forceRefresh && lastRefreshTime && dayjs(lastRefreshTime).isAfter(dayjs().subtract(1, 'hour'), 'minute')) {
      return of(formReportList);
    }
    const url = `${this.networkService.serverUrl}/api/formReports?organisationId=${organisationId}&userId=${userId}`;
    return this.networkService.get<StoredFormReport[]>(url).pipe(
      switchMap(reports => {
        if (!reports) return stored$;
        void this.offlineService.saveReportList(reports);
        this.reportActions.updateLastRefreshTime(Date.now());
        return of(reports);
      }),
      catchError(error => {
        if (!(error instanceof HttpErrorResponse)) return of(null);
        Logger.log(LogLevel.WARN, 'report.service', 'retrieveReportList', 'connected but internet is not working');
        return stored$;
      }),
    );
  }
}
