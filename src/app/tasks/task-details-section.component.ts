import { Component, computed, inject, input, type OnInit } from '@angular/core';
import { selectSupplierOptions } from '../people/supplier-options';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { TASK_NAME_CHARACTERS_MESSAGE } from '../store/custom-field-value';
import { type FormMenuOption, FormMenuInputComponent } from '../ui/form-menu-input.component';
import { FormTextAreaInputComponent } from '../ui/form-text-area-input.component';
import { FormTextInputComponent } from '../ui/form-text-input.component';
import { ModalFormListInputComponent } from '../ui/modal-form-list-input.component';
import { TagsInputComponent } from './tags-input.component';
import type { Task } from './task';
import type { TaskForm } from './task-form';
import { TaskMarksComponent } from './task-marks.component';
import { findTaskTypes } from './task-options';
import { TaskParentDisplayComponent } from './task-parent-display.component';

/** What is to be done. */
@Component({
  selector: 'app-task-details-section',
  imports: [
    FormMenuInputComponent,
    FormTextAreaInputComponent,
    FormTextInputComponent,
    ModalFormListInputComponent,
    TagsInputComponent,
    TaskMarksComponent,
    TaskParentDisplayComponent,
  ],
  template: `
    @let form = formGroup();
    @if (parent(); as parent) {
      <app-task-parent-display
        [parentTypeId]="parent.parentTypeId"
        [parentId]="parent.parentId"
        [task]="task()"
        [allowParentOpen]="false"
      />
    }
    <form-menu-input
      controlName="taskType"
      inputId="taskType"
      label="Task type"
      placeholder="Select task type"
      [formGroup]="form"
      [required]="true"
      [options]="taskTypes"
    />
    <form-text-input
      controlName="message"
      inputId="message"
      label="Task name"
      [formGroup]="form"
      [required]="true"
      [validationErrorMessage]="nameMessage"
    />
    @if (!simplified()) {
      <app-task-marks [formGroup]="form" />
    }
    <form-text-area-input
      controlName="description"
      inputId="description"
      label="Description"
      [formGroup]="form"
      [autoGrow]="true"
      [rows]="simplified() ? 2 : 4"
    />
    @if (!simplified()) {
      <app-tags-input controlName="tags" inputId="tags" label="Tags" [formGroup]="form" />
      <modal-form-list-input
        controlName="supplierId"
        inputId="supplierId"
        [label]="supplierLabel()"
        [modalTitle]="supplierLabel()"
        [formGroup]="form"
        [options]="supplierOptions()"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 20px;
    }
  `,
})
export class TaskDetailsSectionComponent implements OnInit {
  private readonly store = inject(AppStore);

  readonly formGroup = input.required<TaskForm['controls']['taskDetails']>();
  readonly task = input<Task | null>();
  /** Leaves out what the one-page editor has further down, or not at all. */
  readonly simplified = input(false);
  readonly excludeTrainingTaskType = input(false);

  protected readonly nameMessage = TASK_NAME_CHARACTERS_MESSAGE;
  protected taskTypes: FormMenuOption[] = [];
  protected readonly parent = computed(() => {
    const { parentTypeId, parentId } = this.formGroup().getRawValue();
    return parentTypeId && parentId ? { parentTypeId, parentId } : null;
  });
  protected readonly supplierLabel = this.store.selectSignal(
    state => `Associated ${state.organisationState?.supplierLabel || 'Supplier'}`,
  );
  protected readonly supplierOptions = selectSupplierOptions(this.store);

  ngOnInit(): void {
    const { canCreateTrainingTasks } = this.store.getState().userState.userFeatures;
    const isForEquipment = this.formGroup().getRawValue().parentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID;
    this.taskTypes = findTaskTypes(isForEquipment, canCreateTrainingTasks && !this.excludeTrainingTaskType());
  }
}
