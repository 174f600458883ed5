import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Geolocation, type PermissionStatus } from '@capacitor/geolocation';
import { AppStore } from '../store/app-store';
import { Logger, LogLevel } from './logger';
import { permissionQuestions } from './permission-questions';

const MAX_CACHE_AGE_MS = 900_000;
/** A place that may be further off waits for a better one. */
const GOOD_METRES = 500;
const EARTH_RADIUS_METRES = 6_371_000;

/** What is read of a position, on a phone and in a browser alike. */
export interface Position {
  coords: { latitude: number; longitude: number };
  /** When it was taken, in epoch milliseconds. */
  timestamp: number;
}

/** Where the device is, and how far that is from somewhere else. */
@Injectable({ providedIn: 'root' })
export class PositionService {
  private readonly store = inject(AppStore);
  private readonly onDevice = Capacitor.isNativePlatform();
  private cachedPosition: Position | null = null;
  /** Several may want to know at the same time. */
  private question?: Promise<PermissionStatus>;

  static metresToMiles(metres: number): number {
    return metres * 0.000621371192;
  }

  static metresToFeet(metres: number): number {
    return metres * 3.2808399;
  }

  static convertDistanceToString(metres: number, useMiles: boolean): string {
    if (useMiles) {
      const miles = PositionService.metresToMiles(metres);
      return miles >= 0.1 ? `${miles.toFixed(1)} mi` : `${PositionService.metresToFeet(metres).toFixed()} ft`;
    }
    return metres >= 1000 ? `${(metres / 1000).toFixed(1)} km` : `${metres.toFixed()} m`;
  }

  /** A quick fix for distances, up to five minutes old; null when there is none within three seconds. */
  getPosition(maximumAge = 300_000): Promise<Position | null> {
    const options = { timeout: 3000, maximumAge };
    return nothingAfter(options.timeout, this.onDevice ? this.watchOnce(options) : this.askBrowser(options));
  }

  /** For stamping a form with the place where it was signed. */
  async getCurrentPosition(): Promise<Position | null> {
    // satellites tell another time than a device whose clock is wrong
    if (this.cachedPosition && Math.abs(Date.now() - this.cachedPosition.timestamp) < MAX_CACHE_AGE_MS) {
      return this.cachedPosition;
    }
    if (!this.store.getState().networkStatus) return null;
    const options = { timeout: 10_000, maximumAge: MAX_CACHE_AGE_MS };
    const position = this.onDevice ? this.watchOnce(options) : this.askBrowser(options);
    this.cachedPosition = await nothingAfter(options.timeout, position);
    return this.cachedPosition;
  }

  /** Whether the app may use the position; a user who has not decided yet is asked. */
  async requestLocationPermissionIfNeeded(): Promise<boolean> {
    return !this.onDevice || isGranted(await this.permission());
  }

  /** Metres between two points given in degrees, as the crow flies. */
  getDistance(lat1: number, lon1: number, lat2: number, lon2: number): number {
    const radians = (degrees: number) => (degrees * Math.PI) / 180;
    const a =
      Math.sin(radians(lat2 - lat1) / 2) ** 2 +
      Math.sin(radians(lon2 - lon1) / 2) ** 2 * Math.cos(radians(lat1)) * Math.cos(radians(lat2));
    return EARTH_RADIUS_METRES * 2 * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a));
  }

  /** Null where the phone's location is off. */
  private async permission(): Promise<PermissionStatus | null> {
    try {
      const known = await Geolocation.checkPermissions();
      if (known.coarseLocation === 'denied' || isGranted(known)) return known;
      this.question ??= permissionQuestions
        .take(() => Geolocation.requestPermissions())
        .finally(() => (this.question = undefined));
      return await this.question;
    } catch (error) {
      Logger.log(LogLevel.WARN, 'position-service', 'permission', 'failed to request location permission', error);
      return null;
    }
  }

  /**
   * A watch takes the last known position, where a single request would wait for a new one; an iPhone would answer that
   * with a place some kilometres off, or only after ten seconds.
   */
  private async watchOnce(options: { timeout: number; maximumAge: number }): Promise<Position | null> {
    // a watch would ask by itself: at the same time as others, and to switch the phone's location on, each time anew
    const permission = await this.permission();
    if (!isGranted(permission)) return null;
    // it would ask for the precise position, too, where the user gives a rough one
    const enableHighAccuracy = permission?.location === 'granted';
    const halfway = Date.now() + options.timeout / 2;
    let watch!: Promise<string>;
    const position = await nothingAfter(
      options.timeout,
      new Promise<Position | null>(resolve => {
        watch = Geolocation.watchPosition({ ...options, enableHighAccuracy }, position => {
          // an iPhone may begin with a failure, or with the last place that it knows, however old that is, and goes on
          const isIphone = Capacitor.getPlatform() === 'ios';
          if (isIphone && (!position || Date.now() - position.timestamp > options.maximumAge)) return;
          const isRough = enableHighAccuracy && !!position && position.coords.accuracy > GOOD_METRES;
          if (isRough) setTimeout(resolve, halfway - Date.now(), position);
          else resolve(position);
        });
      }),
    );
    // one that was refused has ended already
    Geolocation.clearWatch({ id: await watch }).catch(() => undefined);
    return position;
  }

  private askBrowser(options: PositionOptions): Promise<Position | null> {
    return new Promise(resolve => {
      const giveUp = (error: unknown) => {
        Logger.log(LogLevel.WARN, 'position-service', 'getPosition', 'Geolocation error', error);
        resolve(null);
      };
      // some browsers let people do without
      if (navigator.geolocation) navigator.geolocation.getCurrentPosition(resolve, giveUp, options);
      else giveUp('no geolocation');
    });
  }
}

/** The platform's own time-out stands still while it asks the user for permission. */
const nothingAfter = (limit: number, position: Promise<Position | null>): Promise<Position | null> =>
  Promise.race([position, new Promise<null>(resolve => setTimeout(resolve, limit, null))]);

/** Who lets the app know only roughly where they are has allowed it, too. */
const isGranted = (permission: PermissionStatus | null) => permission?.coarseLocation === 'granted';
