import { Component, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FormField } from './form-field';
import type { SelectOption } from './form-field-config';

/** For short lists; long ones have a search in `ModalFormListInputComponent`. */
@Component({
  selector: 'form-list-input',
  imports: [IonIcon, ReactiveFormsModule],
  template: `
    <label [for]="inputId()" [class.required]="required()">{{ label() }}</label>
    <div class="box" [class.invalid]="inputIsInvalid()">
      <select
        [id]="inputId()"
        [formControl]="control"
        [attr.aria-required]="required()"
        [attr.aria-invalid]="inputIsInvalid()"
      >
        @for (option of options(); track option.value) {
          <option [ngValue]="option.value">{{ option.label }}</option>
        }
      </select>
      <ion-icon src="assets/icon/mdi/keyboard_arrow_down.svg" aria-hidden="true" />
    </div>
  `,
  styleUrl: './form-field.scss',
  styles: `
    select {
      align-items: center;
      align-self: stretch;
      appearance: none;
      margin-inline-end: -36px;
      padding-inline-end: 44px;

      &:enabled {
        cursor: pointer;
      }
    }
    ion-icon {
      margin-inline-end: 12px;
      pointer-events: none;
    }

    /* Where the browser lets us, its list looks like ours. */
    @supports (appearance: base-select) {
      select,
      select::picker(select) {
        appearance: base-select;
      }
      select::picker-icon {
        display: none;
      }
      select::picker(select) {
        /* beside the field and never over it, where a second tap would choose */
        max-height: calc-size(stretch, min(size, 420px));
        margin-block: 4px;
        border: 1px solid var(--app-line);
        border-radius: var(--app-radius);
        background: var(--app-surface);
        color: inherit;
        box-shadow: 0 8px 24px rgb(0 0 0 / 18%);
      }
      option {
        min-height: 48px;
        padding: 0 14px;
      }
      option::checkmark {
        order: 1;
        margin-inline-start: auto;
        color: var(--ion-color-primary);
      }
      option:checked {
        font-weight: 600;
      }
    }
  `,
})
export class FormListInputComponent extends FormField<SelectOption['value']> {
  readonly options = input<SelectOption[] | null>([]);
}
