let last = 100_000;

/** Ids that the server gives lie above those of the demo data. */
export function newId(): number {
  last += 1;
  return last;
}

/** Numbers that a query or a record holds as one text. */
export const idsIn = (list?: string | null, separator = ','): number[] =>
  list ? list.split(separator).filter(Boolean).map(Number) : [];
