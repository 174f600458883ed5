import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import type { WorkflowContainer } from './workflow-container';
import { durationBetween, formerTerms } from './workflow-duration';

it.each([
  ['2026-12-20T08:00', '2026-12-25T08:00', 5, 'days'],
  ['2026-12-20T08:00', '2027-01-03T08:00', 2, 'weeks'],
  ['2026-11-30T08:00', '2027-01-30T08:00', 2, 'months'],
  ['2026-12-20T08:00', '2026-12-25T08:30', 5 * 24 * 60 + 30, 'minutes'],
])('from %s to %s it is %d %s', (start, end, duration, durationUnits) => {
  expect(durationBetween(dayjs(start).valueOf(), dayjs(end).valueOf())).toEqual({ duration, durationUnits });
});

it('asks again for the time that a declined form was to hold, but for no start that has passed', () => {
  const start = dayjs().add(3, 'days').startOf('minute');
  const sentFor = (start: dayjs.Dayjs) => {
    const [startDate, endDate] = [start.valueOf(), start.add(1, 'day').valueOf()];
    return { startDate, endDate, childApprovalTasks: [{ entityId: 30 }] } as WorkflowContainer;
  };
  expect(formerTerms(sentFor(start), 30, 'days')).toEqual({ start: start.format(), duration: 1 });
  expect(formerTerms(sentFor(start.subtract(4, 'days')), 30, 'days')).toEqual({ start: undefined, duration: 1 });
  expect(formerTerms(sentFor(start), 31, 'days')).toBeUndefined();
});
