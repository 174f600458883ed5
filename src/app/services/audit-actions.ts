import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';

/** What diagnostics sends to the server: each field a JSON text, or "Error: " and why it could not be read. */
export interface AppLogData {
  errorLogs: string;
  localSettings: string;
  offlineData: string;
}

@Injectable({ providedIn: 'root' })
export class AuditActions {
  private readonly store = inject(AppStore);

  sendAppLogData(logData: AppLogData) {
    return this.store.dispatch({ type: 'AUDIT_APP_LOG_DATA_SEND', logData } as const);
  }

  /** Carries the server's reply in `error`. */
  auditAppLogDataSent(error: unknown) {
    return { type: 'AUDIT_APP_LOG_DATA_SENT', error } as const;
  }

  auditAppLogDataFailed(error: string) {
    return { type: 'AUDIT_APP_LOG_DATA_FAILED', error } as const;
  }
}
