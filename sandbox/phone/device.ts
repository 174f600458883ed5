import type { DevicePlugin } from '@capacitor/device';
import type { ScreenOrientationPlugin } from '@capacitor/screen-orientation';
import type { SplashScreenPlugin } from '@capacitor/splash-screen';
import type { StatusBarPlugin } from '@capacitor/status-bar';
import type { TextZoomPlugin } from '@capacitor/text-zoom';
import { install, type Native, notify } from './android-bridge.ts';
import { circumstances } from './circumstances.ts';
import { read, write } from './storage.ts';

const device: Native<DevicePlugin> = {
  getId: async () => {
    const identifier = (await read<string>('device', 'id')) ?? crypto.randomUUID().replaceAll('-', '').slice(0, 16);
    await write('device', 'id', identifier);
    return { identifier };
  },
  getInfo: () => ({
    name: 'Emulated phone',
    model: 'Sandbox 1',
    manufacturer: 'Sandbox',
    platform: 'android',
    operatingSystem: 'android',
    osVersion: '16',
    androidSDKVersion: 36,
    isVirtual: true,
    memUsed: 120_000_000,
    webViewVersion: '140.0.0.0',
  }),
  getBatteryInfo: () => ({ batteryLevel: 0.8, isCharging: false }),
  getLanguageCode: () => ({ value: navigator.language.slice(0, 2) }),
  getLanguageTag: () => ({ value: navigator.language }),
};
install('Device', device);

const textZoom: Native<TextZoomPlugin> = {
  get: () => ({ value: parseFloat(document.documentElement.style.fontSize || '100') / 100 }),
  getPreferred: () => ({ value: circumstances.textZoom }),
  // the usual size leaves the page's own in force
  set: ({ value }) => void (document.documentElement.style.fontSize = value === 1 ? '' : `${value * 100}%`),
};
install('TextZoom', textZoom);

const orientation = () => ({
  type: innerWidth > innerHeight ? ('landscape-primary' as const) : ('portrait-primary' as const),
});
let lastOrientation = orientation().type;
window.addEventListener('resize', () => {
  if (orientation().type !== lastOrientation) {
    lastOrientation = orientation().type;
    notify('ScreenOrientation', 'screenOrientationChange', orientation());
  }
});
/** A lock changes nothing: the window keeps the shape that its user gave it. */
const screenOrientation: Native<ScreenOrientationPlugin> = { orientation, lock: () => {}, unlock: () => {} };
install('ScreenOrientation', screenOrientation);

// what lies around the page on a phone is not drawn here
const statusBar: Native<Pick<StatusBarPlugin, 'setBackgroundColor' | 'setOverlaysWebView'>> = {
  setBackgroundColor: () => {},
  setOverlaysWebView: () => {},
};
install('StatusBar', statusBar);
install('SystemBars', { setStyle: () => {} });
const splashScreen: Native<SplashScreenPlugin> = { show: () => {}, hide: () => {} };
install('SplashScreen', splashScreen);
