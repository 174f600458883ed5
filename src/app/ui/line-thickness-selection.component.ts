import { Component, input, output } from '@angular/core';

/** A popover's rows of lines, to choose how wide a pen draws. */
@Component({
  selector: 'app-line-thickness-selection',
  template: `
    @for (thickness of [1, 2, 3, 4, 5]; track thickness) {
      <button
        type="button"
        [attr.aria-label]="thickness + ' px'"
        [attr.aria-pressed]="thickness === selectedThickness()"
        (click)="lineThicknessChanged.emit(thickness)"
      >
        <span
          [style.height.px]="thickness"
          [style.background]="thickness === selectedThickness() ? selectedColor() : null"
        ></span>
      </button>
    }
  `,
  styles: `
    :host {
      display: block;
      width: 200px;
      padding: 8px;
    }
    button {
      display: flex;
      align-items: center;
      width: 100%;
      height: 48px;
      padding: 0 12px;
      background: none;
      border-radius: 10px;
    }
    [aria-pressed='true'] {
      background: var(--button-bg-selected);
    }
    span {
      flex: 1;
      background: var(--ion-text-color);
      border-radius: 3px;
    }
  `,
})
export class LineThicknessSelectionComponent {
  readonly selectedColor = input<string>();
  readonly selectedThickness = input(3);
  readonly lineThicknessChanged = output<number>();
}
