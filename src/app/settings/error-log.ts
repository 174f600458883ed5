import { inject, Injectable } from '@angular/core';
import type { StackFrame } from '@capacitor-firebase/crashlytics';
import { KeyValueStore } from '../services/key-value-store';

export interface ErrorLogEntry {
  /** The moment and the message. */
  errorMsg: string;
  /** The innermost frames first; an empty text when none are known. */
  stacktrace: string[] | '';
}

export const ERROR_LOG_KEY = 'errorLog';
const FULL = 50;
const FRAMES_KEPT = 20;

/** What went wrong on this device lately; stays through sign-out. */
@Injectable({ providedIn: 'root' })
export class ErrorLog {
  private readonly keyValueStore = inject(KeyValueStore);
  private lastWrite: Promise<void> = Promise.resolve();

  async read(): Promise<ErrorLogEntry[]> {
    const entries = await this.keyValueStore.get(ERROR_LOG_KEY);
    return Array.isArray(entries) ? entries : [];
  }

  /** One after the other, since each entry is added to the list as it was stored last. */
  add(message: string, frames: StackFrame[] = []): Promise<void> {
    const stacktrace = frames
      .slice(0, FRAMES_KEPT)
      .map(({ functionName, fileName, lineNumber }) => `${functionName} (${fileName}:${lineNumber})`);
    const entry = {
      errorMsg: `${new Date().toISOString()} ${message}`,
      stacktrace: stacktrace.length ? stacktrace : '',
    } as const;
    return (this.lastWrite = this.lastWrite.catch(() => undefined).then(() => this.append(entry)));
  }

  private async append(entry: ErrorLogEntry): Promise<void> {
    const entries = await this.read();
    await this.keyValueStore.set(ERROR_LOG_KEY, [...(entries.length > FULL ? entries.slice(1) : entries), entry]);
  }
}
