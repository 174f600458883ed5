import { breather } from './breather';

/** Entries that are compared in one go. */
const ENTRIES_AT_ONCE = 50;

/**
 * Whether a list that was loaded again is what the app has already: then nothing need be written or drawn anew.
 * The page can react while long lists are compared.
 */
export async function isSameList(list: readonly unknown[], held: readonly unknown[] | null): Promise<boolean> {
  if (list.length !== held?.length) return false;
  const breathe = breather();
  for (let start = 0; start < list.length; start += ENTRIES_AT_ONCE) {
    const end = start + ENTRIES_AT_ONCE;
    if (!isSame(list.slice(start, end), held.slice(start, end))) return false;
    await breathe();
  }
  return true;
}

/** A loaded list with the record that the app has already wherever nothing has changed, so that only news is drawn. */
export async function keepUnchanged<Item>(
  list: Iterable<Item>,
  findHeld: (item: Item) => Item | undefined,
): Promise<Item[]> {
  const breathe = breather();
  const kept: Item[] = [];
  for (const item of list) {
    const held = findHeld(item);
    kept.push(held && isSame(item, held) ? held : item);
    if (kept.length % ENTRIES_AT_ONCE === 0) await breathe();
  }
  return kept;
}

/** Of values as JSON has them. */
export function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false;
  const fields = Object.keys(one) as (keyof typeof one)[];
  return fields.length === Object.keys(other).length && fields.every(field => isSame(one[field], other[field]));
}
