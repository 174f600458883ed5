import { inject, Injectable } from '@angular/core';
import { FirebaseMessaging, type Notification } from '@capacitor-firebase/messaging';
import { AlertController } from '@ionic/angular/alert-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { first, firstValueFrom, type Subscription } from 'rxjs';
import { type Bulletin, BulletinType } from '../bulletins/bulletin';
import { BulletinActions } from '../bulletins/bulletin-actions';
import { Logger, LogLevel } from '../services/logger';
import { Overlays } from '../services/overlays';
import { workPage } from '../signin/first-page';
import { LoginActions } from '../signin/login-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { TasksActions } from '../tasks/tasks-actions';
import { NotificationPermission } from './notification-permission';
import { NotifiedForm } from './notified-form';
import type { PushNotificationData } from './push-notification-data';

/** A page needs a moment to appear after the app was opened by a tap. */
const TAP_DELAY = 800;

/** Fields that a message takes over from the server's record. */
const sentFields = [
  'organisationId',
  'groupId',
  'opensFormId',
  'opensInitialFormId',
  'opensResourceId',
  'targetUserId',
  'formInstanceId',
  'answerId',
  'staffId',
  'isAction',
  'status',
  'type',
  'colour',
  'priority',
  'whenDue',
  'itemId',
  'itemType',
  'siteId',
  'workflowContainerId',
  'createdByUserId',
] satisfies (keyof Bulletin)[];

/** Messages, overdue forms and check-out reminders that the server pushes to a signed-in user's phone. */
@Injectable({ providedIn: 'root' })
export class PushMessages {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly loginActions = inject(LoginActions);
  private readonly navController = inject(NavController);
  private readonly notificationPermission = inject(NotificationPermission);
  private readonly notifiedForm = inject(NotifiedForm);
  private readonly overlays = inject(Overlays);
  private readonly store = inject(AppStore);
  private readonly tasksActions = inject(TasksActions);

  private isListening = false;
  private untilFormsLoaded?: Subscription;

  async listen(): Promise<void> {
    if (this.isListening) return;
    this.isListening = true;
    if (!(await this.notificationPermission.isGranted())) {
      Logger.log(LogLevel.WARN, 'push-messages', 'listen', 'Permissions not granted');
      this.isListening = false;
      return;
    }
    // the user may have signed out in front of the question
    if (!this.isListening) return;
    // an iPhone has none before the permission; others have sent theirs when the user signed in
    if (!this.store.getState().loginState.fcmToken) this.loginActions.getToken();
    // an iPhone refuses it until Apple has answered the start of the app, which a slow line delays
    void FirebaseMessaging.addListener('tokenReceived', ({ token }) => {
      if (token !== this.store.getState().loginState.fcmToken) this.loginActions.getToken();
    });
    void FirebaseMessaging.addListener('notificationReceived', ({ notification }) =>
      this.processNewPushNotification(notification),
    );
    // the phone keeps a tap until somebody listens, and a form can be opened only once the forms are there
    this.untilFormsLoaded = this.store
      .select(state => state.formState.availableForms)
      .pipe(first(forms => !!forms))
      .subscribe(
        () =>
          void FirebaseMessaging.addListener(
            'notificationActionPerformed',
            ({ actionId, notification }) => actionId === 'tap' && void this.handleOpeningPushNotification(notification),
          ),
      );
  }

  async stop(): Promise<void> {
    this.untilFormsLoaded?.unsubscribe();
    this.isListening = false;
    // messages and reminders that lie on the phone would be read, and opened, by whoever has it next
    await FirebaseMessaging.removeAllDeliveredNotifications();
    await FirebaseMessaging.removeAllListeners();
    // the phone keeps what nobody hears, and would tell it to whoever signs in next
    await FirebaseMessaging.addListener('notificationReceived', () => undefined);
  }

  private processNewPushNotification(notification: Notification & { meta?: unknown }): void {
    const data = dataOf(notification);
    const { alert } = data.aps ?? {};
    if (data.bulletin) {
      const bulletin = bulletinOf(data);
      // one that was on its way when its user signed out
      if (bulletin?.targetUserId && !this.isUser(bulletin.targetUserId)) return;
      if (bulletin) this.takeBulletin(bulletin, notification.body);
    } else if (!data.type && !notification.meta && !data.isAction) {
      this.bulletinActions.setLatestMsg({ bulletinId: 0, message: notification.body ?? '' });
    }
    if (isAboutAction(data)) this.tasksActions.loadTasks();
    if (isEscalation(data)) return void this.presentEscalationAlert(data);
    if (data.type === BulletinType.CHECKOUT_REMINDER) {
      return void this.presentCheckoutAlert(notification.title || alert?.title, notification.body || alert?.body);
    }
    const { title, body } = notification;
    const text = alert?.body || (data.bulletin ? body || title : title || body);
    if (text) this.appActions.showToastMessage(`Notification: ${text}`);
  }

