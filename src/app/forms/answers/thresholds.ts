import { signal } from '@angular/core';
import type { Question } from '../engine/form';

/** In the order in which people read about them. */
export type Threshold = 'upperWarning' | 'lowerWarning' | 'upperAutoReject' | 'lowerAutoReject';

/** Those that readings lie beyond; a reading that equals a threshold is still good. */
export function crossedThresholds(readings: readonly number[], limits: Partial<Question>): Threshold[] {
  const isAbove = (limit: number | null | undefined) => readings.some(reading => reading > (limit ?? Infinity));
  const isBelow = (limit: number | null | undefined) => readings.some(reading => reading < (limit ?? -Infinity));
  const upperAutoReject = isAbove(limits.upperAutoRejectThreshold);
  const lowerAutoReject = isBelow(limits.lowerAutoRejectThreshold);
  const isCrossed: Record<Threshold, boolean> = {
    upperWarning: !upperAutoReject && isAbove(limits.upperWarning),
    lowerWarning: !lowerAutoReject && isBelow(limits.lowerWarning),
    upperAutoReject,
    lowerAutoReject,
  };
  return (Object.keys(isCrossed) as Threshold[]).filter(threshold => isCrossed[threshold]);
}

/** Holds back readings beyond their thresholds until a note says why. */
export class ThresholdCheck {
  readonly limits: Partial<Question>;
  readonly isOpen = signal(false);
  readonly crossed = signal<Threshold[]>([]);
  private explained: Threshold[] = [];

  constructor(limits: Partial<Question>) {
    this.limits = limits;
  }

  holdsBack(readings: readonly number[]): boolean {
    this.crossed.set(crossedThresholds(readings, this.limits));
    this.isOpen.set(this.crossed().some(threshold => !this.explained.includes(threshold)));
    return this.isOpen();
  }

  confirm(notes: string): void {
    if (notes) this.explained = [...this.explained, ...this.crossed()];
    this.isOpen.set(false);
  }

  /** What has been said does not hold for the next reading. */
  rearm(): void {
    this.explained = [];
  }
}
