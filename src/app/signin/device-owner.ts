import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { LocalNotifications } from '@capacitor/local-notifications';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { LocalNotificationActions } from '../notifications/local-notification-actions';
import { OfflineServiceProvider } from '../services/offline-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { LoginActions } from './login-actions';
import { OrganisationChoice } from './organisation-choice';
import type { User } from './user';

/** The user whose lists, settings and unsent forms the device holds. They outlive an app that was closed without signing out. */
@Injectable({ providedIn: 'root' })
export class DeviceOwner {
  private readonly appActions = inject(AppActions);
  private readonly localNotificationActions = inject(LocalNotificationActions);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly loginActions = inject(LoginActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly organisationChoice = inject(OrganisationChoice);
  private readonly store = inject(AppStore);
  private readonly waitingForms = inject(WaitingForms);

  /** Removes what belongs to somebody else first; false when that would lose unsent forms, and the person keeps them. */
  async become(user: User): Promise<boolean> {
    const former = [this.store.getState().userState.user, await this.offlineService.getUser()];
    if (former.some(owner => owner && owner.userId !== user.userId)) {
      // a device that cannot keep forms has none
      const unsent = await this.waitingForms.load().catch(() => []);
      if (unsent.length) this.appActions.hideLoading();
      if (!(await this.organisationChoice.mayLoseOfflineForms(unsent.length))) return false;
      if (!(await this.organisationChoice.mayLoseUnsentRecords())) return false;
      this.loginActions.logout(true);
    }
    void this.offlineService.saveUser(user);
    return true;
  }

  /** But for what waits to be sent. */
  removeCopies(): void {
    void this.offlineService.removeUserData();
    void this.localSettingsService.removeUserSettings();
    this.localNotificationActions.removeAll(false);
    if (Capacitor.isNativePlatform()) void removeShownReminders();
  }
}

/**
 * Those that lie on the phone would be read, and opened, by whoever has it next. The server's messages stay: they may be
 * for the organisation to which the same person turns.
 */
async function removeShownReminders(): Promise<void> {
  const { notifications } = await LocalNotifications.getAll({ state: 'TRIGGERED' });
  await LocalNotifications.removeDeliveredNotificationsById({ ids: notifications.map(({ id }) => id) });
}
