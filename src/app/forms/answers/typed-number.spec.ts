import { expect, test } from 'vitest';
import { addDigit, deleteDigit, toggleSign } from './typed-number';

function type(start: string, keys: string, precision: number): string {
  return [...keys].reduce((text, key) => {
    if (key === '<') return deleteDigit(text, precision);
    return key === '-' ? toggleSign(text) : addDigit(text, key, precision);
  }, start);
}

test.each([
  ['0.0', '365', 1, '36.5'],
  ['0.0', '365<', 1, '3.6'],
  ['0.0', '365<<<<', 1, '0.0'],
  ['0', '42', 0, '42'],
  ['0.00', '5', 2, '0.05'],
  ['4', '5', 1, '4.5'],
  ['-2.25', '<', 2, '-0.22'],
  ['0.0', '-5', 1, '-0.5'],
  ['4', '--', 1, '4'],
  ['0.0', '1234567890123456', 1, '12345678901234.5'],
])('%s, then %s with %i decimals, gives %s', (start, keys, precision, text) => {
  expect(type(start, keys, precision)).toBe(text);
});
