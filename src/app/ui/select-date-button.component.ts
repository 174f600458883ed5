import { Component, computed, DestroyRef, inject, input, linkedSignal, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonPopover } from '@ionic/angular/ion-popover';
import { IonRippleEffect } from '@ionic/angular/ion-ripple-effect';
import dayjs from 'dayjs';
import { OwnWeekDirective } from './own-week.directive';

const today = () => dayjs().format('YYYY-MM-DD');
/** So long the chosen day is seen before the calendar closes. */
const CLOSING_DELAY_MSECS = 100;

/** Shows the day worked on and lets the user go to an earlier one; the page keeps the choice. */
@Component({
  selector: 'app-select-date-button',
  imports: [IonButton, IonDatetime, IonIcon, IonPopover, IonRippleEffect, OwnWeekDirective],
  templateUrl: './select-date-button.component.html',
  styleUrl: './date-button.scss',
})
export class SelectDateButtonComponent {
  readonly iso8601Date = input<string | null>();
  /** The latest day on offer, until the calendar opens and looks at the clock. */
  readonly currentDate = input(today());
  readonly restrictDateRangeMonthsPast = input(0);
  /** Another day than today: the button warns and offers the way back. */
  readonly notCurrentDate = input(false);
  readonly isDisabled = input(false);
  readonly dateChanged = output<string>();

  protected readonly date = computed(() => this.iso8601Date() ?? today());
  protected readonly label = computed(() => dayjs(this.date()).format('ddd, D MMM YY'));
  protected readonly latestDate = linkedSignal(this.currentDate);
  protected readonly minDateRange = signal<string | undefined>(undefined);
  /** The tap that opened the calendar, which stands beside it. */
  protected readonly tap = signal<Event | null>(null);
  private closing?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.closing));
  }

  protected selectDate(tap: Event): void {
    clearTimeout(this.closing);
    this.latestDate.set(today());
    this.minDateRange.set(monthsAgo(this.restrictDateRangeMonthsPast()));
    this.tap.set(tap);
  }

  protected onDateChange(value: unknown): void {
    const date = String(value).slice(0, 'YYYY-MM-DD'.length);
    if (date !== this.date()) this.dateChanged.emit(date);
    clearTimeout(this.closing);
    this.closing = setTimeout(() => this.tap.set(null), CLOSING_DELAY_MSECS);
  }

  protected backToToday(): void {
    this.dateChanged.emit(today());
  }
}

/** A day that the earlier month lacks runs over into the next one; no months are no limit. */
function monthsAgo(months: number): string | undefined {
  if (!months) return undefined;
  const day = new Date();
  day.setMonth(day.getMonth() - months);
  return dayjs(day).format('YYYY-MM-DD');
}
