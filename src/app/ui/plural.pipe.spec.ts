import { expect, it } from 'vitest';
import { OrdinalPipe } from './ordinal.pipe';
import { PluralPipe, SingularPipe } from './plural.pipe';

it.each([
  ['box', 'boxes'],
  ['Branch', 'Branches'],
  ['city', 'cities'],
  ['knife', 'knives'],
  ['half', 'halves'],
  ['index', 'indices'],
  ['Foreman', 'Foremen'],
  ['Analysis', 'Analyses'],
  ['Matrix', 'Matrices'],
])('one %s, many %s, and back', (one, many) => {
  expect(new PluralPipe().transform(one)).toBe(many);
  expect(new SingularPipe().transform(many)).toBe(one);
});

it('leaves words alone that have no other form, or that it does not know', () => {
  for (const word of ['Equipment', 'Sites', 'gas']) expect(new PluralPipe().transform(word)).toBe(word);
  const longText = `${'many '.repeat(9)}things`;
  for (const word of ['News', 'Series', longText]) expect(new SingularPipe().transform(word)).toBe(word);
});

it('counts days in English', () => {
  const ordinals = [1, 2, 3, 4, 11, 12, 13, 21, 22, 101, 111, 0, '0'].map(day => new OrdinalPipe().transform(day));
  expect(ordinals.join(' ')).toBe('1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 101st 111th  0th');
});