  /** A person has one user id for each organisation. */
  private isUser(userId: number): boolean {
    const { multipleUser, user } = this.store.getState().userState;
    return user?.userId === userId || !!multipleUser?.some(own => own.userId === userId);
  }

  private async handleOpeningPushNotification(notification: Notification): Promise<void> {
    const data = dataOf(notification);
    // the list that it leads to, and the count on the first page, are older than the news
    if (isAboutAction(data)) this.tasksActions.loadTasks();
    if (data.type) {
      setTimeout(() => {
        if (namesForm(data)) void this.notifiedForm.open(...formOf(data));
        else void this.goTo(workPage(this.store.getState()), 'navigateRoot');
      }, TAP_DELAY);
    } else if (!isAboutAction(data)) {
      void this.goTo('messages');
    } else if (!data.siteId || Number(data.siteId) === (await this.findSiteId())) {
      void this.goTo('corrective-actions');
    }
  }

  /** The tap may have started the app, which then has yet to open the site. */
  private async findSiteId(): Promise<number | undefined> {
    const site$ = this.store.select(state => state.siteState);
    const { selectedSite } = await firstValueFrom(
      site$.pipe(first(({ isFindingSite, selectedSite }) => !!selectedSite || !isFindingSite)),
    );
    return selectedSite?.siteId;
  }

  private async goTo(page: string, way: 'navigateForward' | 'navigateRoot' = 'navigateForward'): Promise<void> {
    if (await this.overlays.closeAll()) await this.navController[way](page);
  }

  private takeBulletin(sent: Partial<Bulletin>, message = ''): void {
    const now = Date.now();
    const bulletin: Bulletin = {
      ...Object.fromEntries(sentFields.map(field => [field, sent[field] || null])),
      bulletinId: sent.bulletinId || null,
      bulletinLocalId: sent.bulletinId || null,
      message,
      whenCreated: sent.whenCreated || now,
      publishTime: now,
      publishUntil: now,
      whenLastModified: now,
      fromPushNotification: true,
    };
    this.bulletinActions.bulletinLoadedFromPushNotification(bulletin);
    this.bulletinActions.setLatestMsg(bulletin);
  }

  private async presentEscalationAlert(data: PushNotificationData): Promise<void> {
    if (!namesForm(data)) return;
    const message = Number(data.formInstanceId)
      ? (data.body ?? data.aps?.alert?.body ?? '')
      : `${data.name ?? ''} - Due at ${data.timesOfDay ?? ''}`;
    await this.notifiedForm.presentAlert(message, Date.now(), ...formOf(data));
  }

  private async presentCheckoutAlert(header?: string, message?: string): Promise<void> {
    const alert = await this.alertController.create({
      header,
      message,
      buttons: ['Close', { text: 'Continue', role: 'continue' }],
    });
    await alert.present();
    if ((await alert.onDidDismiss()).role === 'continue') await this.goTo('home');
  }
}

const dataOf = ({ data }: Notification) => (data ?? {}) as PushNotificationData;

/** Null for none that can be read. */
function bulletinOf({ bulletin }: PushNotificationData): Partial<Bulletin> | null {
  try {
    return JSON.parse(bulletin ?? 'null');
  } catch {
    return null;
  }
}

/** Or about a task. */
const isAboutAction = (data: PushNotificationData) => !!(data.bulletin ? bulletinOf(data) : data)?.isAction;

/** Whether there is anything to open. */
const namesForm = (data: PushNotificationData) =>
  Number(data.formInstanceId) > 0 || (isEscalation(data) && Number(data.formId) > 0);

const isEscalation = ({ type }: PushNotificationData) => type?.toLowerCase() === BulletinType.ESCALATION.toLowerCase();

const formOf = ({ formId, formInstanceId, timesOfDay, formName }: PushNotificationData) =>
  [Number(formId), Number(formInstanceId), timesOfDay ?? null, formName ?? ''] as const;
