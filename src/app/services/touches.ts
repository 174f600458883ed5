import { Injectable } from '@angular/core';

const REST = 10 * 60_000;

/** Tells for how long nobody has had the app in hand. */
@Injectable({ providedIn: 'root' })
export class Touches {
  last = Date.now();
  /** Since when it has been in use, without a rest. */
  since = this.last;

  constructor() {
    for (const touch of ['pointerdown', 'keydown']) {
      addEventListener(touch, () => this.note(), { capture: true, passive: true });
    }
  }

  private note(): void {
    const now = Date.now();
    if (now - this.last >= REST) this.since = now;
    this.last = now;
  }
}
