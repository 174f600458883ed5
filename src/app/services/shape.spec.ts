import { expect, it } from 'vitest';
import { date, dispensable, inShape, listOf, number, oneOrNone, optional, record, text } from './shape';

const site = record<{ id: number; name: string; pin: string | null }>({ id: number, name: text, pin: optional(text) });
const harbour = { id: 1, name: 'Harbour', pin: null };
const many = Array.from({ length: 120 }, (_, id) => id);

it.each([
  {
    given: 'a record with a missing text',
    shape: site,
    value: { ...harbour, name: null },
    is: { ...harbour, name: '' },
  },
  // as a missing one it would let anybody in
  { given: 'a record with a PIN of the wrong kind', shape: site, value: { ...harbour, pin: 1234 }, is: null },
  {
    given: 'dates of all kinds',
    shape: listOf(date),
    value: [1790000000000, '1790000000000', '2026-09-21T12:00:00Z', 'soon', ''],
    is: [1790000000000, '1790000000000', '2026-09-21T12:00:00Z', null, null],
  },
  { given: 'an empty list for a record', shape: site, value: [], is: null },
  { given: 'an empty list for none', shape: oneOrNone(site), value: [], is: [] },
  { given: 'no list where one can be done without', shape: dispensable(listOf(site)), value: {}, is: null },
  { given: 'an empty list', shape: listOf(site), value: [], is: [] },
  { given: 'a list with one bad entry', shape: listOf(site), value: [null, harbour], is: [harbour] },
  { given: 'a list of bad entries', shape: listOf(site), value: [null, { ...harbour, id: '1' }], is: null },
  { given: 'a long list', shape: listOf(number), value: [...many, null, ...many], is: [...many, ...many] },
])('takes $given for what it is', async ({ shape, value, is }) => {
  expect(await inShape<unknown>(shape, value, 'sites')).toEqual(is);
});
