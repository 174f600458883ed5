import { Component, input } from '@angular/core';
import { FormMenuInputComponent } from '../ui/form-menu-input.component';
import type { TaskForm } from './task-form';
import { colourOptions, priorityOptions } from './task-options';

/** By which a task stands out among others. */
@Component({
  selector: 'app-task-marks',
  imports: [FormMenuInputComponent],
  template: `
    <form-menu-input
      controlName="priority"
      inputId="priority"
      label="Priority"
      menuTitle="Select priority"
      placeholder="Select priority"
      [formGroup]="formGroup()"
      [required]="true"
      [options]="priorityOptions"
    />
    <form-menu-input
      controlName="colour"
      inputId="colour"
      label="Colour"
      menuTitle="Select colour"
      placeholder="None"
      [formGroup]="formGroup()"
      [options]="colourOptions"
    />
  `,
  styles: `
    :host {
      display: grid;
      gap: 20px;
    }
  `,
})
export class TaskMarksComponent {
  readonly formGroup = input.required<TaskForm['controls']['taskDetails']>();

  protected readonly priorityOptions = priorityOptions;
  protected readonly colourOptions = colourOptions;
}
