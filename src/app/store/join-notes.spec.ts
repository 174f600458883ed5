import { expect, it } from 'vitest';
import { isNoteThere, joinNotes } from './join-notes';

it.each([
  ['as the user knew it', 'Ordered', 'Ordered', 'Ordered\nFitted'],
  ['with an addition', 'Ordered', 'Ordered\nPaid', 'Ordered\nPaid\nFitted'],
  ['with what an earlier try has brought', 'Ordered', 'Ordered\nFitted', 'Ordered\nFitted'],
  ['with a part of it, which an earlier try has brought', 'Ordered', 'Ordered\nFit', 'Ordered\nFitted'],
  ['written anew', 'Ordered', 'Paid', 'Paid\nFitted'],
  ['emptied', 'Ordered', '', 'Fitted'],
  ['with the same word in another sentence', 'Ordered', 'Not Fitted yet', 'Not Fitted yet\nFitted'],
])('adds to a note that the server has %s', (_, before, theirs, joined) => {
  expect(joinNotes(before, `${before}\nFitted`, theirs)).toBe(joined);
});

it('knows a note that somebody has gone on with, but not one in which nothing was taken away yet', () => {
  expect(isNoteThere('Ordered', '', 'Ordered\nPaid')).toBe(true);
  expect(isNoteThere('Ordered', 'Ordered\nPaid', 'Ordered\nPaid')).toBe(false);
  expect(isNoteThere('', 'Ordered', 'Ordered')).toBe(false);
});
