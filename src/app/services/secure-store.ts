import { Injectable } from '@angular/core';
import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { Capacitor } from '@capacitor/core';
import * as browserVault from './browser-vault';
import { Logger, LogLevel } from './logger';

const vault = Capacitor.isNativePlatform() ? SecureStorage : browserVault;

/** Passwords that the app must keep: in the phone's key store, or encrypted in the browser. */
@Injectable({ providedIn: 'root' })
export class SecureStore {
  /** One step after the other, or a removal would overtake the encryption of the value it removes. */
  private last: Promise<unknown> = Promise.resolve();

  /** Null for a key without a value, and for one whose value cannot be read. */
  async get<T>(key: string): Promise<T | null> {
    try {
      return JSON.parse((await this.next(() => vault.getItem(key))) ?? 'null');
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'secure-store', 'get', `"${key}" cannot be read`, error);
      return null;
    }
  }

  set(key: string, value: unknown): Promise<void> {
    return this.next(() => vault.setItem(key, JSON.stringify(value)));
  }

  remove(key: string): Promise<void> {
    return this.next(() => vault.removeItem(key));
  }

  private next<T>(step: () => Promise<T>): Promise<T> {
    const result = this.last.then(step);
    this.last = result.catch(() => undefined);
    return result;
  }
}
