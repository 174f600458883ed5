import { Component, inject, Injector, input, type OnInit, type Signal, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { followForm } from '../ui/follow-form';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { PageProgressIndicatorComponent } from '../ui/page-progress-indicator.component';
import { FormsAndResourcesComponent } from './forms-and-resources.component';
import { SupportingFilesComponent } from './supporting-files.component';
import type { Task } from './task';
import { TaskDetailsSectionComponent } from './task-details-section.component';
import { TaskEditorCommon } from './task-editor-common';
import { TaskSaving } from './task-saving';
import { WhenWhoComponent } from './when-who.component';

const pages = ['taskDetails', 'whenWho', 'supportingFiles', 'formsAndResources'] as const;

/** Makes or changes a task in four steps. */
@Component({
  selector: 'app-add-edit-task',
  imports: [
    FormsAndResourcesComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
    ModalHeadComponent,
    PageProgressIndicatorComponent,
    SupportingFilesComponent,
    TaskDetailsSectionComponent,
    WhenWhoComponent,
  ],
  templateUrl: './add-edit-task.component.html',
  styleUrls: ['./task-editor.scss', './add-edit-task.component.scss'],
  providers: [TaskSaving],
})
export class AddEditTaskComponent extends TaskEditorCommon implements OnInit {
  private readonly ownInjector = inject(Injector);

  /** None for a new one. */
  readonly task = input<Task | null>();
  /** For whom the editor was opened: "me". */
  readonly openedAsStaffId = input<number | null>();

  private readonly content = viewChild.required(IonContent);
  protected readonly pageNumbers = pages.map((_, index) => index);
  protected readonly currentPageNumber = signal(0);
  /** On which something is missing. */
  protected invalidPages!: Signal<number[]>;

  override ngOnInit(): void {
    super.ngOnInit();
    this.saving.openedAsStaffId = this.openedAsStaffId();
    const findInvalidPages = () => this.pageNumbers.filter(page => this.form.controls[pages[page]].invalid);
    this.invalidPages = followForm(this.form, findInvalidPages, this.ownInjector);
  }

  protected override findTask(): Task {
    return this.task()?.bulletinId ? this.task()! : super.findTask();
  }

  protected goBack(): void {
    if (this.currentPageNumber() === 0) this.close();
    else this.show(this.currentPageNumber() - 1);
  }

  protected async goOn(): Promise<void> {
    if (this.currentPageNumber() < pages.length - 1) return this.show(this.currentPageNumber() + 1);
    await this.saveTask();
    const [firstInvalid] = this.invalidPages();
    if (firstInvalid !== undefined) this.show(firstInvalid);
  }

  private show(page: number): void {
    this.currentPageNumber.set(page);
    void this.content().scrollToTop();
  }
}
