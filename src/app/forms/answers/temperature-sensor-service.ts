import { Injectable } from '@angular/core';
import {
  BleClient,
  type BleDevice,
  type BleService,
  ScanMode,
  type ScanResult,
} from '@capacitor-community/bluetooth-le';
import { Capacitor } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { Observable, type Subscriber } from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { permissionQuestions } from '../../services/permission-questions';
import {
  BATTERY_LEVEL,
  BATTERY_SERVICE,
  isProbe,
  PROBE_COMPANIES,
  type ProbeEvent,
  probeKinds,
  type ProbeType,
} from './probe-protocol';

const fileTag = 'temperature-sensor.service';

/** A probe that has been connected once; kept to connect it again. */
export interface ProbeDevice {
  readonly dev: BleDevice;
  readonly type: ProbeType;
  /** In percent, where the probe tells. */
  readonly battery?: number;
  /** Gets what the probe sends; none while nobody listens. */
  sub?: Subscriber<ProbeEvent>;
}

const scanOptions = {
  services: [],
  optionalServices: [BATTERY_SERVICE, probeKinds.TempTest.service, probeKinds.DishTemp.service],
  // a probe may tell its name only the second time
  allowDuplicates: true,
  scanMode: ScanMode.SCAN_MODE_LOW_LATENCY,
};

/** The first one that finds Bluetooth devices without the phone's location. */
const ANDROID_12 = 31;

const ignore = () => undefined;

/** Finds temperature probes by Bluetooth and reads them. */
@Injectable({ providedIn: 'root' })
export class TemperatureSensorService {
  private initialized = false;

  get isAllowed(): boolean {
    return this.initialized;
  }

  /** Fails while Bluetooth is off. The system may ask the user to switch it on. */
  async init(mayAsk: boolean): Promise<void> {
    if (!this.initialized) {
      await permissionQuestions.take(() => BleClient.initialize({ androidNeverForLocation: true }));
      this.initialized = true;
    }
    if (await BleClient.isEnabled()) return;
    if (mayAsk) await BleClient.requestEnable().catch(ignore);
    if (!(await BleClient.isEnabled())) throw new Error('Bluetooth could not be enabled');
  }

  /** Up to Android 11, a scan finds nothing while the phone's location is off, and does not say why. */
  async isLocationMissing(): Promise<boolean> {
    const { androidSDKVersion = ANDROID_12 } = await Device.getInfo();
    return androidSDKVersion < ANDROID_12 && !(await BleClient.isLocationEnabled());
  }

  async openSettings(): Promise<void> {
    // the app's own say whether it may use Bluetooth; an iPhone lets no app open any others
    const areOwn = !this.initialized || Capacitor.getPlatform() === 'ios';
    await (areOwn ? BleClient.openAppSettings() : BleClient.openBluetoothSettings()).catch(ignore);
  }

  async openLocationSettings(): Promise<void> {
    await BleClient.openLocationSettings().catch(ignore);
  }

  /** The probes within reach, again and again, for as long as somebody listens. */
  scanDevices(): Observable<ScanResult> {
    return new Observable(subscriber => {
      BleClient.requestLEScan(scanOptions, result => {
        if (isProbe(result)) subscriber.next(result);
      }).catch(error => subscriber.error(error));
      return () => void BleClient.stopLEScan().catch(ignore);
    });
  }

  /** In a browser, which lets its user choose one. */
  pickDevice(): Promise<BleDevice> {
    const manufacturerData = PROBE_COMPANIES.map(companyIdentifier => ({ companyIdentifier }));
    return BleClient.requestDevice({ ...scanOptions, manufacturerData });
  }

  /** Connects a device, and finds out which kind of probe it is unless that is known. */
  async checkDevice(device: BleDevice | ProbeDevice): Promise<ProbeDevice> {
    const known = 'dev' in device ? device : null;
    const dev = known?.dev ?? (device as BleDevice);
    let probe = known;
    await BleClient.connect(dev.deviceId, () => probe && endLink(probe));
    try {
      return (probe ??= await this.examine(dev));
    } catch (error) {
      await this.disconnect(dev.deviceId);
      throw error;
    }
  }

  /** What the probe sends, until its link is lost. It is disconnected when nobody listens any more. */
  async connect(probe: ProbeDevice): Promise<Observable<ProbeEvent>> {
    const { deviceId } = probe.dev;
    const { service, notifications } = probeKinds[probe.type];
    const characteristics = Object.entries(notifications);
    try {
      await Promise.all(
        characteristics.map(([characteristic, read]) =>
          BleClient.startNotifications(deviceId, service, characteristic, value => {
            const event = read(value);
            if (event) probe.sub?.next(event);
            else Logger.log(LogLevel.WARN, fileTag, 'connect', 'Unreadable value', characteristic, value);
          }),
        ),
      );
      // an iPhone does not say that the link is lost when its Bluetooth is switched off
      await BleClient.startEnabledNotifications(isOn => !isOn && endLink(probe));
    } catch (error) {
      await this.disconnect(deviceId);
      throw error;
    }
    return new Observable(subscriber => {
      probe.sub = subscriber;
      return () => {
        // of a lost link nothing is left to stop, and the next one may be on its way
        if (probe.sub !== subscriber) return;
        probe.sub = undefined;
        for (const [characteristic] of characteristics) {
          BleClient.stopNotifications(deviceId, service, characteristic).catch(ignore);
        }
        void this.disconnect(deviceId);
      };
    });
  }

  private async examine(dev: BleDevice): Promise<ProbeDevice> {
    const services = await BleClient.getServices(dev.deviceId);
    const type = (Object.keys(probeKinds) as ProbeType[]).find(type => findIn(services, probeKinds[type].service));
    if (!type) throw new Error('Missing main service');
    const { service, notifications, start } = probeKinds[type];
    const { characteristics } = findIn(services, service)!;
    if (start && findIn(characteristics, start)?.properties.write) {
      BleClient.writeWithoutResponse(dev.deviceId, service, start, new DataView(Uint8Array.of(0x31).buffer)).catch(
        error => Logger.log(LogLevel.ERROR, fileTag, 'checkDevice', error),
      );
    }
    for (const uuid of Object.keys(notifications)) {
      const properties = findIn(characteristics, uuid)?.properties;
      if (!properties || (!properties.notify && properties.notifyEncryptionRequired)) {
        throw new Error(`Invalid properties for characteristic ${uuid}`);
      }
    }
    return { dev, type, battery: type === 'TempTest' ? await this.readBattery(dev) : undefined };
  }

  private async readBattery({ deviceId }: BleDevice): Promise<number | undefined> {
    try {
      const level = (await BleClient.read(deviceId, BATTERY_SERVICE, BATTERY_LEVEL)).getUint8(0);
      return level <= 100 ? level : undefined;
    } catch {
      return undefined;
    }
  }

  private async disconnect(deviceId: string): Promise<void> {
    await BleClient.disconnect(deviceId).catch(ignore);
  }
}

function endLink(probe: ProbeDevice): void {
  const { sub } = probe;
  probe.sub = undefined;
  sub?.complete();
}

const findIn = <Part extends Pick<BleService, 'uuid'>>(parts: readonly Part[], uuid: string) =>
  parts.find(part => part.uuid === uuid);
