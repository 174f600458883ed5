import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import { durationBetween } from './workflow-duration';

it.each([
  ['2026-12-20T08:00', '2026-12-25T08:00', 5, 'days'],
  ['2026-12-20T08:00', '2027-01-03T08:00', 2, 'weeks'],
  ['2026-11-30T08:00', '2027-01-30T08:00', 2, 'months'],
  ['2026-12-20T08:00', '2026-12-25T08:30', 5 * 24 * 60 + 30, 'minutes'],
])('from %s to %s it is %d %s', (start, end, duration, durationUnits) => {
  expect(durationBetween(dayjs(start).valueOf(), dayjs(end).valueOf())).toEqual({ duration, durationUnits });
});
