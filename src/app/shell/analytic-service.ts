import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { FirebaseCrashlytics } from '@capacitor-firebase/crashlytics';
import { AppStore } from '../store/app-store';

/** What a phone reports to the makers; in a browser every operation does nothing. */
@Injectable({ providedIn: 'root' })
export class AnalyticService {
  private readonly store = inject(AppStore);

  constructor() {
    if (Capacitor.isNativePlatform()) void FirebaseCrashlytics.setEnabled({ enabled: true });
  }

  /** The token under which the server reaches this device with push messages; null where it cannot. */
  async getToken(): Promise<string | null> {
    return null;
  }

  async setUserId(userId: number | null | undefined): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    await FirebaseCrashlytics.setUserId({ userId: userId ? String(userId) : 'Unknown' });
  }

  /** From now on crash reports name the signed-in user and the organisation. */
  async initialiseAnalytics(): Promise<void> {
    const { user } = this.store.getState().userState;
    if (!Capacitor.isNativePlatform() || !user?.userId) return;
    await this.setUserId(user.userId);
    if (user.organisationId) {
      await FirebaseCrashlytics.setCustomKey({ key: 'organisationId', value: user.organisationId, type: 'int' });
    }
  }

  async logToCrashReport(message: string): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    await this.setUserId(this.store.getState().userState.user?.userId);
    await FirebaseCrashlytics.log({ message });
  }

  /** Called at sign-out, while the reports can still be told apart. */
  async unRegister(): Promise<void> {
    if (Capacitor.isNativePlatform()) await FirebaseCrashlytics.sendUnsentReports();
  }
}
