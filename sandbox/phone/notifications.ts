import type { LocalNotificationSchema, LocalNotificationsPlugin } from '@capacitor/local-notifications';
import { install, type Native, notify, notifyOrKeep } from './android-bridge.ts';
import { bringToFront } from './app-life.ts';
import { change, circumstances } from './circumstances.ts';

/** As the phone keeps it: dates are texts. */
type Kept = Omit<LocalNotificationSchema, 'schedule'> & { schedule: { at: string } };

/** They outlast a restart of the app. */
const SCHEDULED = 'emulated-phone-scheduled';
const SHOWN = 'emulated-phone-shown';
const read = (key: string): Kept[] => JSON.parse(localStorage.getItem(key) ?? '[]');
const write = (key: string, list: Kept[]) => localStorage.setItem(key, JSON.stringify(list));

const granted = { display: 'granted' as const };
const exactAlarms = () => ({ exact_alarm: circumstances.exactAlarms ? ('granted' as const) : ('denied' as const) });

const localNotifications: Native<
  Pick<
    LocalNotificationsPlugin,
    | 'schedule'
    | 'getAll'
    | 'cancelAll'
    | 'removeDeliveredNotificationsById'
    | 'checkPermissions'
    | 'requestPermissions'
    | 'checkExactNotificationSetting'
    | 'changeExactNotificationSetting'
  >
> = {
  schedule: ({ notifications }) => {
    const added = notifications as unknown as Kept[];
    const others = read(SCHEDULED).filter(({ id }) => !added.some(notification => notification.id === id));
    write(SCHEDULED, [...others, ...added]);
    return { notifications: added.map(({ id }) => ({ id })) };
  },
  getAll: ({ state }) => ({
    notifications: read(state === 'SCHEDULED' ? SCHEDULED : SHOWN) as unknown as LocalNotificationSchema[],
  }),
  cancelAll: () => write(SCHEDULED, []),
  removeDeliveredNotificationsById: ({ ids }) =>
    write(
      SHOWN,
      read(SHOWN).filter(({ id }) => !ids.includes(id)),
    ),
  checkPermissions: () => granted,
  requestPermissions: () => granted,
  checkExactNotificationSetting: exactAlarms,
  // the owner goes to the settings and allows it
  changeExactNotificationSetting: () => {
    change({ exactAlarms: true });
    return exactAlarms();
  },
};
install('LocalNotifications', localNotifications);

setInterval(() => {
  const scheduled = read(SCHEDULED);
  const due = scheduled.filter(({ schedule }) => new Date(schedule.at).getTime() <= Date.now());
  if (!due.length) return;
  write(
    SCHEDULED,
    scheduled.filter(notification => !due.includes(notification)),
  );
  write(SHOWN, [...read(SHOWN), ...due]);
  due.forEach(notification => notify('LocalNotifications', 'localNotificationReceived', notification));
}, 1000);

/** What waits for its time, the next one first. */
export const listScheduled = (): Kept[] =>
  read(SCHEDULED).sort((one, other) => one.schedule.at.localeCompare(other.schedule.at));

export const forgetShown = (): void => write(SHOWN, []);

/** The user taps a notification that was shown, or one that will be. */
export function tap(id: number): void {
  const notification = [...read(SHOWN), ...read(SCHEDULED)].find(notification => notification.id === id);
  if (!notification) throw new Error(`There is no notification ${id}`);
  write(
    SHOWN,
    read(SHOWN).filter(notification => notification.id !== id),
  );
  bringToFront();
  notifyOrKeep('LocalNotifications', 'localNotificationActionPerformed', { actionId: 'tap', notification });
}
