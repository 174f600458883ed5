import { breather } from './breather';
import { Logger, LogLevel } from './logger';

/** Entries of a long list that are looked at in one go. */
const ENTRIES_AT_ONCE = 50;

/** What a value must be. Gives the value as the app can use it, and throws when it cannot. */
export type Shape<T> = (value: unknown, name: string) => T;

export const anything: Shape<unknown> = value => value;

export const number: Shape<number> = (value, name) => {
  if (typeof value !== 'number') throw new TypeError(`${name} is no number`);
  return value;
};

/** A missing text counts as an empty one. */
export const text: Shape<string> = (value, name) => {
  if (value === null || value === undefined) return '';
  if (typeof value !== 'string') throw new TypeError(`${name} is no text`);
  return value;
};

/** Milliseconds or a text, as the server writes it; null for what no day can be read from. */
export const date: Shape<number | string | null> = value => {
  if (typeof value !== 'number' && typeof value !== 'string') return null;
  const milliseconds = value === '' ? NaN : Number(value);
  return Number.isNaN(new Date(Number.isNaN(milliseconds) ? value : milliseconds).getTime()) ? null : value;
};

/** A moment in milliseconds, which some servers write as a text. */
export const time: Shape<number> = (value, name) => {
  const milliseconds = typeof value === 'string' ? Number(value) || Date.parse(value) : value;
  if (typeof milliseconds !== 'number' || Number.isNaN(milliseconds)) throw new TypeError(`${name} is no time`);
  return milliseconds;
};

export const optional =
  <T>(shape: Shape<T>): Shape<T | null> =>
  (value, name) =>
    value === null || value === undefined ? (value as null) : shape(value, name);

/** For what a record can do without: nothing stands in place of what cannot be used. */
export const dispensable =
  <T>(shape: Shape<T>): Shape<T | null> =>
  (value, name) => {
    try {
      return optional(shape)(value, name);
    } catch (failure) {
      Logger.log(LogLevel.ERROR, 'shape', 'dispensable', `${name} cannot be used`, failure);
      return null;
    }
  };

/** For an answer that may be that there is none, which some servers write as an empty list. */
export const oneOrNone =
  <T>(shape: Shape<T>): Shape<[T] | []> =>
  (value, name) =>
    value === null || (Array.isArray(value) && !value.length) ? [] : [shape(value, name)];

/** Fields that are not named may hold anything. */
export function record<T extends object>(fields: { [Field in keyof T]?: Shape<T[Field]> }): Shape<T> {
  const shapes = Object.entries(fields) as [keyof T & string, Shape<T[keyof T]>][];
  return (value, name) => {
    if (typeof value !== 'object' || !value || Array.isArray(value)) throw new TypeError(`${name} is no record`);
    let result = value as T;
    for (const [field, shape] of shapes) {
      const given = result[field];
      const taken = shape(given, field);
      if (taken !== given) result = { ...result, [field]: taken };
    }
    return result;
  };
}

/** Leaves out the entries that cannot be used. */
export function listOf<T>(shape: Shape<T>): Shape<T[]> {
  return (value, name) => {
    if (!Array.isArray(value)) throw new TypeError(`${name} is no list`);
    const result: T[] = [];
    const failures: unknown[] = [];
    for (const entry of value) {
      try {
        result.push(shape(entry, 'the entry'));
      } catch (failure) {
        failures.push(failure);
      }
    }
    if (failures.length) {
      const message = `${name}: left out ${failures.length} of ${value.length}, the first because`;
      Logger.log(LogLevel.ERROR, 'shape', 'listOf', message, failures[0]);
    }
    // a record with a list that is as it should be stays the same record
    return failures.length || result.some((entry, place) => entry !== value[place]) ? result : value;
  };
}

/**
 * The value if it has the shape, else null; also for a list without a single entry that can be used.
 * The page can react while a long list is looked at.
 */
export async function inShape<T>(shape: Shape<T>, value: unknown, name: string): Promise<T | null> {
  try {
    if (!Array.isArray(value)) return shape(value, name);
    const entries: unknown[] = [];
    const breathe = breather();
    // an empty list is looked at, too: it may stand where a record should
    for (let start = 0; !start || start < value.length; start += ENTRIES_AT_ONCE) {
      if (start) await breathe();
      entries.push(...(shape(value.slice(start, start + ENTRIES_AT_ONCE), name) as unknown[]));
    }
    return value.length && !entries.length ? null : (entries as T);
  } catch (failure) {
    Logger.log(LogLevel.ERROR, 'shape', 'inShape', `${name} cannot be used`, failure);
    return null;
  }
}
