import { Component, computed, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { INVALID_CHARACTERS_MESSAGE } from '../store/custom-field-value';
import { FormField } from './form-field';

@Component({
  selector: 'form-text-input',
  imports: [ReactiveFormsModule],
  template: `
    <div class="heading">
      <label [for]="inputId()" [class.required]="required()">{{ label() }}</label>
      @if (showBadge()) {
        <span class="badge">{{ badgeText() }}</span>
      }
    </div>
    <div class="box" [class.invalid]="inputIsInvalid()">
      <input
        type="text"
        autocapitalize="sentences"
        [id]="inputId()"
        [formControl]="control"
        [attr.aria-required]="required()"
        [attr.aria-invalid]="inputIsInvalid()"
        [attr.aria-describedby]="errorMessage() && inputId() + 'Error'"
      />
    </div>
    @if (errorMessage()) {
      <p class="error" [id]="inputId() + 'Error'">{{ errorMessage() }}</p>
    }
  `,
  styleUrl: './form-field.scss',
  styles: `
    .badge {
      padding: 2px 8px;
      border-radius: 8px;
      background: rgba(var(--ion-color-primary-rgb), 0.12);
      color: var(--ion-color-primary);
      font-size: 0.75rem;
      font-weight: 700;
    }
  `,
})
export class FormTextInputComponent extends FormField<string> {
  readonly showBadge = input(false);
  readonly badgeText = input('');
  readonly requiredMessage = input('This field is required');
  /** For a text with characters that the field forbids. */
  readonly validationErrorMessage = input<string>();

  protected readonly errorMessage = computed(() => {
    const errors = this.errors();
    if (errors?.['required']) return this.requiredMessage();
    if (errors?.['invalidCharacters']) return this.validationErrorMessage() || INVALID_CHARACTERS_MESSAGE;
    return '';
  });
}
