import { TestBed } from '@angular/core/testing';
import { BleClient, type ScanResult } from '@capacitor-community/bluetooth-le';
import { Capacitor } from '@capacitor/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AudioService } from '../../services/audio-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { ProbeConnection } from './probe-connection';
import { probeKinds, TEMP_TEST_STATUS, TEMP_TEST_TEMPERATURE } from './probe-protocol';

vi.mock('@capacitor-community/bluetooth-le', () => ({
  ScanMode: {},
  BleClient: Object.fromEntries(
    [
      'initialize',
      'isEnabled',
      'isLocationEnabled',
      'openAppSettings',
      'openBluetoothSettings',
      'openLocationSettings',
      'requestEnable',
      'requestLEScan',
      'stopLEScan',
      'connect',
      'disconnect',
      'getServices',
      'read',
      'startEnabledNotifications',
      'startNotifications',
      'stopNotifications',
    ].map(name => [name, vi.fn()]),
  ),
}));
const device = vi.hoisted(() => ({ androidSDKVersion: 36 }));
vi.mock('@capacitor/device', () => ({ Device: { getInfo: async () => device } }));

interface Alert {
  header: string;
  inputs?: { label: string }[];
  buttons: { text: string; handler?(): void }[];
}

let alerts: Alert[];
let probe: ProbeConnection;
/** The probes that the next scan finds, by when it finds them. */
let inReach: Record<string, number>;
let loseLink: () => void;
let notify: Record<string, (value: DataView) => void>;

beforeEach(async () => {
  vi.useFakeTimers();
  alerts = [];
  device.androidSDKVersion = 36;
  inReach = { Thermapen: 100 };
  notify = {};
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const client = vi.mocked(BleClient);
  client.initialize.mockResolvedValue();
  client.isEnabled.mockResolvedValue(true);
  client.requestLEScan.mockImplementation(async (_, found) => {
    for (const [localName, after] of Object.entries(inReach)) {
      setTimeout(() => found({ localName, device: { deviceId: localName, name: localName } } as ScanResult), after);
    }
  });
  client.connect.mockImplementation(async (id, lost) => void (loseLink = () => lost!(id)));
  const characteristics = [TEMP_TEST_TEMPERATURE, TEMP_TEST_STATUS].map(uuid => ({
    uuid,
    properties: { notify: true },
  }));
  client.getServices.mockResolvedValue([{ uuid: probeKinds.TempTest.service, characteristics }] as never);
  client.read.mockRejectedValue(new Error('No battery'));
  client.startNotifications.mockImplementation(async (_id, _service, uuid, tell) => void (notify[uuid] = tell));
  for (const name of ['requestEnable', 'stopLEScan', 'disconnect', 'stopNotifications'] as const)
    client[name].mockResolvedValue();
  for (const name of ['openAppSettings', 'openBluetoothSettings', 'openLocationSettings'] as const)
    client[name].mockResolvedValue();

  const present = async () => undefined;
  TestBed.configureTestingModule({
    providers: [
      ProbeConnection,
      { provide: AlertController, useValue: { create: async (alert: Alert) => (alerts.push(alert), { present }) } },
      { provide: AudioService, useValue: { preload: vi.fn(), play: vi.fn() } },
      { provide: LocalSettingsService, useValue: { getAutoScanProbesSettings: async () => true } },
    ],
  });
  probe = TestBed.inject(ProbeConnection);
  void probe.open();
});
afterEach(() => vi.useRealTimers());

const wait = (msecs: number) => vi.advanceTimersByTimeAsync(msecs);
const press = (text: string) => alerts.at(-1)!.buttons.find(button => button.text === text)!.handler!();

