import { Component, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { FormField } from './form-field';

@Component({
  selector: 'form-text-area-input',
  imports: [ReactiveFormsModule],
  template: `
    <div class="heading">
      <label [for]="inputId()" [class.required]="required()">{{ label() }}</label>
      <span class="count">{{ value()?.length ?? 0 }}/{{ maxLength() }}</span>
    </div>
    <div class="box">
      <textarea
        autocapitalize="sentences"
        [id]="inputId()"
        [class.grows]="autoGrow()"
        [rows]="rows()"
        [style.--rows]="rows()"
        [formControl]="control"
        [placeholder]="placeholder()"
        [attr.maxlength]="maxLength()"
        [attr.aria-required]="required()"
      ></textarea>
    </div>
  `,
  styleUrl: './form-field.scss',
  styles: `
    .count {
      color: var(--app-muted);
      font-size: 0.8125rem;
      font-variant-numeric: tabular-nums;
    }
    textarea {
      resize: none;
      line-height: 1.4;
    }
    .grows {
      field-sizing: content;
      min-height: calc(var(--rows) * 1lh + 24px);
    }
  `,
})
export class FormTextAreaInputComponent extends FormField<string> {
  readonly maxLength = input(2000);
  readonly autoGrow = input(false);
  readonly rows = input(4);
  readonly placeholder = input('');
}
