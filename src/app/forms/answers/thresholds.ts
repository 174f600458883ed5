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
  /** The readings that lie beyond. */
  private beyond: readonly number[] = [];
  /** A note explains those for which it was written, and no others. */
  private explained: { note: string; readings: readonly number[] };
  private isConfirmed = false;

  /** With the note so far, and the readings that were saved with it. */
  constructor(limits: Partial<Question>, note: string | null | undefined, readings: readonly number[]) {
    this.limits = limits;
    this.explained = { note: note?.trim() ?? '', readings };
  }

  holdsBack(readings: readonly number[]): boolean {
    this.beyond = readings.filter(reading => crossedThresholds([reading], this.limits).length);
    this.crossed.set(crossedThresholds(readings, this.limits));
    this.isOpen.set(!!this.beyond.length && !(this.isConfirmed && this.areExplained()));
    return this.isOpen();
  }

  isExplainedBy(note: string): boolean {
    return !!note.trim() && (note.trim() !== this.explained.note || this.areExplained());
  }

  confirm(note: string): void {
    if (this.isExplainedBy(note)) {
      this.explained = { note: note.trim(), readings: this.beyond };
      this.isConfirmed = true;
    }
    this.isOpen.set(false);
  }

  private areExplained(): boolean {
    const { readings } = this.explained;
    return this.beyond.length <= readings.length && this.beyond.every(reading => readings.includes(reading));
  }
}
