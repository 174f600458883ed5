import dayjs, { type Dayjs } from 'dayjs';
import timezone from 'dayjs/plugin/timezone';
import utc from 'dayjs/plugin/utc';

dayjs.extend(utc);
dayjs.extend(timezone);

/** The present moment, or another, as the clocks in a zone show it; as the device's do where it does not know the zone. */
export function timeIn(zone: string | null | undefined, moment = Date.now()): Dayjs {
  try {
    return zone ? dayjs(moment).tz(zone) : dayjs(moment);
  } catch {
    return dayjs(moment);
  }
}

/** The first millisecond of a day ("YYYY-MM-DD") in a zone. */
export function startOfDayIn(zone: string | null | undefined, day: string): number {
  try {
    return (zone ? dayjs.tz(day, zone) : dayjs(day)).valueOf();
  } catch {
    return dayjs(day).valueOf();
  }
}
