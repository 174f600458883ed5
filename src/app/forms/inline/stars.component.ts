import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Five stars to tap, as many of them gold as were given. */
@Component({
  selector: 'app-stars',
  imports: [IonIcon],
  template: `
    @for (stars of [1, 2, 3, 4, 5]; track stars) {
      <button
        type="button"
        role="radio"
        [attr.aria-label]="stars"
        [attr.aria-checked]="stars === rating()"
        [disabled]="disabled()"
        (click)="rated.emit(stars)"
      >
        <ion-icon
          [src]="'assets/icon/mdi/star' + (stars <= (rating() ?? 0) ? '-fill' : '') + '.svg'"
          aria-hidden="true"
        />
      </button>
    }
  `,
  host: { role: 'radiogroup', '[attr.aria-label]': 'label()' },
  styles: `
    :host {
      display: flex;
      /* for iPhones before iOS 17.5 */
      color: #d98300;
      color: light-dark(#d98300, #f4c542);
    }
    button {
      display: grid;
      flex: 1;
      min-height: 44px;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font-size: inherit;
      place-items: center;
    }
  `,
})
export class StarsComponent {
  readonly rating = input<number | null>();
  /** For a screen reader. */
  readonly label = input('');
  readonly disabled = input(false);
  readonly rated = output<number>();
}
