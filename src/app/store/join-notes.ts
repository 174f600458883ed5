/** The note of somebody who began with `before`, and that of a colleague who has changed it meanwhile. */
export function joinNotes(before: string, mine: string, theirs: string): string {
  if (theirs === before) return mine;
  const added = (mine.startsWith(before) ? mine.slice(before.length) : mine).trim();
  // an earlier try may have brought it there
  const isThere = theirs.startsWith(mine) || `\n${theirs}\n`.includes(`\n${added}\n`);
  return isThere ? theirs : [theirs, added].filter(Boolean).join('\n');
}
