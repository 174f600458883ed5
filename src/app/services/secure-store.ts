import { Injectable } from '@angular/core';
import { SecureStorage } from '@aparajita/capacitor-secure-storage';
import { Capacitor } from '@capacitor/core';
import * as browserVault from './browser-vault';
import { Logger, LogLevel } from './logger';
import { Turns } from './turns';

const vault = Capacitor.isNativePlatform() ? SecureStorage : browserVault;

/** Passwords that the app must keep: in the phone's key store, or encrypted in the browser. */
@Injectable({ providedIn: 'root' })
export class SecureStore {
  /** Or a removal would overtake the encryption of the value it removes. */
  private readonly turns = new Turns();

  /** Null for a key without a value, and for one whose value cannot be read. */
  async get<T>(key: string): Promise<T | null> {
    try {
      return JSON.parse((await this.turns.take(() => vault.getItem(key))) ?? 'null');
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'secure-store', 'get', `"${key}" cannot be read`, error);
      return null;
    }
  }

  set(key: string, value: unknown): Promise<void> {
    return this.turns.take(() => vault.setItem(key, JSON.stringify(value)));
  }

  remove(key: string): Promise<void> {
    return this.turns.take(() => vault.removeItem(key));
  }
}
