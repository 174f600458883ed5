import { Component } from '@angular/core';
import { FormField } from './form-field';
import { FormListInputComponent } from './form-list-input.component';

const YEARS_BACK = 100;

@Component({
  selector: 'form-year-input',
  imports: [FormListInputComponent],
  template: `
    <form-list-input
      [formGroup]="formGroup()"
      [controlName]="controlName()"
      [label]="label()"
      [required]="required()"
      [inputId]="inputId()"
      [options]="years"
    />
  `,
})
export class FormYearInputComponent extends FormField<number> {
  protected readonly years = getYearOptions();
}

/** Newest first. */
function getYearOptions() {
  const thisYear = new Date().getFullYear();
  return Array.from({ length: YEARS_BACK + 1 }, (_, index) => ({
    value: thisYear - index,
    label: String(thisYear - index),
  }));
}
