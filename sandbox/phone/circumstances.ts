/** What the phone finds itself in. It outlasts a restart of the app. */
export interface Circumstances {
  connectionType: 'wifi' | 'cellular' | 'none';
  /** Null when the phone's owner lets the app know no position. */
  position: { latitude: number; longitude: number } | null;
  /** The text size that the owner has chosen, 1 being the usual one. */
  textZoom: number;
  /** Whether the owner lets the app's reminders come at the very minute. */
  exactAlarms: boolean;
  /** Whether it is switched on. */
  bluetooth: boolean;
  /** Whether the owner lets the app use it. */
  camera: boolean;
}

const key = 'emulated-phone';

export const circumstances: Circumstances = {
  connectionType: 'wifi',
  // on the ferry, within sight of the demo sites
  position: { latitude: -36.8305, longitude: 174.757 },
  textZoom: 1,
  exactAlarms: true,
  bluetooth: true,
  camera: true,
  ...JSON.parse(localStorage.getItem(key) ?? '{}'),
};

export function change(changes: Partial<Circumstances>): void {
  Object.assign(circumstances, changes);
  localStorage.setItem(key, JSON.stringify(circumstances));
}
