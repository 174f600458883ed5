import { Component, computed, input, output } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { FormField } from './form-field';
import type { SelectOption } from './form-field-config';
import { UnitSelectionComponent } from './unit-selection.component';
import { validatePrecision } from './validate-precision';

/** A number, with a unit behind it if it has one. */
@Component({
  selector: 'form-numeric-input',
  imports: [ReactiveFormsModule, UnitSelectionComponent],
  template: `
    <label [for]="inputId()" [class.required]="required()">{{ label() }}</label>
    <div class="box" [class.invalid]="inputIsInvalid()">
      <input
        type="number"
        step="any"
        [id]="inputId()"
        [attr.inputmode]="allowsDecimals() ? 'decimal' : 'numeric'"
        [formControl]="control"
        [attr.aria-required]="required()"
        [attr.aria-invalid]="inputIsInvalid()"
        (input)="onInput($event)"
      />
      @if (unit()) {
        <span class="unit">{{ unit() }}</span>
      }
      <unit-selection
        [availableUnits]="availableUnits()"
        [control]="unitControl()"
        [selectedUnit]="selectedUnit()"
        [readonly]="readonly()"
        (unitChanged)="unitChanged.emit($event)"
      />
    </div>
  `,
  styleUrl: './form-field.scss',
  styles: `
    input {
      appearance: textfield;
    }
    input::-webkit-inner-spin-button {
      display: none;
    }
    .unit {
      padding-inline-end: 14px;
      color: var(--app-muted);
    }
  `,
})
export class FormNumericInputComponent extends FormField<number> {
  /** One that is always the same. */
  readonly unit = input<string>();
  /** Decimal places; any number of them when absent. */
  readonly precision = input<number | null>();
  /** Units to choose from, joined by "|". */
  readonly availableUnits = input<string | null>();
  readonly unitControl = input<FormControl<string | null> | null>();
  readonly selectedUnit = input<SelectOption<string> | null>();
  /** Freezes the unit, not the number. */
  readonly readonly = input(false);
  readonly unitChanged = output<SelectOption<string>>();

  protected readonly allowsDecimals = computed(() => Number(this.precision()) > 0);

  protected onInput(event: Event): void {
    const precision = this.precision();
    if (precision === null || precision === undefined) return;
    const { value } = event.target as HTMLInputElement;
    const cut = validatePrecision(value, precision);
    if (cut !== value) this.control.setValue(Number(cut));
  }
}
