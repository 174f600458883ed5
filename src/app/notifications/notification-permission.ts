import { Injectable } from '@angular/core';
import { LocalNotifications, type PermissionStatus } from '@capacitor/local-notifications';
import { permissionQuestions } from '../services/permission-questions';

/** Reminders and push messages need the same permission; whichever comes first asks for it, once in a run of the app. */
@Injectable({ providedIn: 'root' })
export class NotificationPermission {
  private question?: Promise<PermissionStatus>;

  async isGranted(): Promise<boolean> {
    await (this.question ??= permissionQuestions.take(() => LocalNotifications.requestPermissions()));
    return (await LocalNotifications.checkPermissions()).display === 'granted';
  }
}
