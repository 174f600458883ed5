import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { LocalNotification } from './local-notification';

@Injectable({ providedIn: 'root' })
export class LocalNotificationActions {
  private readonly store = inject(AppStore);

  addLocalNotificationFromEpic(notifications: LocalNotification[]) {
    return { type: 'LOCAL_NOTIFICATION_ADD', notifications } as const;
  }

  localNotificationAdded(notifications: LocalNotification[]) {
    return this.store.dispatch({ type: 'LOCAL_NOTIFICATION_ADDED', notifications } as const);
  }

  notificationsRebuilt() {
    return { type: 'LOCAL_NOTIFICATION_REBUILT' } as const;
  }

  notificationsRebuildInProgress() {
    return this.store.dispatch({ type: 'LOCAL_NOTIFICATION_REBUILD_IN_PROGRESS' } as const);
  }

  notificationsSkipDueToRebuildInProgress() {
    return { type: 'LOCAL_NOTIFICATION_SKIP_DUE_TO_REBUILD_IN_PROGRESS' } as const;
  }

  removeAll(rebuildAfterRemove: boolean) {
    return this.store.dispatch(this.removeAllFromEpic(rebuildAfterRemove));
  }

  removeAllFromEpic(rebuildAfterRemove: boolean) {
    return { type: 'LOCAL_NOTIFICATION_REMOVE_ALL', rebuildAfterRemove } as const;
  }

  allRemoved(rebuildAfterRemove: boolean, removed: LocalNotification[]) {
    return { type: 'LOCAL_NOTIFICATION_REMOVED_ALL', rebuildAfterRemove, removed } as const;
  }

  getAllScheduled() {
    return this.store.dispatch(this.getAllScheduledFromAction());
  }

  getAllScheduledFromAction() {
    return { type: 'LOCAL_NOTIFICATION_GET_ALL_SCHEDULED' } as const;
  }

  gotAllScheduled(allScheduled: LocalNotification[]) {
    return { type: 'LOCAL_NOTIFICATION_GOT_ALL_SCHEDULED', allScheduled } as const;
  }
}
