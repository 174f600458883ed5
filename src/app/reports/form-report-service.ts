import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import { catchError, type Observable, of, switchMap } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { listOf } from '../services/shape';
import { AppStore } from '../store/app-store';
import type { FormReport } from './form-report';
import { FormReportActions } from './form-report-actions';

@Injectable({ providedIn: 'root' })
export class ReportService {
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly reportActions = inject(FormReportActions);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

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
}
