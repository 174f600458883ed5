import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** What has been picked from a list, and the way to that list. */
@Component({
  selector: 'app-picked-item',
  imports: [IonIcon],
  template: `
    <button type="button" [disabled]="isLocked()" (click)="pick.emit()">
      <span>
        <small>{{ label() }}</small>
        @if (name()) {
          <strong>{{ name() }}</strong>
        }
      </span>
      @if (!isLocked()) {
        <ion-icon src="assets/icon/mdi/arrow_drop_down.svg" aria-hidden="true" />
      }
    </button>
  `,
  styles: `
    :host {
      display: block;
      flex: 1;
      min-width: 0;
    }
    button {
      display: flex;
      align-items: center;
      width: 100%;
      min-height: 64px;
      padding: 10px 14px;
      gap: 8px;
      border: 0;
      border-radius: var(--app-radius);
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    span {
      display: grid;
      flex: 1;
      min-width: 0;
      gap: 2px;
      overflow-wrap: anywhere;
    }
    small {
      color: var(--app-muted);
      font-size: 0.8125rem;
    }
    strong,
    small:only-child {
      color: inherit;
      font-size: 1rem;
      font-weight: 650;
    }
    ion-icon {
      flex: none;
      color: var(--app-muted);
      font-size: 1.5rem;
    }
  `,
})
export class PickedItemComponent {
  readonly label = input.required<string>();
  readonly name = input<string>();
  readonly isLocked = input(false);
  readonly pick = output();
}
