/** The note of somebody who began with `before`, and that of a colleague who has changed it meanwhile. */
export function joinNotes(before: string, mine: string, theirs: string): string {
  // an earlier try may have brought the beginning of it there
  if (theirs === before || (theirs.startsWith(before) && mine.startsWith(theirs))) return mine;
  const added = (mine.startsWith(before) ? mine.slice(before.length) : mine).trim();
  const isThere = theirs.startsWith(mine) || `\n${theirs}\n`.includes(`\n${added}\n`);
  return isThere ? theirs : [theirs, added].filter(Boolean).join('\n');
}

/** Whether the server holds a note in the place of the `former` one; others may have gone on with it since. */
export const isNoteThere = (note: string, former: string, held: string): boolean =>
  held === note || (held.startsWith(note) && !former.startsWith(note));
