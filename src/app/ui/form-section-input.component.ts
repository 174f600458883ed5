import { Component, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** A part of a page under a title that folds it away; what is in it goes on working meanwhile. */
@Component({
  selector: 'form-section-input',
  imports: [IonIcon],
  template: `
    <h3>
      <button type="button" [attr.aria-expanded]="isOpen()" (click)="toggle()">
        <span>{{ title() }}</span>
        <ion-icon src="assets/icon/mdi/keyboard_arrow_down.svg" aria-hidden="true" />
      </button>
    </h3>
    <div [hidden]="!isOpen()"><ng-content /></div>
  `,
  styles: `
    :host {
      display: block;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
    h3 {
      margin: 0;
    }
    button {
      display: flex;
      align-items: center;
      gap: 12px;
      box-sizing: border-box;
      width: 100%;
      min-height: 52px;
      padding: 8px 16px;
      border-radius: var(--app-radius);
      background: none;
      color: inherit;
      font: inherit;
      font-size: 1rem;
      font-weight: 650;
      text-align: start;
    }
    span {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    ion-icon {
      flex: none;
      color: var(--app-muted);
      font-size: 1.5rem;
      transition: rotate 0.2s;
    }
    [aria-expanded='true'] ion-icon {
      rotate: 180deg;
    }
    div {
      padding: 4px 16px 16px;
    }
  `,
})
export class FormSectionInputComponent {
  readonly title = input('');
  readonly isOpen = model(true);
  protected toggle(): void {
    this.isOpen.update(isOpen => !isOpen);
  }
}
