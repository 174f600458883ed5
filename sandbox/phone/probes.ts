import type {
  BleCharacteristic,
  BleCharacteristicProperties,
  BleServices,
  BluetoothLePlugin,
  ScanResultInternal,
} from '@capacitor-community/bluetooth-le';
import {
  BATTERY_LEVEL,
  BATTERY_SERVICE,
  DISH_TEMP_READING,
  probeKinds,
  TEMP_TEST_STATUS,
  TEMP_TEST_TEMPERATURE,
} from '../../src/app/forms/answers/probe-protocol.ts';
import { install, type Native, notify } from './android-bridge.ts';
import { circumstances } from './circumstances.ts';

const plugin = 'BluetoothLe';
const BUTTON_PRESSED = 1;
const SHUTDOWN = 2;
/** A probe repeats its temperature for as long as it is connected. */
const INTERVAL_MS = 500;

const hex = (bytes: Iterable<number>) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join(' ');

const characteristic = (uuid: string, can: Partial<BleCharacteristicProperties>): BleCharacteristic => {
  const properties = { broadcast: false, read: false, write: false, writeWithoutResponse: false, notify: false };
  return {
    uuid,
    properties: { ...properties, indicate: false, authenticatedSignedWrites: false, ...can },
    descriptors: [],
  };
};

/** Measures, and tells whoever has connected it. */
class Probe {
  readonly deviceId: string;
  readonly name: string;
  protected celsius: number | null = null;
  private readonly listenedTo = new Set<string>();
  private timer?: ReturnType<typeof setInterval>;

  readonly company: number = 886;
  readonly services: BleServices['services'] = [
    {
      uuid: probeKinds.TempTest.service,
      characteristics: [TEMP_TEST_TEMPERATURE, TEMP_TEST_STATUS].map(uuid => characteristic(uuid, { notify: true })),
    },
    { uuid: BATTERY_SERVICE, characteristics: [characteristic(BATTERY_LEVEL, { read: true })] },
  ];

  constructor(name: string) {
    this.name = name;
    this.deviceId = Array.from({ length: 6 }, () => hex([Math.random() * 256]).toUpperCase()).join(':');
  }

  get isConnected(): boolean {
    return !!this.timer;
  }

  connect(): void {
    clearInterval(this.timer);
    this.timer = setInterval(() => this.tell(), INTERVAL_MS);
  }

  disconnect(): void {
    if (!this.timer) return;
    clearInterval(this.timer);
    this.timer = undefined;
    this.listenedTo.clear();
    notify(plugin, `disconnected|${this.deviceId}`);
  }

  listen(uuid: string, isOn: boolean): void {
    if (isOn) this.listenedTo.add(uuid);
    else this.listenedTo.delete(uuid);
  }

  measure(celsius: number): void {
    this.celsius = celsius;
    this.tell();
  }

  tellStatus(code: number): void {
    this.send(TEMP_TEST_STATUS, [code, 0]);
  }

  write(_value: string): void {}

  protected tell(): void {
    if (this.celsius === null) return;
    const value = new DataView(new ArrayBuffer(4));
    value.setFloat32(0, this.celsius, true);
    this.send(TEMP_TEST_TEMPERATURE, new Uint8Array(value.buffer));
  }

  protected send(uuid: string, bytes: Iterable<number>): void {
    const { uuid: service } = this.services[0];
    if (this.listenedTo.has(uuid)) {
      notify(plugin, `notification|${this.deviceId}|${service}|${uuid}`, { value: hex(bytes) });
    }
  }
}

/** Sends its readings as text, once it has been told to begin. It has no button. */
class DishProbe extends Probe {
  private highest = -Infinity;
  private hasBegun = false;

  override readonly company = 305;
  override readonly services = [
    {
      uuid: probeKinds.DishTemp.service,
      characteristics: [
        characteristic(DISH_TEMP_READING, { notify: true }),
        characteristic(probeKinds.DishTemp.start!, { write: true, writeWithoutResponse: true }),
      ],
    },
  ];

  override write(value: string): void {
    this.hasBegun ||= value === '31';
  }

  protected override tell(): void {
    if (this.celsius === null || !this.hasBegun) return;
    this.highest = Math.max(this.highest, this.celsius);
    const text = `${this.celsius.toFixed(1)},${this.highest.toFixed(1)},C`;
    this.send(DISH_TEMP_READING, new TextEncoder().encode(text));
  }
}

const inReach = new Set<Probe>();
/** Those that the running scan has reported; null while there is none. */
let reported: Set<Probe> | null = null;

function find(deviceId: string): Probe {
  const probe = [...inReach].find(probe => probe.deviceId === deviceId);
  if (!probe) throw new Error('Connection timeout.');
  return probe;
}

function findConnected(deviceId: string): Probe {
  const probe = find(deviceId);
  if (!probe.isConnected) throw new Error('Not connected to device.');
  return probe;
}

function advertise(): void {
  for (const probe of inReach) {
    if (!reported || reported.has(probe) || probe.isConnected) continue;
    reported.add(probe);
    const { company, deviceId, name } = probe;
    const result: ScanResultInternal = {
      device: { deviceId, name },
      localName: name,
      rssi: -60,
      manufacturerData: { [company]: '00' },
    };
    notify(plugin, 'onScanResult', result);
  }
}

const bluetooth: Native<
  Pick<
    BluetoothLePlugin,
    | 'initialize'
    | 'isEnabled'
    | 'requestEnable'
    | 'openBluetoothSettings'
    | 'requestLEScan'
    | 'stopLEScan'
    | 'connect'
    | 'disconnect'
    | 'getServices'
    | 'read'
    | 'writeWithoutResponse'
    | 'startEnabledNotifications'
    | 'startNotifications'
    | 'stopNotifications'
  >
> = {
  initialize: () => undefined,
  isEnabled: () => ({ value: circumstances.bluetooth }),
  requestEnable: () => {
    if (!circumstances.bluetooth) throw new Error('requestEnable failed.');
  },
  openBluetoothSettings: () => undefined,
  requestLEScan: () => {
    reported = new Set();
    setTimeout(advertise);
  },
  stopLEScan: () => void (reported = null),
  connect: ({ deviceId }) => find(deviceId).connect(),
  disconnect: ({ deviceId }) => find(deviceId).disconnect(),
  getServices: ({ deviceId }) => ({ services: findConnected(deviceId).services }),
  // the only thing that can be read
  read: ({ deviceId }) => ({ value: findConnected(deviceId) && hex([87]) }),
  writeWithoutResponse: ({ deviceId, value }) => findConnected(deviceId).write(value as string),
  startEnabledNotifications: () => undefined,
  startNotifications: ({ deviceId, characteristic }) => findConnected(deviceId).listen(characteristic, true),
  stopNotifications: ({ deviceId, characteristic }) => findConnected(deviceId).listen(characteristic, false),
};
install(plugin, bluetooth);

/** Puts a switched-on probe beside the phone. One named "TMW012BT" is for dishwashers. */
export function probe(name = 'TempTest 7C21') {
  const probe = name.startsWith('TMW012BT') ? new DishProbe(name) : new Probe(name);
  inReach.add(probe);
  advertise();
  return {
    temperature: (celsius: number) => probe.measure(celsius),
    press: () => probe.tellStatus(BUTTON_PRESSED),
    /** Out of reach. */
    leave: () => {
      probe.disconnect();
      inReach.delete(probe);
    },
    /** Back again. */
    return: () => {
      inReach.add(probe);
      advertise();
    },
    switchOff: () => {
      probe.tellStatus(SHUTDOWN);
      probe.disconnect();
      inReach.delete(probe);
    },
  };
}
