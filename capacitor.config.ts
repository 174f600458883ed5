import type { CapacitorConfig } from '@capacitor/cli';

const editions = {
  kelvo: { appId: 'example.kelvo.app', appName: 'Kelvo' },
  ostrel: { appId: 'example.ostrel.app', appName: 'Ostrel' },
};

/** EDITION=ostrel builds the food-safety app; each edition has its native projects to itself. */
const edition = process.env['EDITION'] === 'ostrel' ? 'ostrel' : 'kelvo';

const config: CapacitorConfig = {
  ...editions[edition],
  webDir: 'dist/app',
  android: { path: `android/${edition}` },
  ios: { path: `ios/${edition}` },
  plugins: {
    // the app hides it sooner; a page that never starts does not hide behind it for ever
    SplashScreen: { launchShowDuration: 10_000 },
  },
};

export default config;
