import type { Signal } from '@angular/core';
import type { AppStore } from './app-store';

const MINUTE = 60_000;

/** The present minute, looked at with each change of the state: pages stay open for days. */
export const selectNow = (store: AppStore): Signal<number> =>
  store.selectSignal(() => Math.floor(Date.now() / MINUTE) * MINUTE);
