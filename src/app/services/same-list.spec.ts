import { expect, it } from 'vitest';
import { isSameList } from './same-list';

const list = (last: unknown) => [...Array.from({ length: 120 }, (_, id) => ({ id, files: [{ size: null }] })), last];

it.each([
  { held: list({ id: 1, files: [{ size: 2 }] }), is: true, what: 'the same' },
  { held: list({ id: 1, files: [{ size: 3 }] }), is: false, what: 'a list with another file' },
  { held: list({ id: 1, files: [{ size: 2 }], pin: null }), is: false, what: 'a list with another field' },
  { held: list({ id: 1, files: null }), is: false, what: 'a list without files' },
  { held: null, is: false, what: 'no list' },
])('tells $what', async ({ held, is }) => {
  expect(await isSameList(list({ id: 1, files: [{ size: 2 }] }), held)).toBe(is);
});
