import { Component, inject, Injector, input, type OnInit, type Signal } from '@angular/core';
import { Validators } from '@angular/forms';
import { followForm } from '../ui/follow-form';
import { FormDateInputComponent } from '../ui/form-date-input.component';
import { FormTimeInputComponent } from '../ui/form-time-input.component';
import { AssigneesInputComponent } from './assignees-input.component';
import type { TaskForm } from './task-form';

/** When a task is due, and whom it is for. */
@Component({
  selector: 'app-when-who',
  imports: [AssigneesInputComponent, FormDateInputComponent, FormTimeInputComponent],
  template: `
    @let form = formGroup();
    <div class="moment">
      <form-date-input
        controlName="dueDate"
        inputId="dueDate"
        label="Due date"
        modalTitle="Select due date"
        [formGroup]="form"
        [required]="isMomentRequired()"
      />
      <form-time-input
        controlName="dueTime"
        inputId="dueTime"
        label="Due time"
        modalTitle="Select due time"
        [formGroup]="form"
        [required]="isMomentRequired()"
      />
      @if (isHalfSet()) {
        <p class="error">Both date and time must be set together</p>
      }
    </div>
    <app-assignees-input
      controlName="assignments"
      label="Assigned to"
      [formGroup]="form"
      [required]="form.controls.assignments.hasValidator(isRequired)"
      [openedAsStaffId]="openedAsStaffId()"
      [class.first]="simplified()"
    />
  `,
  styleUrl: '../ui/form-field.scss',
  styles: `
    :host,
    .moment {
      display: grid;
      gap: 20px;
    }
    .first {
      order: -1;
    }
    @container page (width > 480px) {
      .moment {
        grid-template-columns: 1fr 1fr;
      }
    }
    .error {
      grid-column: 1 / -1;
      margin: -12px 0 0;
    }
  `,
})
export class WhenWhoComponent implements OnInit {
  private readonly injector = inject(Injector);

  readonly formGroup = input.required<TaskForm['controls']['whenWho']>();
  /** The assignees come first. */
  readonly simplified = input(false);
  /** For whom the editor was opened: "me". */
  readonly openedAsStaffId = input<number | null>();

  protected readonly isRequired = Validators.required;
  protected isHalfSet!: Signal<boolean>;

  ngOnInit(): void {
    const form = this.formGroup();
    const isHalfSet = () => form.hasError('dateTimePairRequired') && (form.dirty || form.touched);
    this.isHalfSet = followForm(form, isHalfSet, this.injector);
  }

  protected isMomentRequired(): boolean {
    return this.formGroup().controls.dueDate.hasValidator(Validators.required);
  }
}
