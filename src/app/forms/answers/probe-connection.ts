import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import type { BleDevice, ScanResult } from '@capacitor-community/bluetooth-le';
import { Capacitor } from '@capacitor/core';
import { AlertController } from '@ionic/angular/alert-controller';
import {
  connect,
  delay,
  filter,
  firstValueFrom,
  fromEvent,
  merge,
  type Observable,
  Subject,
  takeUntil,
  timer,
  toArray,
} from 'rxjs';
import { AudioService } from '../../services/audio-service';
import { Logger, LogLevel } from '../../services/logger';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { AppActions } from '../../store/app-actions';
import type { ProbeEvent } from './probe-protocol';
import { type ProbeDevice, TemperatureSensorService } from './temperature-sensor-service';

const fileTag = 'probe-connection';

const GUARD_TIME_MSECS = 20_000;
/** After the first probe has been found. */
const SEARCH_FOR_MORE_TIME_MSECS = 1500;
const INIT_DELAY_MSECS = 500;
const INIT_INTERVAL_MSECS = 4000;
/** In °C. What lies beyond comes from a broken message, and would stay the highest for good. */
const HIGHEST_TEMPERATURE = 1000;

const probeTroubleshoot = 'Please make sure the probe is turned on and within a few metres of your phone/tablet.';
const couldNotInit =
  'Bluetooth could not be initialized.\nPlease make sure you have allowed Bluetooth for this app, and that it is currently enabled.';
const locationIsOff = 'Please turn on the location of this phone/tablet. Without it, no probe can be found.';

/** The link to one temperature probe, from the search for it to its loss. It lives as long as the editor that uses it. */
@Injectable()
export class ProbeConnection {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly audioService = inject(AudioService);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly temperatureSensorService = inject(TemperatureSensorService);

  readonly state = signal<'Uninitialized' | 'Disconnected' | 'Scanning' | 'Connecting' | 'Connected'>('Uninitialized');
  /** The probe that was connected last. */
  readonly probe = signal<ProbeDevice | null>(null);
  /** What the connected probe measures. */
  readonly temperature = signal<number | null>(null);
  /** Each new temperature, and the button of the probe. */
  readonly events$ = new Subject<ProbeEvent>();

  private readonly stop$ = new Subject<void>();
  /** The user has turned to something else: what a search or a connection attempt comes to is of no interest. */
  private isStopped = false;
  private isClosed = false;

  constructor() {
    this.audioService.preload('probeFound', 'assets/audio/success-low.wav');
    this.audioService.preload('probeError', 'assets/audio/error.wav');
    inject(DestroyRef).onDestroy(() => {
      this.isClosed = true;
      this.disconnect(true);
    });
  }

  /** Waits for Bluetooth, as long as it takes, and then searches if the user wants that to happen by itself. */
  async open(): Promise<void> {
    const autoScan = await this.localSettingsService.getAutoScanProbesSettings();
    await firstValueFrom(timer(INIT_DELAY_MSECS));
    for (let isFirst = true; !this.isClosed; isFirst = false) {
      try {
        await this.temperatureSensorService.init(isFirst);
        this.state.set('Disconnected');
        if (autoScan && Capacitor.isNativePlatform() && !this.isClosed) await this.search();
        return;
      } catch (error) {
        if (isFirst) {
          Logger.log(LogLevel.ERROR, fileTag, 'open', 'Failed to initialize probe service', error);
          void this.presentSettingsAlert(couldNotInit);
        }
      }
      // whoever refused it would be asked each time: they come back from the phone's settings, if at all
      const isRefused = Capacitor.isNativePlatform() && !this.temperatureSensorService.isAllowed;
      const isShownAgain = fromEvent(document, 'visibilitychange').pipe(filter(() => !document.hidden));
      await firstValueFrom<unknown>(isRefused ? isShownAgain : timer(INIT_INTERVAL_MSECS));
    }
  }

  async search(): Promise<void> {
    if (this.state() !== 'Disconnected') return;
    this.state.set('Scanning');
    await (Capacitor.isNativePlatform() ? this.scan() : this.pick());
  }

  /** Gives up a search or a connection attempt; a connected probe only where forced. */
  disconnect(force = false): void {
    const state = this.state();
    if (state === 'Scanning' || state === 'Connecting' || (state === 'Connected' && force)) {
      this.isStopped = true;
      this.stop$.next();
    }
  }

