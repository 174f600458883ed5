import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import type { QuestionMetaData } from './form';
import { momentOfTime } from './past-midnight';

const atNight = String(+dayjs('2026-06-10T23:59:04'));
const byDay = String(+dayjs('2026-06-10T19:00:08'));

it.each([
  ['in the evening, for one of the night', '23:40', atNight, false, '2026-06-11T00:18', '2026-06-10T23:40'],
  ['after midnight, for one of the night', '00:10', atNight, false, '2026-06-11T00:18', '2026-06-11T00:10'],
  ['of which to remind, for one of the night', '13:20', atNight, true, '2026-06-11T00:18', '2026-06-11T13:20'],
  ['in the evening, for one that is finished at night', '23:20', byDay, false, '2026-06-11T00:18', '2026-06-10T23:20'],
  ['after midnight, for one that is finished at night', '00:10', byDay, false, '2026-06-11T00:18', '2026-06-11T00:10'],
  ['since it was begun, of which to remind', '23:20', byDay, true, '2026-06-11T00:18', '2026-06-10T23:20'],
  ['at which it was begun, of which to remind', '19:00', byDay, true, '2026-06-11T00:18', '2026-06-10T19:00'],
  ['before it was begun, of which to remind', '13:20', byDay, true, '2026-06-11T00:18', '2026-06-11T13:20'],
  ['in the evening, once the night is over', '23:20', byDay, false, '2026-06-11T04:00', '2026-06-11T23:20'],
  ['past midnight, of which to remind', '01:20', byDay, true, '2026-06-10T21:00', '2026-06-11T01:20'],
  ['past midnight, of which not to remind', '01:20', byDay, false, '2026-06-10T21:00', '2026-06-10T01:20'],
  ['a while ago, of which to remind', '13:00', byDay, true, '2026-06-10T21:00', '2026-06-10T13:00'],
])('knows the day of a time %s', (_, time, answerDate, isReminded, now, expected) => {
  const [hour, minute] = time.split(':').map(Number);
  const questionMetaData = { reminderBeforeAnswerTime: isReminded ? 10 : -1 } as QuestionMetaData;
  const entered = dayjs(now).hour(hour).minute(minute);
  const moment = momentOfTime(entered, { questionMetaData }, answerDate, dayjs(now));
  expect(moment.format('YYYY-MM-DDTHH:mm')).toBe(expected);
});
