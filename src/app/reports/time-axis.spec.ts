import dayjs from 'dayjs';
import { afterEach, expect, it, vi } from 'vitest';
import { marksBetween, splitAtSilence, thinOut } from './time-axis';
import { getTimeRange, TimePeriods } from './time-periods';

afterEach(() => void vi.useRealTimers());

it('keeps the peaks of a line that has too many points', () => {
  const points = Array.from({ length: 1000 }, (_, x) => ({ x, y: x === 333 ? 9 : x === 700 ? -9 : 3 }));
  const drawn = thinOut(points, 100);
  expect(drawn.length).toBeLessThanOrEqual(100);
  expect(drawn).toEqual(drawn.toSorted((one, other) => one.x - other.x));
  expect(drawn).toEqual(expect.arrayContaining([points[333], points[700]]));
});

it.each([
  ['a whole line', [0, 30, 60, 120, 150], [5]],
  ['what was measured before and after a silence', [0, 30, 60, 2580, 2610], [3, 2]],
  ['a lone reading', [0, 30, 60, 600, 1200, 1230, 1260, 1290], [3, 1, 4]],
  ['readings that two hubs have relayed', [0, 1, 30, 31, 60, 61, 90, 91], [8]],
  ['two readings', [0, 2580], [2]],
  ['none', [], [0]],
])('finds %s', (_, minutes, lengths) => {
  const points = minutes.map(x => ({ x, y: 4 }));
  expect(splitAtSilence(points).map(({ length }) => length)).toEqual(lengths);
});

it('marks days, and hours where there are few of them', () => {
  const marks = (from: string, to: string) =>
    marksBetween(dayjs(from).valueOf(), dayjs(to).valueOf()).map(({ value }) => dayjs(value).format('D H'));
  expect(marks('2026-03-10T05:00', '2026-03-13T04:00')).toEqual(['11 0', '12 0', '13 0']);
  expect(marks('2026-03-10T05:00', '2026-03-11T04:00')).toEqual(['10 6', '10 12', '10 18', '11 0']);
});

it.each([
  [TimePeriods.LAST_SEVEN_DAYS, undefined, -1, '2026-03-02', '2026-03-08'],
  [TimePeriods.THIS_WEEK, undefined, 1, '2026-03-09', '2026-03-15'],
  [TimePeriods.LAST_12_MONTHS, undefined, -1, '2025-03-08', '2026-03-08'],
  [TimePeriods.START_OF_WEEK_OF_THIS_MONTH, undefined, -1, '2026-03-01', '2026-03-31'],
  [TimePeriods.CUSTOM, undefined, -1, '2026-03-08', '2026-03-08'],
  [TimePeriods.CUSTOM, ['2026-01-05T12:00', '2026-01-07T12:00'], -1, '2026-01-05', '2026-01-07'],
] as const)('%s lasts whole days', (period, custom, offset, first, last) => {
  // a Sunday
  vi.useFakeTimers({ now: dayjs('2026-03-08T15:00').valueOf() });
  const range = custom && { start: dayjs(custom[0]).valueOf(), end: dayjs(custom[1]).valueOf() };
  expect(getTimeRange(period, range, offset)).toEqual({
    start: dayjs(first).startOf('day').valueOf(),
    end: dayjs(last).endOf('day').valueOf(),
  });
});
