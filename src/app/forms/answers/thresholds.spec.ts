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

test('a note lets a reading pass, but not one that crosses another threshold', () => {
  const check = new ThresholdCheck(limits);
  expect(check.holdsBack([6.5])).toBe(true);
  check.confirm('');
  expect(check.holdsBack([6.5])).toBe(true);
  check.confirm('Door stood open');
  expect(check.isOpen()).toBe(false);
  expect(check.holdsBack([7])).toBe(false);
  expect(check.holdsBack([70])).toBe(true);
  check.confirm('Thrown away');
  expect(check.holdsBack([70])).toBe(false);
  check.rearm();
  expect(check.holdsBack([70])).toBe(true);
});