  private async scan(): Promise<void> {
    const untilFoundOrStopped = (result$: Observable<ScanResult>) =>
      result$.pipe(
        takeUntil(merge(timer(GUARD_TIME_MSECS), result$.pipe(delay(SEARCH_FOR_MORE_TIME_MSECS)), this.stop$)),
      );
    let found: ScanResult[];
    try {
      await this.temperatureSensorService.init(true);
      if (await this.temperatureSensorService.isLocationMissing()) {
        if (!this.release()) await this.presentLocationAlert();
        return;
      }
      if (this.isStopped) return void this.release();
      const results = await firstValueFrom(
        this.temperatureSensorService.scanDevices().pipe(connect(untilFoundOrStopped), toArray()),
      );
      const probes = new Map<string, ScanResult>();
      for (const result of results) {
        const { deviceId } = result.device;
        if (result.localName || !probes.has(deviceId)) probes.set(deviceId, result);
      }
      found = [...probes.values()];
    } catch (error) {
      Logger.log(LogLevel.ERROR, fileTag, 'scan', 'Failed to start scan', error);
      if (!this.release()) {
        await this.presentSettingsAlert('Failed to initiate scan, please check Bluetooth is allowed and enabled.');
      }
      return;
    }
    if (this.release()) return;
    if (!found.length) await this.presentRescanAlert(probeTroubleshoot);
    else if (found.length === 1) await this.connect(found[0].device);
    else await this.presentDeviceSelection(found.reverse());
  }

  private async pick(): Promise<void> {
    const device = await this.temperatureSensorService.pickDevice().catch(error => {
      Logger.log(LogLevel.ERROR, fileTag, 'pick', 'Failed to pick device', error);
      return null;
    });
    if (!this.release() && device) await this.connect(device);
  }

  private async connect(device: BleDevice | ProbeDevice): Promise<void> {
    if (this.state() !== 'Disconnected' || this.isClosed) return;
    this.state.set('Connecting');
    let probe: ProbeDevice;
    let event$: Observable<ProbeEvent>;
    try {
      probe = await this.temperatureSensorService.checkDevice(device);
      event$ = await this.temperatureSensorService.connect(probe);
    } catch (error) {
      Logger.log(LogLevel.ERROR, fileTag, 'connect', 'Failed to connect to device', error);
      if (!this.release()) await this.presentRescanAlert('Could not connect to the probe');
      return;
    }
    if (this.isStopped) {
      event$.subscribe().unsubscribe();
      this.release();
      return;
    }
    this.probe.set(probe);
    this.state.set('Connected');
    this.appActions.showToastMessage('Bluetooth probe is connected');
    void this.audioService.play('probeFound');
    const shutdown$ = new Subject<void>();
    event$.pipe(takeUntil(merge(this.stop$, shutdown$))).subscribe({
      next: event => {
        if (event.type === 'Notif' && event.notif === 'Shutdown') shutdown$.next();
        else this.receive(event);
      },
      complete: () => {
        if (!this.release()) void this.presentReconnectAlert(probe);
      },
    });
  }

  private receive(event: ProbeEvent): void {
    if (event.type === 'Sensor') {
      // the sensor has broken: what it last measured is not what it is in now
      if (!Number.isFinite(event.temperature)) return this.temperature.set(null);
      const isSound = Math.abs(event.temperature) <= HIGHEST_TEMPERATURE;
      if (!isSound || event.temperature === this.temperature()) return;
      this.temperature.set(event.temperature);
    }
    this.events$.next(event);
  }

  /** Back to where a search can begin. Answers whether the user had turned away. */
  private release(): boolean {
    const wasStopped = this.isStopped;
    this.isStopped = false;
    this.temperature.set(null);
    this.state.set('Disconnected');
    return wasStopped;
  }

  private presentSettingsAlert(message: string): Promise<void> {
    const openSettings = () => void this.temperatureSensorService.openSettings();
    return this.presentAlert(message, [
      { text: 'Ok', role: 'cancel' },
      ...(Capacitor.isNativePlatform() ? [{ text: 'Open Bluetooth settings', handler: openSettings }] : []),
    ]);
  }

  private presentLocationAlert(): Promise<void> {
    return this.presentAlert(locationIsOff, [
      { text: 'Cancel', role: 'cancel' },
      { text: 'Open location settings', handler: () => void this.temperatureSensorService.openLocationSettings() },
    ]);
  }

  private presentRescanAlert(message: string): Promise<void> {
    return this.presentAlert(message, [
      { text: 'Cancel', role: 'cancel' },
      { text: 'Rescan', handler: () => void this.search() },
    ]);
  }

  private async presentReconnectAlert(probe: ProbeDevice): Promise<void> {
    void this.audioService.play('probeError');
    await this.presentAlert(
      probeTroubleshoot,
      [
        { text: 'Cancel', role: 'cancel' },
        { text: 'Reconnect', handler: () => void this.connect(probe) },
      ],
      'Lost connection',
    );
  }

  private async presentDeviceSelection(found: ScanResult[]): Promise<void> {
    const alert = await this.alertController.create({
      header: 'Select Bluetooth probe',
      inputs: found.map(({ localName, device }) => ({
        type: 'radio',
        label: localName || 'Unknown',
        value: device,
      })),
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        { text: 'Ok', handler: (device: BleDevice) => void this.connect(device) },
      ],
    });
    await alert.present();
  }

  private async presentAlert(
    message: string,
    buttons: { text: string; role?: string; handler?: () => void }[],
    header = 'Bluetooth connection problem',
  ): Promise<void> {
    if (this.isClosed) return;
    const alert = await this.alertController.create({ header, message, buttons });
    await alert.present();
  }
}
