import { Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import * as browserStorage from './browser-storage';
import { Logger, LogLevel } from './logger';

/** How long a burst of changes must have ended before it is written. */
const IDLE_MS = 1000;
/** Entries of a list that are turned into text, or back, in one go. */
const ENTRIES_AT_ONCE = 20;

/**
 * The app's own values on this device, as JSON by key.
 * A change can be read at once; it is written soon after the burst it belongs to, only the newest of each key.
 */
@Injectable({ providedIn: 'root' })
export class KeyValueStore {
  private readonly storage = Capacitor.isNativePlatform() ? import('./file-storage') : Promise.resolve(browserStorage);
  /** Not yet written, in the order of the changes; null for a value to be removed. */
  private readonly waiting = new Map<string, unknown>();
  private writing?: Promise<void>;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    void App.addListener('pause', () => void this.flush());
  }

  /** Null for a key without a value, and for one whose value cannot be read. */
  async get<T>(key: string): Promise<T | null> {
    if (this.waiting.has(key)) {
      return this.waiting.get(key) as T | null;
    }
    try {
      const texts = await (await this.storage).read(key);
      return texts ? ((await fromTexts(texts)) as T) : null;
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'key-value-store', 'get', `"${key}" cannot be read`, error);
      return null;
    }
  }

  /** The value must not change afterwards. */
  async set(key: string, value: unknown): Promise<void> {
    this.waiting.delete(key);
    this.waiting.set(key, value ?? null);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.flush(), IDLE_MS);
  }

  remove(key: string): Promise<void> {
    return this.set(key, null);
  }

  /** Writes what waits, now. */
  flush(): Promise<void> {
    return (this.writing ??= this.writeWaiting());
  }

  private async writeWaiting(): Promise<void> {
    const storage = await this.storage;
    // values that arrive meanwhile come up in the same round
    for (const [key, value] of this.waiting) {
      try {
        await (value === null ? storage.remove(key) : storage.write(key, await toTexts(value)));
        if (this.waiting.get(key) === value) {
          this.waiting.delete(key);
        }
      } catch (error) {
        // it stays readable, and the next round tries again
        Logger.log(LogLevel.ERROR, 'key-value-store', 'flush', `"${key}" cannot be written`, error);
      }
    }
    this.writing = undefined;
  }
}

/** One JSON text, or for a long list several that are lists themselves. */
async function toTexts(value: unknown): Promise<string[]> {
  if (!Array.isArray(value) || value.length <= ENTRIES_AT_ONCE) {
    return [JSON.stringify(value)];
  }
  const texts: string[] = [];
  const breathe = breather();
  for (let start = 0; start < value.length; start += ENTRIES_AT_ONCE) {
    texts.push(JSON.stringify(value.slice(start, start + ENTRIES_AT_ONCE)));
    await breathe();
  }
  return texts;
}

async function fromTexts(texts: string[]): Promise<unknown> {
  if (texts.length === 1) {
    return JSON.parse(texts[0]);
  }
  const entries: unknown[] = [];
  const breathe = breather();
  for (const text of texts) {
    entries.push(...JSON.parse(text));
    await breathe();
  }
  return entries;
}

/** Awaited between the steps of long work, it lets a visible page react to the user every 10 ms. */
function breather(): () => Promise<void> {
  let since = performance.now();
  return async () => {
    if (!document.hidden && performance.now() - since > 10) {
      await new Promise(resolve => setTimeout(resolve));
      since = performance.now();
    }
  };
}
