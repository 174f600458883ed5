import { Component, computed, input, type OnInit, signal } from '@angular/core';
import type { FormControl, FormGroup } from '@angular/forms';
import { UnitHelper } from '../store/custom-field-value';
import { FormDateInputComponent } from './form-date-input.component';
import type { FormFieldConfig, SelectOption } from './form-field-config';
import { FormListInputComponent } from './form-list-input.component';
import { FormNumericInputComponent } from './form-numeric-input.component';
import { FormTextAreaInputComponent } from './form-text-area-input.component';
import { FormTextInputComponent } from './form-text-input.component';
import { FormYearInputComponent } from './form-year-input.component';
import { ModalFormListInputComponent } from './modal-form-list-input.component';

/** Draws a field of an editing form with the input that fits its kind. */
@Component({
  selector: 'form-input',
  imports: [
    FormDateInputComponent,
    FormListInputComponent,
    FormNumericInputComponent,
    FormTextAreaInputComponent,
    FormTextInputComponent,
    FormYearInputComponent,
    ModalFormListInputComponent,
  ],
  templateUrl: './form-input.component.html',
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    :host:empty {
      display: none;
    }
  `,
})
export class FormInputComponent implements OnInit {
  readonly formGroup = input.required<FormGroup>();
  readonly field = input.required<FormFieldConfig>();
  readonly showBadge = input(false);
  readonly badgeText = input('');
  /**
   * Gives the choices of a list by the name that the field has for them, null until they are known; the same list as
   * long as nothing changed.
   */
  readonly createOptions = input<(options: string) => SelectOption[] | null>(() => none);
  /** Freezes the unit of a number. */
  readonly readonly = input(false);

  protected readonly inputId = computed(() => `${this.field().formControlName}Input`);
  protected unitControl: FormControl<string | null> | null = null;
  protected readonly selectedUnit = signal<SelectOption<string> | null>(null);

  ngOnInit(): void {
    const { formControlName, unit } = this.field();
    if (!unit) return;
    this.unitControl = (this.formGroup().controls[`${formControlName}_unit`] as FormControl | undefined) ?? null;
    const stored = this.unitControl?.value;
    this.selectedUnit.set(UnitHelper.buildUnitOptions(unit).find(({ value }) => value === stored) ?? null);
  }

  protected onUnitChanged(unit: SelectOption<string>): void {
    this.selectedUnit.set(unit);
    this.unitControl?.setValue(unit.value);
    this.unitControl?.markAsDirty();
    this.unitControl?.markAsTouched();
  }
}

const none: SelectOption[] = [];
