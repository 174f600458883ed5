let last = 100_000;

/** Ids that the server gives lie above those of the demo data. */
export function newId(): number {
  last += 1;
  return last;
}
