import { leafReducer } from '../store/leaf-reducer';
import type { LocalNotification } from './local-notification';

export interface LocalNotificationKeys {
  /** The reminders that wait on the device. */
  localNotificationState: LocalNotification[];
  localNotificationRebuilding: boolean;
}

export const localNotificationReducers = {
  localNotificationState: leafReducer<LocalNotification[]>([], {
    LOCAL_NOTIFICATION_ADDED: (waiting, { notifications }) =>
      notifications.length ? [...waiting, ...notifications] : waiting,
    LOCAL_NOTIFICATION_GOT_ALL_SCHEDULED: (_, { allScheduled }) => allScheduled,
    LOCAL_NOTIFICATION_REMOVE_ALL: waiting => (waiting.length ? [] : waiting),
  }),
  localNotificationRebuilding: leafReducer<boolean>(false, {
    LOCAL_NOTIFICATION_REBUILD_IN_PROGRESS: () => true,
    LOCAL_NOTIFICATION_REBUILT: () => false,
    USER_LOGOUT: () => false,
  }),
};
