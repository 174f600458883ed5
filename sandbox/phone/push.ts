import type { FirebaseMessagingPlugin } from '@capacitor-firebase/messaging';
import type { PushNotificationData } from '../../src/app/notifications/push-notification-data';
import { install, type Native, notifyOrKeep } from './android-bridge.ts';
import { bringToFront } from './app-life.ts';
import { forgetShown } from './notifications.ts';

let tokensDeleted = 0;

const messaging: Native<Pick<FirebaseMessagingPlugin, 'deleteToken' | 'getToken' | 'removeAllDeliveredNotifications'>> =
  {
    getToken: () => ({ token: `emulated-phone-${tokensDeleted}` }),
    deleteToken: () => {
      tokensDeleted += 1;
    },
    // those of the other plugin, too
    removeAllDeliveredNotifications: forgetShown,
  };
install('FirebaseMessaging', messaging);

/** Its title and body are also what the phone shows. */
export function push(data: PushNotificationData & { title?: string }, tapped = false): void {
  const notification = { title: data.title, body: data.body, data };
  if (tapped) {
    bringToFront();
    notifyOrKeep('FirebaseMessaging', 'notificationActionPerformed', { actionId: 'tap', notification });
  } else {
    notifyOrKeep('FirebaseMessaging', 'notificationReceived', { notification });
  }
}
