import { InjectionToken } from '@angular/core';
import type { FirebaseOptions } from 'firebase/app';

/** What one edition's build knows about the world; read from `environment.json` before the app starts. */
export interface AppEnvironment {
  /** Holds the edition's lower-case word, by which the running edition is told. */
  appName: string;
  country: string;
  helpUrl: string;
  /** What to do when a sensor does not report. */
  sensorHelpUrl: string;
  testUrl_local: string;
  testUrl_test: string;
  testUrl: string;
  demoUrl: string;
  prodUrl: string;
  privacyUrl: string;
  tcUrl: string;
  /** The app's id and the maker's key at the service that tells which link led to an installation. */
  attributionAppId: string;
  attributionDevKey: string;
  /** Where invitations lead, by country; `default` for all others. */
  attributionLinks: Record<string, string> & { default: string };
  /** The cloud project that holds the accounts. */
  identity: FirebaseOptions & { emulator?: string };
  maps: {
    /** Address of a tile, with `{z}`, `{x}` and `{y}` in it. */
    tiles: string;
    /** What the makers of the tiles want to be shown on every map. */
    attribution: string;
    /** Root of a geocoder that speaks Nominatim's interface. */
    geocoder: string;
  };
  /** Requests whose URL contains it go to the customer catalogue, without the app's headers. */
  catalogueHostWord: string;
}

export const APP_ENVIRONMENT = new InjectionToken<AppEnvironment>('AppEnvironment');
