import { existsSync, readFileSync } from 'node:fs';
import type { CapacitorConfig } from '@capacitor/cli';

const editions = {
  kelvo: { appId: 'example.kelvo.app', appName: 'Kelvo', brand: '#0f5c6e' },
  ostrel: { appId: 'example.ostrel.app', appName: 'Ostrel', brand: '#2f6b3a' },
};

/** EDITION=ostrel makes the food-safety app; `npx cap sync` puts the edition into the native projects. */
const edition = process.env['EDITION'] === 'ostrel' ? 'ostrel' : 'kelvo';
const { appId, appName, brand } = editions[edition];

/** Built in without the cloud project's own file, the plugins that belong to it end the app as it starts. */
function pluginsWith(cloudProject: string): string[] | undefined {
  if (existsSync(`editions/${edition}/${cloudProject}`)) return undefined;
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  return Object.keys(dependencies).filter(name => !name.startsWith('@capacitor-firebase/'));
}

// their own packages would otherwise be taken for the Firebase packages of the same name
const symlink = { symlink: true };

const config: CapacitorConfig = {
  appId,
  appName,
  webDir: 'dist/app',
  android: {
    includePlugins: pluginsWith('android/google-services.json'),
    // in an older one the app is a blank page: `editions/no-app.html` is shown in its place
    minWebViewVersion: 111,
  },
  ios: { includePlugins: pluginsWith('ios/GoogleService-Info.plist') },
  experimental: {
    ios: {
      spm: {
        packageOptions: {
          '@capacitor-firebase/analytics': symlink,
          '@capacitor-firebase/crashlytics': symlink,
          '@capacitor-firebase/messaging': symlink,
        },
      },
    },
  },
  plugins: {
    // a folder of its own, which no backup takes along
    CapacitorSQLite: { iosDatabaseLocation: 'Library/CapacitorDatabase', androidIsEncryption: false },
    LocalNotifications: { smallIcon: 'ic_notification', iconColor: brand },
    // the app hides it sooner; a page that never starts does not hide behind it for ever
    SplashScreen: { launchShowDuration: 10_000, backgroundColor: brand },
  },
};

export default config;
