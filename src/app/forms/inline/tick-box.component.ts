import { Component, input, output } from '@angular/core';
import { RowIconComponent } from '../../ui/row-icon.component';

/** In milliseconds: two taps that follow each other this soon were meant as one. */
const BOUNCE = 300;

/** A box to tick, with a text beside it that ticks it too. */
@Component({
  selector: 'app-tick-box',
  imports: [RowIconComponent],
  template: `
    <button
      type="button"
      role="checkbox"
      [attr.aria-checked]="isTicked()"
      [attr.aria-label]="label()"
      (click)="toggle($event)"
    >
      <span class="box">
        @if (isTicked()) {
          <row-icon name="check" />
        }
      </span>
      <span class="text">{{ text() }}</span>
    </button>
  `,
  styles: `
    :host {
      flex: 1 1 9rem;
      min-width: 0;
    }
    button {
      display: flex;
      align-items: center;
      gap: 10px;
      width: 100%;
      min-height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    .box {
      display: grid;
      flex: none;
      box-sizing: border-box;
      width: 1.75rem;
      height: 1.75rem;
      border: 2px solid var(--box-line, color-mix(in srgb, var(--ion-text-color) 38%, var(--app-surface)));
      border-radius: 0.5rem;
      font-size: 1.375rem;
      place-items: center;
    }
    [aria-checked='true'] .box {
      border: 0;
      background: var(--box-colour, var(--ion-color-primary));
      color: var(--box-tick-colour, var(--ion-color-primary-contrast));
    }
    .text {
      display: -webkit-box;
      overflow: hidden;
      font-size: 0.9375rem;
      line-height: 1.2;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: var(--lines, 2);
    }
  `,
})
export class TickBoxComponent {
  readonly isTicked = input(false);
  readonly text = input('');
  /** For a screen reader, which does not see what stands above. */
  readonly label = input('');
  readonly toggled = output<Event>();
  private lastTap = -BOUNCE;

  protected toggle(tap: Event): void {
    const isBounce = tap.timeStamp - this.lastTap < BOUNCE;
    this.lastTap = tap.timeStamp;
    if (isBounce) tap.stopPropagation();
    else this.toggled.emit(tap);
  }
}
