import { Pipe, type PipeTransform } from '@angular/core';
import dayjs from 'dayjs';

/** The time for what is due today, the date for everything else. */
@Pipe({ name: 'dueDatePipe' })
export class DueDatePipe implements PipeTransform {
  transform(whenDue: number | null | undefined, now: number): string {
    const due = dayjs(whenDue || null);
    if (!due.isValid()) return '';
    return due.isSame(now, 'day') ? `${due.format('h:mma')} Today` : due.format('D MMM YYYY');
  }
}
