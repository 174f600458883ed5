import { Component, computed, input, output, signal } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { FormField } from './form-field';
import type { SelectOption } from './form-field-config';
import { validatePrecision, withDecimalPoint, withPlainDigits } from './number-text';
import { UnitSelectionComponent } from './unit-selection.component';

/**
 * A number, with a unit behind it if it has one.
 * The field takes text: a browser's own number field drops commas, so that 5,5 becomes 55.
 */
@Component({
  selector: 'form-numeric-input',
  imports: [UnitSelectionComponent],
  template: `
    <label [for]="inputId()" [class.required]="required()">{{ label() }}</label>
    <div class="box" [class.invalid]="inputIsInvalid()">
      <input
        type="text"
        autocomplete="off"
        maxlength="15"
        [id]="inputId()"
        [attr.inputmode]="allowsDecimals() ? 'decimal' : 'numeric'"
        [value]="text()"
        [disabled]="isDisabled()"
        [attr.aria-required]="required()"
        [attr.aria-invalid]="inputIsInvalid()"
        (input)="onInput($event)"
        (blur)="leave()"
      />
      @if (unit()) {
        <span class="unit">{{ unit() }}</span>
      }
      <unit-selection
        [availableUnits]="availableUnits()"
        [control]="unitControl()"
        [selectedUnit]="selectedUnit()"
        [readonly]="readonly() || isDisabled()"
        (unitChanged)="unitChanged.emit($event)"
      />
    </div>
  `,
  styleUrl: './form-field.scss',
  styles: `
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

  /** As it is typed, until the user leaves the field. */
  private readonly typed = signal<string | null>(null);
  protected readonly text = computed(() => this.typed() ?? String(this.value() ?? ''));

  protected onInput(event: Event): void {
    const { inputType, target } = event as InputEvent;
    const field = target as HTMLInputElement;
    const text = withPlainDigits(field.value);
    const read = this.cut(withDecimalPoint(text, this.precision() !== 0));
    if (inputType === 'insertFromPaste') field.value = read;
    // without its point, a whole number would grow by the decimals that are typed next
    else field.value = this.allowsDecimals() ? this.cut(text) : text;
    this.typed.set(field.value);

    const number = parseFloat(read);
    this.control.setValue(Number.isFinite(number) ? number : null);
    this.control.markAsDirty();
  }

  protected leave(): void {
    this.typed.set(null);
    this.control.markAsTouched();
  }

  private cut(text: string): string {
    const precision = this.precision();
    return precision === null || precision === undefined ? text : validatePrecision(text, precision);
  }
}
