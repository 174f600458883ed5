import { describe, expect, it } from 'vitest';
import { type DateRangeKey, DateRangeService } from './date-range-service';

describe('DateRangeService', () => {
  const service = new DateRangeService();

  it.each<[string, DateRangeKey, number, string, string, string]>([
    ['a Sunday ends the week that began on Monday', 'thisWeek', 1, '2026-12-20', '2026-12-14', '2026-12-20'],
    ['a Monday begins its week', 'thisWeek', 1, '2026-12-21', '2026-12-21', '2026-12-27'],
    ['weeks from Sunday on', 'thisWeek', 0, '2026-12-23', '2026-12-20', '2026-12-26'],
    ['the week before', 'lastWeek', 6, '2026-12-23', '2026-12-12', '2026-12-18'],
    ['seven days with today', 'last7', 0, '2026-12-23', '2026-12-17', '2026-12-23'],
    ['thirty days through a change of the clocks', 'last30', 0, '2026-10-05', '2026-09-06', '2026-10-05'],
    ['a shorter month before', 1, 0, '2026-03-31', '2026-02-01', '2026-02-28'],
    ['the same month a year ago', 12, 0, '2026-03-31', '2025-03-01', '2025-03-31'],
  ])('%s', (_, range, startOfWeekDay, date, first, last) => {
    const start = new Date(`${first}T00:00:00`).getTime();
    const end = new Date(`${last}T23:59:59.999`).getTime();
    expect(service.computePeriodRange(date, range, startOfWeekDay)).toEqual([String(start), String(end)]);
  });

  it('offers sixteen periods and marks the one that is shown', () => {
    const items = service.buildItems('2026-12-23', 1);
    expect(items).toHaveLength(16);
    expect(items.filter(({ selected }) => selected).map(({ label }) => label)).toEqual(['November 2026']);
    expect(service.getInitialPayload('2025-06-09', 'last7').label).toBe('Last 7 days until 9 Jun');
    expect(service.getInitialPayload(undefined, 'last7').label).toBe('Last 7 days');
  });
});
