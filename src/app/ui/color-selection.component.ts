import { Component, input, output } from '@angular/core';

/** What a screen reader calls the colours on offer. */
const names: Partial<Record<string, string>> = { '#7FC31C': 'green', '#FFEE00': 'yellow', '#E0E0E0': 'grey' };

/** A popover's swatches of colour, to choose one. */
@Component({
  selector: 'app-color-selection',
  template: `
    @for (color of colors(); track color) {
      <button
        type="button"
        [style.background]="color"
        [attr.aria-label]="nameOf(color)"
        [attr.aria-pressed]="color === selectedColor()"
        (click)="colorChangeEvent.emit(color)"
      ></button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(3, 48px);
      gap: 12px;
      padding: 16px;
    }
    button {
      height: 48px;
      border: 1px solid var(--app-line);
      border-radius: 10px;
    }
    [aria-pressed='true'] {
      outline: 3px solid var(--ion-color-primary);
      outline-offset: 2px;
    }
  `,
})
export class ColorSelectionComponent {
  readonly selectedColor = input<string>();
  readonly colors = input(['#7FC31C', 'orange', 'red', 'magenta', '#FFEE00', '#E0E0E0']);
  readonly colorChangeEvent = output<string>();

  protected readonly nameOf = (color: string) => names[color] ?? color;
}
