import type { AppPlugin } from '@capacitor/app';
import { hasListeners, install, type Native, notify, notifyOrKeep } from './android-bridge.ts';

let isActive = true;

const app: Native<Pick<AppPlugin, 'getInfo' | 'getState' | 'getLaunchUrl' | 'minimizeApp' | 'exitApp'>> = {
  getInfo: async () => {
    const { appName } = await (await fetch('/environment.json')).json();
    return { name: appName, id: `example.${appName.toLowerCase()}.app`, version: '4.4.0', build: '1' };
  },
  getState: () => ({ isActive }),
  getLaunchUrl: () => undefined,
  minimizeApp: () => pause(),
  exitApp: () => pause(),
};
install('App', app);

/** The user looks at another app. */
export function pause(): void {
  setActive(false);
  notify('App', 'pause');
  window.Capacitor.triggerEvent('pause', 'document');
}

export function resume(): void {
  setActive(true);
  notify('App', 'resume');
  window.Capacitor.triggerEvent('resume', 'document');
}

export function bringToFront(): void {
  if (!isActive) resume();
}

/** The user taps a link that belongs to the app, or scans it with the phone's camera. */
export function openUrl(url: string): void {
  bringToFront();
  notifyOrKeep('App', 'appUrlOpen', { url });
}

/** The phone's back button or gesture. */
export function back(): void {
  if (hasListeners('App', 'backButton')) {
    notify('App', 'backButton', { canGoBack: history.length > 1 });
    window.Capacitor.triggerEvent('backbutton', 'document');
  } else {
    history.back();
  }
}

function setActive(active: boolean): void {
  isActive = active;
  Object.defineProperty(document, 'hidden', { configurable: true, value: !active });
  Object.defineProperty(document, 'visibilityState', { configurable: true, value: active ? 'visible' : 'hidden' });
  document.dispatchEvent(new Event('visibilitychange'));
  notify('App', 'appStateChange', { isActive });
}
