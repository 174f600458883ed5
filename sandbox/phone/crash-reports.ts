import type { FirebaseAnalyticsPlugin } from '@capacitor-firebase/analytics';
import type { FirebaseCrashlyticsPlugin, RecordExceptionOptions } from '@capacitor-firebase/crashlytics';
import { install, type Native } from './android-bridge.ts';

/** What would have reached the people who read crash reports. */
export const crashReports: (RecordExceptionOptions & { userId: string; keys: Record<string, unknown> })[] = [];

let userId = '';
const keys: Record<string, unknown> = {};

const crashlytics: Native<FirebaseCrashlyticsPlugin> = {
  setUserId: options => void (userId = options.userId),
  setCustomKey: ({ key, value }) => void (keys[key] = value),
  recordException: report => void crashReports.push({ ...report, userId, keys: { ...keys } }),
  log: () => {},
  setEnabled: () => {},
  isEnabled: () => ({ enabled: true }),
  didCrashOnPreviousExecution: () => ({ crashed: false }),
  sendUnsentReports: () => {},
  deleteUnsentReports: () => {},
  crash: () => location.reload(),
};
install('FirebaseCrashlytics', crashlytics);

const analytics: Native<Pick<FirebaseAnalyticsPlugin, 'setCurrentScreen' | 'logEvent'>> = {
  setCurrentScreen: () => {},
  logEvent: () => {},
};
install('FirebaseAnalytics', analytics);
