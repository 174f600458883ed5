import { expect, test } from 'vitest';
import { crossedThresholds, ThresholdCheck } from './thresholds';

const limits = { lowerAutoRejectThreshold: 0, lowerWarning: 2, upperWarning: 5, upperAutoRejectThreshold: 8 };

test.each([
  [[2, 5], []],
  [[5.1], ['upperWarning']],
  [[8], ['upperWarning']],
  [[8.1], ['upperAutoReject']],
  [[-0.1], ['lowerAutoReject']],
  [
    [9, 1],
    ['lowerWarning', 'upperAutoReject'],
  ],
])('%j crosses %j', (readings, crossed) => {
  expect(crossedThresholds(readings, limits)).toEqual(crossed);
});

test('a threshold that is not set is not crossed', () => {
  expect(crossedThresholds([-1e9, 1e9], { lowerWarning: null })).toEqual([]);
});

test('a note lets the reading pass for which it was written, and no other', () => {
  const check = new ThresholdCheck(limits, 'Door stood open', [7.5]);
  const confirm = (reading: number, note: string) => {
    if (check.holdsBack([reading])) check.confirm(note);
    return !check.holdsBack([reading]);
  };
  expect(confirm(-2.1, 'Door stood open')).toBe(false);
  expect(confirm(7.5, 'Door stood open')).toBe(true);
  expect(confirm(-2.1, '')).toBe(false);
  expect(confirm(-2.1, 'Door stood open, fan replaced')).toBe(true);
  expect(confirm(-2.2, 'Door stood open, fan replaced')).toBe(false);
  expect(check.holdsBack([3])).toBe(false);
});
