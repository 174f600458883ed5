import type { ScanResult } from '@capacitor-community/bluetooth-le';

/** What a probe tells: a temperature in °C, which is no number where it sends nonsense, or what happened to it. */
export type ProbeEvent =
  | { type: 'Sensor'; temperature: number; max?: number }
  | { type: 'Notif'; notif: 'Button pressed' | 'Shutdown' | 'Invalid Setting' | 'Invalid Command' | 'Request Refresh' };

export type ProbeType = 'TempTest' | 'DishTemp';

interface ProbeKind {
  service: string;
  /** What the probe sends, by characteristic; null for bytes that mean nothing. */
  notifications: Record<string, (value: DataView) => ProbeEvent | null>;
  /** Written to once, so that the probe begins. */
  start?: string;
}

const uuidOf = (shortId: number) => `0000${shortId.toString(16)}-0000-1000-8000-00805f9b34fb`;

export const BATTERY_SERVICE = uuidOf(0x180f);
export const BATTERY_LEVEL = uuidOf(0x2a19);

export const TEMP_TEST_TEMPERATURE = '45544942-4c55-4554-4845-524db87ad701';
export const TEMP_TEST_STATUS = '45544942-4c55-4554-4845-524db87ad705';
export const DISH_TEMP_READING = '86f4e91d-07ac-47cc-916b-69c8789635d3';

/** A device that offers the services of both is the first. */
export const probeKinds: Record<ProbeType, ProbeKind> = {
  TempTest: {
    service: '45544942-4c55-4554-4845-524db87ad700',
    notifications: { [TEMP_TEST_TEMPERATURE]: onSensorRead, [TEMP_TEST_STATUS]: onNotif },
  },
  DishTemp: {
    service: '71712a7e-bc95-4e65-a522-ea125ba4ac47',
    notifications: { [DISH_TEMP_READING]: onDishRead },
    start: 'de2f3d91-0673-4424-8625-2ad7217b393e',
  },
};

const statusTexts = [
  undefined,
  'Button pressed',
  'Shutdown',
  'Invalid Setting',
  'Invalid Command',
  'Request Refresh',
] as const;

function onSensorRead(value: DataView): ProbeEvent | null {
  return value.byteLength === 4 ? { type: 'Sensor', temperature: value.getFloat32(0, true) } : null;
}

function onNotif(value: DataView): ProbeEvent | null {
  const notif = value.byteLength === 2 && statusTexts[value.getUint16(0, true)];
  return notif ? { type: 'Notif', notif } : null;
}

/** "55.1,60.2,C": now, the highest so far, the unit. */
function onDishRead(value: DataView): ProbeEvent | null {
  const text = new TextDecoder().decode(value);
  if (!text) return null;
  const [now, highest = '', unit = 'C'] = text.split(',');
  const toCelsius = { C: (degrees: number) => degrees, F: (degrees: number) => (5 / 9) * (degrees - 32) }[
    unit.toUpperCase()
  ];
  if (!toCelsius) return null;
  return { type: 'Sensor', temperature: toCelsius(parseFloat(now)), max: toCelsius(parseFloat(highest)) };
}

const probeNames = ['temptest', 'btprobe', 'raytemp', 'thermapen', 'bluetherm', 'tmw012bt'];
/** Makers of probes, by their Bluetooth company identifiers. */
export const PROBE_COMPANIES = [886, 305];

export function isProbe({ localName, manufacturerData }: Pick<ScanResult, 'localName' | 'manufacturerData'>): boolean {
  const name = (localName ?? '').toLowerCase();
  return (
    probeNames.some(probeName => name.includes(probeName)) ||
    PROBE_COMPANIES.some(company => !!manufacturerData?.[company])
  );
}
