import { expect, it } from 'vitest';
import { rebaseEdits } from './saving';

it.each([
  [
    'what the server has changed',
    { name: 'Oven', tags: [1] },
    { name: 'Grill', tags: [1] },
    { name: 'Grill', tags: [1] },
  ],
  [
    'what the user has changed',
    { name: 'Stove', tags: [1] },
    { name: 'Oven', tags: [1] },
    { name: 'Stove', tags: [1] },
  ],
  ['both', { name: 'Oven', tags: [1, 2] }, { name: 'Grill', tags: [1] }, { name: 'Grill', tags: [1, 2] }],
  ['the user, where both changed a field', { name: 'Stove' }, { name: 'Grill' }, { name: 'Stove' }],
  ['what the user has emptied', { name: 'Oven', tags: null }, { name: 'Grill' }, { name: 'Grill', tags: null }],
  ['a field that only one of them knows', { name: 'Oven', make: 'A' }, { model: 'B' }, { model: 'B', make: 'A' }],
])('keeps %s', (_, edited: object, current: object, merged) => {
  expect(rebaseEdits({ opened: { name: 'Oven', tags: [1] }, edited, current })).toEqual(merged);
});
