import { Component, inject, Injector, input, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { PopUpService } from '../services/pop-up-service';
import { LONGEST_SAVE_MS } from '../services/saving';
import { followForm } from '../ui/follow-form';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import { SupportingFilesComponent } from './supporting-files.component';
import type { Task } from './task';
import { CLOSE_QUESTION } from './task-editor-common';
import { TaskFiles } from './task-files';
import { createFilesForm } from './task-form';

/** Adds files to a task that is there already; closes with the task once they are saved. */
@Component({
  selector: 'app-attachment-resource',
  imports: [IonButton, IonContent, IonFooter, IonToolbar, ModalHeadComponent, SupportingFilesComponent],
  template: `
    <app-modal-head heading="Add files" (closed)="close()" />
    <ion-content>
      <app-supporting-files [formGroup]="form" />
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <div class="actions">
          <ion-button fill="outline" (click)="close()">Cancel</ion-button>
          <ion-button [disabled]="!hasChanged() || isSaving()" (click)="save()">Save</ion-button>
        </div>
      </ion-toolbar>
    </ion-footer>
  `,
  styles: `
    app-supporting-files {
      padding: 16px;
    }
  `,
})
export class AttachmentResourceModalComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly popUpService = inject(PopUpService);
  private readonly taskFiles = inject(TaskFiles);
  private readonly unsaved = inject(UnsavedChanges);

  readonly task = input.required<Task>();
  protected readonly form = createFilesForm();
  protected readonly hasChanged = followForm(this.form, () => this.form.dirty, inject(Injector));
  protected readonly isSaving = signal(false);

  constructor() {
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || !this.form.dirty || this.unsaved.mayBeLost(...CLOSE_QUESTION);
  }

  protected close(): void {
    void this.ownModal.dismiss(undefined, 'cancel');
  }

  protected async save(): Promise<void> {
    if (this.isSaving()) return;
    this.isSaving.set(true);
    const loadingId = await this.popUpService.showLoading('Saving files...', LONGEST_SAVE_MS);
    const isSaved = await this.taskFiles.save(this.form, this.task().bulletinId!);
    void this.popUpService.dismiss(loadingId);
    this.isSaving.set(false);
    if (isSaved) await this.ownModal.dismiss(this.task(), 'confirm');
  }
}
