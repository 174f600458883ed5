import { isDevMode } from '@angular/core';

/** Lower is more severe. */
export const LogLevel = { ERROR: 0, WARN: 1, INFO: 2, DEBUG: 3, VERBOSE: 4 } as const;
export type LogLevel = (typeof LogLevel)[keyof typeof LogLevel];

const levelNames = Object.keys(LogLevel);
const production = !isDevMode();

/** Writes diagnostic lines to the console; keeps and sends nothing. A production build writes errors only. */
export class Logger {
  private static level: LogLevel = LogLevel.DEBUG;
  private static verboseFiles: string[] = [];

  static log(level: LogLevel, fileTag: string, method: string, ...values: unknown[]): void {
    if (!Logger.shouldLog(level, fileTag)) return;
    const time = new Date().toISOString().slice(11, 23);
    Logger.getConsoleMethod(level)(`[${time}] [${levelNames[level]}] [${fileTag}.${method}]`, ...values);
  }

  static shouldLog(level: LogLevel, fileTag: string): boolean {
    return (
      level === LogLevel.ERROR ||
      (!production && (level <= Logger.level || Logger.verboseFiles.some(file => fileTag.includes(file))))
    );
  }

  static getConsoleMethod(level: LogLevel): (...values: unknown[]) => void {
    return level === LogLevel.ERROR ? console.error : level === LogLevel.WARN ? console.warn : console.log;
  }

  static setLevel(level: LogLevel): void {
    Logger.level = level;
  }

  static setVerboseFiles(fileTags: string[]): void {
    Logger.verboseFiles = fileTags;
  }

  /** From now on the lines of files whose tag contains this text are written at every level. */
  static addVerboseFile(fileTag: string): void {
    Logger.verboseFiles = [...new Set([...Logger.verboseFiles, fileTag])];
  }
}

if (!production) {
  // a developer changes the level at the browser's console
  Object.assign(globalThis, { Logger });
}
