import type { GeolocationPlugin, PermissionStatus, Position } from '@capacitor/geolocation';
import { answer, install, later, type Native, NativeError } from './android-bridge.ts';
import { change, type Circumstances, circumstances } from './circumstances.ts';

const watches = new Set<string>();

const permission = (): PermissionStatus => {
  const state = circumstances.position ? 'granted' : 'denied';
  return { location: state, coarseLocation: state };
};

function takePosition(): Position {
  if (!circumstances.position) {
    throw new NativeError('Location permission request was denied.', 'OS-PLUG-GLOC-0003');
  }
  const unknown = { altitude: null, altitudeAccuracy: null, speed: null, heading: null };
  const compass = { magneticHeading: null, trueHeading: null, headingAccuracy: null, course: null };
  return { timestamp: Date.now(), coords: { ...circumstances.position, accuracy: 5, ...unknown, ...compass } };
}

const geolocation: Native<Omit<GeolocationPlugin, 'watchPosition'>> = {
  checkPermissions: permission,
  requestPermissions: permission,
  getCurrentPosition: takePosition,
  clearWatch: ({ id }) => {
    if (!watches.delete(id)) {
      throw new NativeError('WatchId not found.', 'OS-PLUG-GLOC-0012');
    }
  },
};
const watchPosition = (_options: object, callbackId: string) => {
  answer(callbackId, takePosition());
  watches.add(callbackId);
  return later;
};
install('Geolocation', { ...geolocation, watchPosition }, ['watchPosition']);

export function moveTo(position: Circumstances['position']): void {
  change({ position });
  if (position) {
    watches.forEach(callbackId => answer(callbackId, takePosition()));
  }
}
