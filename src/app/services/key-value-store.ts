import { inject, Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { AppActions } from '../store/app-actions';
import { breather } from './breather';
import * as browserStorage from './browser-storage';
import { Logger, LogLevel } from './logger';

/** Entries of a list that are turned into text, or back, in one go. */
const ENTRIES_AT_ONCE = 50;
/** How long a long list must have stayed the same before it is written. */
const IDLE_MS = 1000;

interface Change {
  /** Null for a value to be removed. */
  value: unknown;
  /** Writes it. */
  timer: ReturnType<typeof setTimeout>;
  /** While it is being written. */
  written?: Promise<void>;
}

/**
 * The app's own values on this device, as JSON by key.
 * A change can be read at once and is written soon; a long list, which may change with every tap, after a pause.
 */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  private readonly appActions = inject(AppActions);
  private readonly storage = Capacitor.isNativePlatform() ? import('./file-storage') : Promise.resolve(browserStorage);
  /** Not yet written, the newest change of each key. */
  private readonly waiting = new Map<string, Change>();
  private hasComplained = false;

  constructor() {
    if (Capacitor.isNativePlatform()) {
      void App.addListener('pause', () => void this.flush());
    } else {
      document.addEventListener('visibilitychange', () => document.hidden && void this.flush());
    }
  }

  /** Null for a key without a value, and for one whose value cannot be read. */
  async get<T>(key: string): Promise<T | null> {
    const change = this.waiting.get(key);
    if (change) return change.value as T | null;
    try {
      const texts = await (await this.storage).read(key);
      return texts.length ? ((await fromTexts(texts)) as T) : null;
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'key-value-store', 'get', `"${key}" cannot be read`, error);
      return null;
    }
  }

  /** The value must not change afterwards. */
  async set(key: string, value: unknown): Promise<void> {
    clearTimeout(this.waiting.get(key)?.timer);
    const timer = setTimeout(() => void this.write(key), isLongList(value) ? IDLE_MS : 0);
    this.waiting.set(key, { value: value ?? null, timer });
  }

  remove(key: string): Promise<void> {
    return this.set(key, null);
  }

  /** Writes what waits, now. */
  async flush(): Promise<void> {
    await Promise.all([...this.waiting.keys()].map(key => this.write(key)));
  }

  private async write(key: string): Promise<void> {
    const change = this.waiting.get(key);
    if (!change) return;
    clearTimeout(change.timer);
    change.written ??= this.writeChange(key, change).finally(() => (change.written = undefined));
    await change.written;
  }

  private async writeChange(key: string, change: Change): Promise<void> {
    try {
      const storage = await this.storage;
      const texts = change.value === null ? [] : await toTexts(change.value);
      // a newer change has a timer of its own
      if (this.waiting.get(key) === change) {
        await storage.write(key, texts);
      }
      if (this.waiting.get(key) === change) {
        this.waiting.delete(key);
      }
    } catch (error) {
      // it stays readable, and the next flush tries again
      Logger.log(LogLevel.ERROR, 'key-value-store', 'write', `"${key}" cannot be written`, error);
      this.complain();
    }
  }

  /** Once: a device without room refuses every value. */
  private complain(): void {
    if (this.hasComplained) return;
    this.hasComplained = true;
    this.appActions.showAlertMessage(
      'Your data could not be stored on this device. Please free some space and open the app again before you work without a network.',
    );
  }
}

function isLongList(value: unknown): value is unknown[] {
  return Array.isArray(value) && value.length > ENTRIES_AT_ONCE;
}

/** One JSON text, or for a long list several that are lists themselves. */
async function toTexts(value: unknown): Promise<string[]> {
  if (!isLongList(value)) return [JSON.stringify(value)];
  const texts: string[] = [];
  const breathe = breather();
  for (let start = 0; start < value.length; start += ENTRIES_AT_ONCE) {
    texts.push(JSON.stringify(value.slice(start, start + ENTRIES_AT_ONCE)));
    await breathe();
  }
  return texts;
}

async function fromTexts(texts: string[]): Promise<unknown> {
  if (texts.length === 1) return JSON.parse(texts[0]);
  const entries: unknown[] = [];
  const breathe = breather();
  for (const text of texts) {
    entries.push(...JSON.parse(text));
    await breathe();
  }
  return entries;
}
