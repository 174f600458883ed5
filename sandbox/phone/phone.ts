// Plays the Android side of the app in an ordinary browser window. The page loads it before the app, which finds the
// same bridge, plugins and answers as on a phone; `window.phone` is for whoever holds the phone.
import './android-bridge.ts';
// Capacitor's own half of the bridge, which every Android app loads before its page: it turns the calls of the plugins
// into messages to `window.androidBridge`
import '@capacitor/android/capacitor/src/main/assets/native-bridge.js';
import { back, openUrl, pause, resume } from './app-life.ts';
import { show } from './camera.ts';
import { change } from './circumstances.ts';
import { crashReports } from './crash-reports.ts';
import './device.ts';
import './files.ts';
import './http.ts';
import { connect } from './network.ts';
import { listScheduled, tap } from './notifications.ts';
import { moveTo } from './position.ts';
import { probe } from './probes.ts';
import { push } from './push.ts';
import { scan } from './scanner.ts';
import './secure-storage.ts';
import { sql } from './sqlite.ts';
import { erase } from './storage.ts';

const phone = {
  network: connect,
  /** Null refuses the app the phone's position. */
  position: moveTo,
  /** A data URL, for the camera or the photo library; null for a user who takes no photo. Several calls queue up. */
  picture: show,
  /** What the next scan reads; null for a user who closes the scanner. */
  scan,
  /** Puts a Bluetooth temperature probe into reach, and answers what can be done with it. */
  probe,
  bluetooth: (bluetooth: boolean) => change({ bluetooth }),
  /** False refuses it to the app, for photos and codes. */
  camera: (camera: boolean) => change({ camera }),
  pause,
  resume,
  back,
  /** The text size of the whole phone, 1 being the usual one; the app sees it when it starts or resumes. */
  textZoom: (textZoom: number) => change({ textZoom }),
  /** The reminders that wait for their time. */
  notifications: listScheduled,
  tapNotification: tap,
  /** False lets reminders come late, unless the owner answers the app's question otherwise. */
  exactAlarms: (exactAlarms: boolean) => change({ exactAlarms }),
  /** A message from the server, as it arrives or as the user taps it. */
  push,
  openUrl,
  /** Rows of one of the app's databases. */
  sql,
  crashReports,
  /** As if the app had just been installed; reload the page afterwards. */
  erase,
};

declare global {
  interface Window {
    phone: typeof phone;
  }
}

window.phone = phone;
