import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { catchError, concatMap, defer, from, map, mergeMap, type Observable, of, tap } from 'rxjs';
import { EventService } from '../services/event-service';
import { Logger, LogLevel } from '../services/logger';
import type { Action } from '../store/action';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import type { LocalNotification } from './local-notification';
import { LocalNotificationActions } from './local-notification-actions';
import { LocalNotificationFormatter } from './local-notification-formatter';
import { LocalNotificationService } from './local-notification-service';
import { buildReminders } from './reminders';

const MOST_REMINDERS = 200;
/** An iPhone keeps no more. */
const MOST_ON_IPHONE = 64;

/** Keeps the phone's reminders in step with the forms: each rebuild cancels all and schedules a fresh set. */
@Injectable({ providedIn: 'root' })
export class LocalNotificationEpics {
  private readonly eventService = inject(EventService);
  private readonly localNotificationActions = inject(LocalNotificationActions);
  private readonly localNotificationServices = inject(LocalNotificationService);
  private readonly store = inject(AppStore);

  /** Something changed after the running rebuild had read the forms. */
  private isOutdated = false;

  readonly addLocalNotification: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOCAL_NOTIFICATION_ADD'),
      mergeMap(({ notifications }) =>
        from(this.localNotificationServices.addLocalNotifications(notifications)).pipe(
          tap(() => this.localNotificationActions.localNotificationAdded(notifications)),
          catchError(error => this.report(error)),
          mergeMap(() => this.finish()),
        ),
      ),
    );

  readonly removeAllLocalNotification: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOCAL_NOTIFICATION_REMOVE_ALL'),
      mergeMap(({ rebuildAfterRemove }) => {
        if (this.store.getState().localNotificationRebuilding) {
          this.isOutdated ||= rebuildAfterRemove;
          return of(this.localNotificationActions.notificationsSkipDueToRebuildInProgress());
        }
        this.localNotificationActions.notificationsRebuildInProgress();
        return from(this.cancelAll()).pipe(
          map(removed => this.localNotificationActions.allRemoved(rebuildAfterRemove, removed)),
          catchError(error => this.report(error).pipe(mergeMap(() => this.finish()))),
        );
      }),
    );

  readonly rebuildNotifications: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOCAL_NOTIFICATION_REMOVED_ALL'),
      map(({ rebuildAfterRemove, removed }) =>
        this.localNotificationActions.addLocalNotificationFromEpic(
          rebuildAfterRemove ? this.chooseReminders(removed) : [],
        ),
      ),
    );

  readonly getAllScheduled: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOCAL_NOTIFICATION_GET_ALL_SCHEDULED'),
      concatMap(() => defer(() => this.localNotificationServices.getAllPending())),
      map(pending => this.localNotificationActions.gotAllScheduled(pending)),
    );

  readonly localNotificationAdded: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOCAL_NOTIFICATION_ADDED'),
      map(() => this.localNotificationActions.getAllScheduledFromAction()),
    );

  private async cancelAll(): Promise<LocalNotification[]> {
    const pending = await this.localNotificationServices.getAllPending().catch(error => {
      Logger.log(LogLevel.ERROR, 'local-notification-epics', 'cancelAll', 'Reminders could not be read', error);
      return [];
    });
    await this.localNotificationServices.cancelAll();
    return pending;
  }

  private chooseReminders(former: LocalNotification[]): LocalNotification[] {
    // a browser has none
    if (!Capacitor.isNativePlatform()) return [];
    const reminders = buildReminders(this.store.getState(), former);
    if (reminders.length > MOST_REMINDERS) {
      this.eventService.logErrorLocallyEvent.emit(
        new Error(
          `Too many notifications. Truncating ${reminders.length} down to ${MOST_REMINDERS}. Please look at reducing the number of scheduled forms.`,
        ),
      );
    }
    let chosen = reminders.slice(0, MOST_REMINDERS);
    if (Capacitor.getPlatform() === 'ios') {
      chosen = reminders
        .filter(({ schedule }) => schedule.at.getTime() > Date.now())
        .sort((one, other) => one.schedule.at.getTime() - other.schedule.at.getTime())
        .slice(0, MOST_ON_IPHONE);
    }
    return LocalNotificationFormatter.withUniqueIds(chosen);
  }

  /** After a failure too: the next rebuild must not find this one still running. */
  private finish(): Action[] {
    const rebuilt = this.localNotificationActions.notificationsRebuilt();
    if (!this.isOutdated) return [rebuilt];
    this.isOutdated = false;
    return [rebuilt, this.localNotificationActions.removeAllFromEpic(true)];
  }

  private report(error: unknown): Observable<void> {
    Logger.log(LogLevel.ERROR, 'local-notification-epics', 'report', 'Reminders could not be rebuilt', error);
    return of(undefined);
  }
}
