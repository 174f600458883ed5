import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { actionsOfType } from '../store/actions-of-type';
import type { Epic } from '../store/app-store';
import { AuditActions } from './audit-actions';
import { AuditService } from './audit-service';
import { OfflineServiceProvider } from './offline-service';

@Injectable({ providedIn: 'root' })
export class AuditEpics {
  private readonly auditActions = inject(AuditActions);
  private readonly auditService = inject(AuditService);
  private readonly offlineService = inject(OfflineServiceProvider);

  readonly sendAppLogData: Epic = action$ =>
    action$.pipe(
      actionsOfType('AUDIT_APP_LOG_DATA_SEND'),
      mergeMap(({ logData }) =>
        this.auditService.sendAppLogData(logData).pipe(
          map(reply => {
            if (reply === null) throw new Error('Failed to send log data');
            void this.offlineService.displayToast('Offline data has been sent to the server');
            return this.auditActions.auditAppLogDataSent(reply);
          }),
          catchError(error => {
            void this.offlineService.displayToast('The logs could not be sent. Please try again later.');
            return of(this.auditActions.auditAppLogDataFailed(error.message));
          }),
        ),
      ),
    );
}
