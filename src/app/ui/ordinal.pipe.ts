import { Pipe, type PipeTransform } from '@angular/core';

/** 1 becomes 1st. */
@Pipe({ name: 'ordinal' })
export class OrdinalPipe implements PipeTransform {
  transform(value: number | string | null | undefined): string {
    if (!value) return '';
    const lastTwo = Number(String(value).slice(-2));
    const isTeen = lastTwo > 3 && lastTwo < 21;
    return value + (isTeen ? 'th' : ['', 'st', 'nd', 'rd'][lastTwo % 10] || 'th');
  }
}
