import { Component, inject, Injector, input, type OnInit, type Signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { BulletinCreation } from '../forms/engine/form';
import { selectSupplierOptions } from '../people/supplier-options';
import { followForm } from '../ui/follow-form';
import { FormSectionInputComponent } from '../ui/form-section-input.component';
import { ModalFormListInputComponent } from '../ui/modal-form-list-input.component';
import { ModalHeadComponent } from '../ui/modal-head.component';
import type { AssignmentDisplayItem } from './assignees';
import { readAssignees, readBulletinCreation, toBulletinCreation } from './bulletin-creation';
import { FormsAndResourcesComponent } from './forms-and-resources.component';
import { SupportingFilesComponent } from './supporting-files.component';
import type { Task } from './task';
import { TaskDetailsSectionComponent } from './task-details-section.component';
import { TaskEditorCommon } from './task-editor-common';
import { TaskMarksComponent } from './task-marks.component';
import { TaskSaving } from './task-saving';
import { WhenWhoComponent } from './when-who.component';

/** Makes a task on one page, or prepares the corrective action of an answer, which the server makes with the form. */
@Component({
  selector: 'app-add-simplified-task',
  imports: [
    FormSectionInputComponent,
    FormsAndResourcesComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
    ModalFormListInputComponent,
    ModalHeadComponent,
    SupportingFilesComponent,
    TaskDetailsSectionComponent,
    TaskMarksComponent,
    WhenWhoComponent,
  ],
  templateUrl: './add-simplified-task.component.html',
  styleUrl: './task-editor.scss',
  providers: [TaskSaving],
})
export class AddSimplifiedTaskComponent extends TaskEditorCommon implements OnInit {
  private readonly ownInjector = inject(Injector);

  /** Closes with a `BulletinCreation` and sends nothing. */
  readonly formCorrectiveActionMode = input(false);
  /** The action prepared so far. */
  readonly existingBulletinCreation = input<BulletinCreation | null>();
  /** What a new action is called until somebody says otherwise. */
  readonly seedMessage = input<string>();

  protected isInvalid!: Signal<boolean>;
  protected readonly supplierLabel = this.store.selectSignal(
    state => state.organisationState?.supplierLabel || 'Supplier',
  );
  protected readonly supplierOptions = selectSupplierOptions(this.store);

  override ngOnInit(): void {
    super.ngOnInit();
    this.isInvalid = followForm(this.form, () => this.form.invalid, this.ownInjector);
  }

  protected override findTask(): Task {
    return this.formCorrectiveActionMode()
      ? readBulletinCreation(this.existingBulletinCreation(), this.seedMessage())
      : super.findTask();
  }

  protected override findAssignees(task: Task): AssignmentDisplayItem[] {
    const creation = this.existingBulletinCreation();
    return creation ? readAssignees(creation, this.store.getState().staffState.staffList) : super.findAssignees(task);
  }

  protected override async saveTask(): Promise<void> {
    if (!this.formCorrectiveActionMode() || this.form.invalid) return super.saveTask();
    const siteId = this.store.getState().siteState.selectedSite?.siteId ?? null;
    const creation = toBulletinCreation(this.form, this.existingBulletinCreation(), siteId);
    await this.ownModal.dismiss(creation, 'confirm');
  }
}
