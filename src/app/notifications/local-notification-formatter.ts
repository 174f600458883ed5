import type { LocalNotification } from './local-notification';

/** An Android phone hides a reminder that lies on it when another one gets its id. */
const HIGHEST_ID = 2 ** 31 - 1;

/** What a reminder tells, and when. */
interface Reminder {
  /** The form's name. */
  title: string;
  /** In front of the text, for a reminder of one question. */
  questionName?: string;
  reminderName: string | undefined;
  formId: number;
  formInstanceId?: number | null;
  siteId?: number | null;
  questionId?: number;
  /** The due time as people read it. */
  timesOfDay: string;
  dueTimeInEpoch: number;
  minutesBefore: number;
  repeatId?: number;
  isRelativeToAnswerTime?: boolean;
}

export class LocalNotificationFormatter {
  static formatNotification(reminder: Reminder, id = LocalNotificationFormatter.drawId()): LocalNotification {
    const { title, questionName, reminderName, timesOfDay, dueTimeInEpoch, minutesBefore } = reminder;
    const text = `${reminderName ?? ''} - Due at ${timesOfDay}`;
    return {
      id,
      title: title || 'Alert',
      body: reminder.questionId ? `${questionName}: ${text}` : text,
      schedule: { at: new Date(dueTimeInEpoch - minutesBefore * 60_000) },
      extra: {
        formId: reminder.formId,
        timesOfDay,
        formInstanceId: reminder.formInstanceId ?? null,
        siteId: reminder.siteId ?? null,
        questionId: reminder.questionId ?? null,
        repeatId: reminder.repeatId ?? 0,
        dueTimeInEpoch,
        isRelativeToAnswerTime: reminder.isRelativeToAnswerTime ?? false,
      },
    };
  }

  /** Two reminders with the same id would be one to the device, which keeps the later. */
  static withUniqueIds(notifications: LocalNotification[]): LocalNotification[] {
    const taken = new Set<number>();
    return notifications.map(notification => {
      let { id } = notification;
      while (taken.has(id)) id = LocalNotificationFormatter.drawId();
      taken.add(id);
      return id === notification.id ? notification : { ...notification, id };
    });
  }

  private static drawId(): number {
    return 1 + Math.round(Math.random() * (HIGHEST_ID - 1));
  }
}
