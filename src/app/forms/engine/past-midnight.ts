import dayjs, { type Dayjs } from 'dayjs';
import type { FormInstance, Question } from './form';

/** Until this hour, people finish what was due on the day before. */
export const NIGHT_END = 4;

/** The day that people may still be finishing; null once the night is over. */
export function dayJustEnded(now = dayjs()): string | null {
  return now.hour() < NIGHT_END ? now.subtract(1, 'day').format('YYYY-MM-DD') : null;
}

/** What is begun at night for the day before counts for its last minute, in the order in which it was begun. */
export function momentAtNight(day: string): Dayjs {
  const sinceMidnight = dayjs().diff(dayjs().startOf('day'));
  // a night on which the clocks go back is an hour longer
  return dayjs(day)
    .endOf('day')
    .startOf('minute')
    .add(Math.min(Math.floor(sinceMidnight / 250), 59_998));
}

const isOfNight = (answerDate: string | null | undefined) =>
  !!answerDate && dayjs(Number(answerDate)).format('HH:mm') === '23:59';

/** When somebody really began an instance. */
export function beginningOf({ answerDate, whenCreated, whenCreatedInMobile }: FormInstance): number {
  return Number((isOfNight(answerDate) && whenCreatedInMobile) || answerDate || whenCreated);
}

/** The moment that somebody means by a time of the present day, or of the chosen one. */
export function momentOfTime(
  time: Dayjs,
  { questionMetaData }: Pick<Question, 'questionMetaData'>,
  answerDate: string | null | undefined,
  now = dayjs(),
): Dayjs {
  const isReminded = (questionMetaData?.reminderBeforeAnswerTime ?? -1) >= 0;
  const beginning = dayjs(Number(answerDate));
  if (isOfNight(answerDate) || beginning.format('YYYY-MM-DD') === dayJustEnded(now)) {
    const on = (day: Dayjs) => day.startOf('day').hour(time.hour()).minute(time.minute());
    const isOfEvening = time.hour() >= 12 && (!isReminded || !on(beginning).isBefore(beginning, 'minute'));
    return on(isOfEvening ? beginning : beginning.add(1, 'day'));
  }
  // nobody wants to be reminded of the past
  return isReminded && now.diff(time, 'hour', true) > 12 ? time.add(1, 'day') : time;
}
