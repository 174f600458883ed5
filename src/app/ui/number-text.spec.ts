import { expect, it } from 'vitest';
import { withDecimalPoint, withPlainDigits } from './number-text';

it.each([
  // a device in English
  ['12,345', true, ',', '12345'],
  ['1,234,567.8', true, ',', '1234567.8'],
  ['5,5', true, ',', '5.5'],
  ['12.345', false, ',', '12.345'],
  // in German
  ['12.345', false, '.', '12345'],
  ['1.234,5', false, '.', '1234.5'],
  ['12.34', false, '.', '12.34'],
  ['12.345', true, '.', '12.345'],
  ['12,345', true, '.', '12.345'],
  ['1.234,5', true, '.', '1234.5'],
  // in French
  ['12,345', true, '\u202f', '12.345'],
])('reads %s, with decimals: %s, where "%s" groups thousands, as %s', (text, hasDecimals, groupSign, read) => {
  expect(withDecimalPoint(text, hasDecimals, groupSign)).toBe(read);
});

it.each([
  ['٣٫٥', '3.5'],
  ['۱۲', '12'],
  ['−18 °C', '-18'],
])('takes %s for %s', (text, read) => expect(withPlainDigits(text)).toBe(read));
