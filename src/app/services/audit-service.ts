import { inject, Injectable } from '@angular/core';
import { Observable, timeout } from 'rxjs';
import type { AppLogData } from './audit-actions';
import { NetworkService } from './network-service';

@Injectable({ providedIn: 'root' })
export class AuditService {
  private readonly networkService = inject(NetworkService);

  sendAppLogData(logData: AppLogData): Observable<unknown> {
    return this.networkService
      .post(`${this.networkService.serverUrl}/api/audit/appLogs`, logData)
      .pipe(timeout(10_000));
  }
}