test('the only probe in reach is connected, read, and after a lost link connected again', async () => {
  await wait(2200);
  expect([probe.state(), alerts]).toEqual(['Connected', []]);
  notify[TEMP_TEST_TEMPERATURE](new DataView(Uint8Array.of(0, 0, 0x20, 0x41).buffer));
  // a broken message
  notify[TEMP_TEST_TEMPERATURE](new DataView(Uint8Array.of(0, 0, 0x20, 0x71).buffer));
  expect(probe.temperature()).toBe(10);
  // a broken sensor
  notify[TEMP_TEST_TEMPERATURE](new DataView(Uint8Array.of(0, 0, 0xc0, 0x7f).buffer));
  expect(probe.temperature()).toBeNull();
  notify[TEMP_TEST_TEMPERATURE](new DataView(Uint8Array.of(0, 0, 0x20, 0x41).buffer));
  expect(probe.temperature()).toBe(10);

  loseLink();
  await wait(0);
  expect([probe.state(), probe.temperature(), alerts[0].header]).toEqual(['Disconnected', null, 'Lost connection']);
  press('Reconnect');
  await wait(0);
  expect(probe.state()).toBe('Connected');
  expect(BleClient.getServices).toHaveBeenCalledOnce();
  expect(BleClient.disconnect).not.toHaveBeenCalled();

  // an iPhone's Bluetooth is switched off
  vi.mocked(BleClient.startEnabledNotifications).mock.lastCall![0](false);
  await wait(0);
  expect([probe.state(), probe.temperature(), alerts.length]).toEqual(['Disconnected', null, 2]);
  press('Reconnect');
  await wait(0);

  notify[TEMP_TEST_STATUS](new DataView(Uint8Array.of(2, 0).buffer));
  await wait(0);
  expect([probe.state(), alerts.length]).toEqual(['Disconnected', 3]);
  expect(BleClient.disconnect).toHaveBeenCalledOnce();
});

test('several probes are there to choose from, the latest first, and none after twenty seconds', async () => {
  inReach = { 'RayTemp 1': 100, Headphones: 200, 'RayTemp 2': 1000, 'RayTemp 3': 3000 };
  await wait(2200);
  expect(alerts[0].inputs!.map(({ label }) => label)).toEqual(['RayTemp 2', 'RayTemp 1']);
  inReach = {};
  void probe.search();
  await wait(19_000);
  expect([probe.state(), alerts.length]).toEqual(['Scanning', 1]);
  await wait(1100);
  expect([probe.state(), alerts[1].header]).toEqual(['Disconnected', 'Bluetooth connection problem']);
});

test.each([
  ['searches', 1000],
  ['connects', 2200],
])('who turns to something else while the app %s is not disturbed', async (_, after) => {
  let connect!: () => void;
  vi.mocked(BleClient.connect).mockReturnValue(new Promise(resolve => (connect = resolve)));
  await wait(after);
  probe.disconnect();
  connect?.();
  await wait(25_000);
  expect([probe.state(), alerts]).toEqual(['Disconnected', []]);
  expect(BleClient.disconnect).toHaveBeenCalledTimes(after > 2000 ? 1 : 0);
});

test('Bluetooth that is off is asked for and reported once, and used as soon as it is on', async () => {
  vi.mocked(BleClient.isEnabled).mockResolvedValue(false);
  await wait(9000);
  expect([probe.state(), alerts.length]).toEqual(['Uninitialized', 1]);
  expect(BleClient.requestEnable).toHaveBeenCalledOnce();
  vi.mocked(BleClient.isEnabled).mockResolvedValue(true);
  await wait(6000);
  expect([probe.state(), alerts.length]).toEqual(['Connected', 1]);
});

test('an older Android whose location is off is led to its settings, not told to look after the probe', async () => {
  device.androidSDKVersion = 30;
  vi.mocked(BleClient.isLocationEnabled).mockResolvedValue(false);
  await wait(2200);
  expect([probe.state(), alerts.length]).toEqual(['Disconnected', 1]);
  press('Open location settings');
  expect(BleClient.openLocationSettings).toHaveBeenCalledOnce();

  vi.mocked(BleClient.isLocationEnabled).mockResolvedValue(true);
  void probe.search();
  await wait(2200);
  expect([probe.state(), alerts.length]).toEqual(['Connected', 1]);
});

test('whoever has not allowed Bluetooth is led to where they can, others to where they turn it on', async () => {
  vi.mocked(BleClient.initialize).mockRejectedValue(new Error('Permission denied.'));
  await wait(1000);
  press('Open Bluetooth settings');
  expect(BleClient.openAppSettings).toHaveBeenCalledOnce();
  vi.mocked(BleClient.initialize).mockResolvedValue();
  vi.mocked(BleClient.isEnabled).mockResolvedValue(false);
  await wait(9000);
  expect(BleClient.initialize).toHaveBeenCalledOnce();
  document.dispatchEvent(new Event('visibilitychange'));
  await wait(0);
  press('Open Bluetooth settings');
  expect(BleClient.openBluetoothSettings).toHaveBeenCalledOnce();
});
