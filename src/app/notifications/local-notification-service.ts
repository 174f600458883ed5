import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { LocalNotifications } from '@capacitor/local-notifications';
import { AlertController } from '@ionic/angular/alert-controller';
import { Platform } from '@ionic/angular/platform';
import { first } from 'rxjs';
import { Logger, LogLevel } from '../services/logger';
import { AppStore } from '../store/app-store';
import { workWhileSignedIn } from '../store/while-signed-in';
import type { LocalNotification } from './local-notification';
import { LocalSettingsService } from '../settings/local-settings-service';
import { NotificationPermission } from './notification-permission';
import { NotifiedForm } from './notified-form';

/** The app has to show its first page before it can open a form. */
const TAP_DELAY = 1000;
/** Reminders are rebuilt several times in a row while lists load; one "not now" answers for all of them. */
const SKIP_HOLDS = 60_000;

/** The reminders that the phone itself keeps and shows; a browser has none. */
@Injectable({ providedIn: 'root' })
export class LocalNotificationService {
  private readonly alertController = inject(AlertController);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly notificationPermission = inject(NotificationPermission);
  private readonly notifiedForm = inject(NotifiedForm);
  private readonly store = inject(AppStore);

  private skippedUntil = 0;

  constructor() {
    if (Capacitor.isNativePlatform())
      void inject(Platform)
        .ready()
        .then(() => this.listen());
  }

  async addLocalNotifications(notifications: LocalNotification[]): Promise<void> {
    if (!notifications.length || !Capacitor.isNativePlatform()) return;
    await workWhileSignedIn(this.store, async signal => {
      if (!(await this.notificationPermission.isGranted())) return;
      const mayBeExact = await this.mayBeExact();
      // somebody who signed out meanwhile leaves no reminders behind
      if (signal.aborted) return;
      if (!mayBeExact) {
        Logger.log(
          LogLevel.WARN,
          'localNotification.service',
          'addLocalNotifications',
          'Do not have permission for exact_alarm, scheduling non-exact alarms instead',
        );
      }
      await this.schedule(notifications, !!mayBeExact);
      // whoever puts the phone away in front of the question is reminded all the same
      if (mayBeExact === false && (await this.checkAndRequestExactNotificationSettingPermission()) && !signal.aborted) {
        await this.schedule(notifications, true);
      }
    });
  }

  async getAllPending(): Promise<LocalNotification[]> {
    if (!Capacitor.isNativePlatform()) return [];
    // the list of pending ones also has those that were shown
    const { notifications } = await LocalNotifications.getAll({ state: 'SCHEDULED' });
    return notifications.map(({ id, title, body, schedule, extra }) => ({
      id,
      title,
      body,
      schedule: { at: new Date(schedule!.at!) },
      extra,
    }));
  }

  async cancelAll(): Promise<void> {
    if (Capacitor.isNativePlatform()) await LocalNotifications.cancelAll();
  }

  /** False: reminders come some minutes late, when it suits the phone. Null when it does not tell. */
  private async mayBeExact(): Promise<boolean | null> {
    if (Capacitor.getPlatform() !== 'android') return true;
    return LocalNotifications.checkExactNotificationSetting().then(
      ({ exact_alarm }) => exact_alarm === 'granted',
      () => null,
    );
  }

  private async checkAndRequestExactNotificationSettingPermission(): Promise<boolean> {
    try {
      if (Date.now() < this.skippedUntil) return false;
      if (await this.localSettingsService.getPreventExactNotificationsPermissionRequest()) return false;
      const isGranted =
        (await this.askForExactNotifications()) &&
        (await LocalNotifications.changeExactNotificationSetting()).exact_alarm === 'granted';
      // also for whoever comes back from the settings without having allowed it
      if (!isGranted) this.skippedUntil = Date.now() + SKIP_HOLDS;
      return isGranted;
    } catch {
      return false;
    }
  }

  private listen(): void {
    void LocalNotifications.addListener('localNotificationReceived', ({ title, body, extra }) => {
      if (!this.store.getState().isForeground) return;
      const { dueTimeInEpoch, formId, formInstanceId, timesOfDay } = extra;
      void this.notifiedForm.presentAlert(body, dueTimeInEpoch, formId, formInstanceId, timesOfDay, title);
    });
    // the phone keeps the tap that started the app until somebody listens
    this.store
      .select(state => state.formState.availableForms)
      .pipe(first(forms => !!forms))
      .subscribe(
        () =>
          void LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) => {
            const { dueTimeInEpoch, formId, formInstanceId, timesOfDay } = notification.extra;
            const openForm = () =>
              this.notifiedForm.open(formId, formInstanceId, timesOfDay, notification.title, dueTimeInEpoch);
            setTimeout(openForm, TAP_DELAY);
          }),
      );
  }

  private async schedule(notifications: LocalNotification[], isExactNotification: boolean): Promise<void> {
    await LocalNotifications.schedule({
      notifications: notifications
        // the phone shows at once what is in the past by now
        .filter(({ schedule }) => schedule.at.getTime() > Date.now())
        .map(notification => ({
          ...notification,
          // unfolds; the phone cuts the other one off after a line
          largeBody: notification.body,
          // without a name, an iPhone stays silent; the phone's own sound comes for one that no file has
          sound: 'default',
          // an iPhone schedules nothing that carries a null
          extra: Object.fromEntries(Object.entries(notification.extra).filter(([, value]) => value !== null)),
          // a phone that lies on a table is idle
          schedule: { ...notification.schedule, allowWhileIdle: true },
          // without the permission, an exact one would send the user to the phone's settings
          isExactNotification,
        })),
    });
  }

  private async askForExactNotifications(): Promise<boolean> {
    const alert = await this.alertController.create({
      header: 'Permission Required',
      subHeader: 'This form makes use of notification reminders',
      message: "Turn on notifications so you don't miss your form completion deadlines",
      backdropDismiss: false,
      buttons: [
        { text: 'Turn On', role: 'confirm' },
        { text: 'Skip for now', role: 'cancel' },
        { text: "No, and don't remind me", role: 'never' },
      ],
    });
    await alert.present();
    const { role } = await alert.onDidDismiss();
    if (role === 'never') await this.localSettingsService.setPreventExactNotificationsPermissionRequest(true);
    return role === 'confirm';
  }
}
