import { ErrorHandler, inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { StackFrame } from '@capacitor-firebase/crashlytics';
import { EventService } from '../services/event-service';
import { Logger, LogLevel } from '../services/logger';
import { AppStore } from '../store/app-store';
import { AnalyticService } from '../notifications/analytic-service';
import { ErrorLog } from '../settings/error-log';
import { stackFrames } from './stack-frames';

/** Hears every error that nobody caught, and keeps it where support can read it. */
@Injectable({ providedIn: 'root' })
export class GlobalErrorHandler implements ErrorHandler {
  private readonly analyticService = inject(AnalyticService);
  private readonly errorLog = inject(ErrorLog);
  private readonly store = inject(AppStore);

  constructor() {
    const events = inject(EventService);
    events.throwErrorEvent.subscribe(error => this.handleError(error));
    events.logErrorLocallyEvent.subscribe(error => void this.errorLog.add(messageOf(error)));
  }

  handleError(error: unknown): void {
    Logger.log(LogLevel.ERROR, 'global-error-handler', 'handleError', 'Error from global error handler', error);
    if (!Capacitor.isNativePlatform()) return;
    void this.record(error);
  }

  private async record(error: unknown): Promise<void> {
    const frames = stackFrames(error);
    // whatever fails here must not come back as the next error to record
    await Promise.allSettled([this.errorLog.add(messageOf(error), frames), this.report(messageOf(error), frames)]);
  }

  private async report(message: string, stacktrace: StackFrame[]): Promise<void> {
    const { organisationState, lastRequestUrl } = this.store.getState();
    await this.analyticService.logToCrashReport(
      `The orgId is ${organisationState?.organisationId} The last request url was ${withoutQueries(lastRequestUrl)}`,
    );
    await this.analyticService.recordException({ message, stacktrace });
  }
}

/** That of a failed request quotes its address. */
function messageOf(error: unknown): string {
  return withoutQueries((error as { message?: string } | null)?.message || String(error));
}

/** They tell where the person is, and which account is theirs. */
const withoutQueries = (text: string): string => text.replace(/(\/[^\s?]*)\?\S*/g, '$1');
