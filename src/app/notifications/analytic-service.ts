import { inject, Injectable, Injector } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { FirebaseAnalytics, type LogEventOptions } from '@capacitor-firebase/analytics';
import { FirebaseCrashlytics, type RecordExceptionOptions } from '@capacitor-firebase/crashlytics';
import { Logger, LogLevel } from '../services/logger';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { PushToken } from './push-token';

/**
 * What a phone reports to the makers, and what the server pushes to it.
 * In a browser, and in a build that knows no cloud project, every operation does nothing.
 */
@Injectable({ providedIn: 'root' })
export class AnalyticService {
  private readonly injector = inject(Injector);
  private readonly pushToken = inject(PushToken);
  private readonly store = inject(AppStore);
  private readonly isOn =
    Capacitor.isNativePlatform() &&
    !!inject(APP_ENVIRONMENT).identity.projectId &&
    Capacitor.isPluginAvailable('FirebaseCrashlytics');

  constructor() {
    if (this.isOn) {
      void FirebaseCrashlytics.setEnabled({ enabled: true });
    } else if (Capacitor.isNativePlatform()) {
      // an error, since a production build writes nothing less
      Logger.log(
        LogLevel.ERROR,
        'analytic.service',
        'constructor',
        'This build has no cloud project: the app runs without push messages, crash reports and analytics',
      );
    }
  }

  /** Called for every user that signs in. */
  async waitAndSetupPushNotifications(): Promise<void> {
    if (this.isOn) await (await this.loadPushMessages()).listen();
  }

  /** The token under which the server reaches this device with push messages; null where it cannot. */
  async getToken(): Promise<string | null> {
    if (!this.isOn) return null;
    if (!this.store.getState().networkStatus) {
      Logger.log(LogLevel.INFO, 'analytic.service', 'getToken', 'No network, skipping the push token');
      return null;
    }
    try {
      return await this.pushToken.get();
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'analytic.service', 'getToken', error);
      return null;
    }
  }

  async setUserId(userId: number | null | undefined): Promise<void> {
    if (this.isOn) await FirebaseCrashlytics.setUserId({ userId: userId ? String(userId) : 'Unknown' });
  }

  /** From now on crash reports name the signed-in user and the organisation. */
  async initialiseAnalytics(): Promise<void> {
    const { user } = this.store.getState().userState;
    if (!this.isOn || !user?.userId) return;
    await this.setUserId(user.userId);
    if (user.organisationId) {
      await FirebaseCrashlytics.setCustomKey({ key: 'organisationId', value: user.organisationId, type: 'int' });
    }
  }

  async logToCrashReport(message: string): Promise<void> {
    if (!this.isOn) return;
    await this.setUserId(this.store.getState().userState.user?.userId);
    await FirebaseCrashlytics.log({ message });
  }

  async recordException(exception: RecordExceptionOptions): Promise<void> {
    if (this.isOn) await FirebaseCrashlytics.recordException(exception);
  }

  setPageName(name: string): void {
    if (this.isOn) void FirebaseAnalytics.setCurrentScreen({ screenName: name, screenClassOverride: name });
  }

  logEvent(event: LogEventOptions): void {
    if (this.isOn) void FirebaseAnalytics.logEvent(event);
  }

  /** Whoever leaves gets no more messages here. */
  async giveUpToken(): Promise<void> {
    if (this.isOn) await this.pushToken.giveUp();
  }

  /** Called at the start: there may have been no network since. */
  async finishGivingUpToken(): Promise<void> {
    if (this.isOn) await this.pushToken.finishGivingUp();
  }

  /** Called at sign-out, while the reports can still be told apart. */
  async unRegister(): Promise<void> {
    if (!this.isOn) return;
    void this.giveUpToken();
    await FirebaseCrashlytics.sendUnsentReports();
    await (await this.loadPushMessages()).stop();
  }

  /** They know half of the app, which may need this service to report an error. */
  private async loadPushMessages() {
    const { PushMessages } = await import('./push-messages');
    return this.injector.get(PushMessages);
  }
}
