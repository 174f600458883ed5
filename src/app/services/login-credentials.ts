import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { SecureStore } from './secure-store';

/** The account that may sign in without a network. */
export interface LoginCredential {
  /** The e-mail address. */
  id: string;
  password: string;
}

/** What a browser keeps of it: enough to recognise the password, too little to find it out. */
interface PasswordMark {
  id: string;
  salt: string;
  hash: string;
}

const KEY = 'loginCredential';
/** Makes each guess as slow as the one sign-in. */
const HASH_ROUNDS = 600_000;

/**
 * Remembers who signed in last. A phone has a key store for the password; a browser, which others may open after a
 * sign-out, has it in memory until then.
 */
@Injectable({ providedIn: 'root' })
export class LoginCredentials {
  private readonly secureStore = inject(SecureStore);
  private readonly hasKeyStore = Capacitor.isNativePlatform();
  private typed: LoginCredential | null = null;

  async saveLoginCredential(id: string, password: string): Promise<void> {
    const credential: LoginCredential = { id, password };
    if (this.hasKeyStore) return this.secureStore.set(KEY, credential);
    this.typed = credential;
    const mark = await markOf(credential);
    // the server may have refused the account meanwhile
    if (this.typed === credential) await this.secureStore.set(KEY, mark);
  }

  /** After a refusal, or the password would still open what the device holds, without a network. */
  async removeLoginCredential(): Promise<void> {
    this.typed = null;
    await this.secureStore.remove(KEY);
  }

  /** The same when an account was refused by its address: it may be another one than the kept one, or mistyped. */
  async removeLoginCredentialOf(id: string): Promise<void> {
    const kept = await this.secureStore.get<{ id: string }>(KEY);
    if (kept?.id.toLowerCase() === id.toLowerCase()) await this.removeLoginCredential();
  }

  /** To sign in again by itself; null where the password is not known any more. */
  async getLoginCredential(): Promise<LoginCredential | null> {
    return this.hasKeyStore ? this.secureStore.get<LoginCredential>(KEY) : this.typed;
  }

  async isKnown(id: string, password: string): Promise<boolean> {
    const kept = await this.secureStore.get<LoginCredential | PasswordMark>(KEY);
    if (kept?.id !== id) return false;
    if ('password' in kept) return kept.password === password;
    return (await markOf({ id, password }, kept.salt)).hash === kept.hash;
  }

  /** Earlier versions kept the password in browsers, too. */
  async replaceStoredPassword(): Promise<void> {
    if (this.hasKeyStore) return;
    const kept = await this.secureStore.get<LoginCredential | PasswordMark>(KEY);
    if (kept && 'password' in kept) await this.secureStore.set(KEY, await markOf(kept));
  }

  /** At sign-out. */
  forgetPassword(): void {
    this.typed = null;
  }
}

async function markOf({ id, password }: LoginCredential, salt = toHex(randomBytes())): Promise<PasswordMark> {
  const encoder = new TextEncoder();
  const key = await crypto.subtle.importKey('raw', encoder.encode(password), 'PBKDF2', false, ['deriveBits']);
  const terms = { name: 'PBKDF2', hash: 'SHA-256', salt: encoder.encode(salt), iterations: HASH_ROUNDS };
  return { id, salt, hash: toHex(new Uint8Array(await crypto.subtle.deriveBits(terms, key, 256))) };
}

const randomBytes = () => crypto.getRandomValues(new Uint8Array(16));

const toHex = (bytes: Uint8Array) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0')).join('');
