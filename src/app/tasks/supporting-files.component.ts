import { Component, inject, Injector, input, type OnInit, type Signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Attachment } from '../services/attachment';
import type { CapturedImage } from '../services/file-service';
import { Configuration } from '../store/configuration';
import { followForm } from '../ui/follow-form';
import { FileSelectionService } from './file-selection-service';
import type { ResourceReference } from './task';
import { TaskAttachmentsComponent } from './task-attachments.component';
import { change, type FilesForm } from './task-form';

/** Collects what helps with a task, and what no longer does, until the task is saved. */
@Component({
  selector: 'app-supporting-files',
  imports: [IonButton, IonIcon, TaskAttachmentsComponent],
  template: `
    <p>Add any photos or documents that support completing this task</p>
    @let files = this.files();
    @let count = files.uploads.length + files.attachments.length + files.resourceReferences.length;
    @if (count) {
      <h4>Images, videos and files ({{ count }})</h4>
      <app-task-attachments
        [uploads]="files.uploads"
        [attachments]="files.attachments"
        [resourceReferences]="files.resourceReferences"
        [showRemoveButton]="true"
        (removed)="remove($event)"
      />
    }
    <ion-button expand="block" fill="outline" (click)="addSupportingFiles()">
      <ion-icon slot="start" src="assets/icon/mdi/attach_file.svg" aria-hidden="true" />
      Add Files
    </ion-button>
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    p,
    h4,
    ion-button {
      margin: 0;
    }
    p {
      color: var(--app-muted);
      line-height: 1.4;
    }
    h4 {
      font-size: 0.875rem;
      font-weight: 600;
    }
  `,
})
export class SupportingFilesComponent implements OnInit {
  private readonly fileSelectionService = inject(FileSelectionService);
  private readonly injector = inject(Injector);

  readonly formGroup = input.required<FilesForm>();
  protected files!: Signal<ReturnType<FilesForm['getRawValue']>>;

  ngOnInit(): void {
    const form = this.formGroup();
    this.files = followForm(form, () => form.getRawValue(), this.injector);
  }

  protected async addSupportingFiles(): Promise<void> {
    const chosen = await this.fileSelectionService.presentSelectionMenu();
    const { uploads, resourceReferences } = this.formGroup().controls;
    if (chosen?.uploads) change(uploads, [...uploads.value, ...chosen.uploads]);
    const resource = chosen?.resource;
    if (!resource || resourceReferences.value.some(({ resourceId }) => resourceId === resource.resourceId)) return;
    const parentTypeId = Configuration.ACTION_PARENT_TYPE_ID;
    const reference = { parentTypeId, parentId: 0, resourceId: resource.resourceId, resource };
    change(resourceReferences, [...resourceReferences.value, reference]);
  }

  protected remove(file: CapturedImage | Attachment | ResourceReference): void {
    const { uploads, attachments, removedAttachments, resourceReferences, removedReferences } =
      this.formGroup().controls;
    if ('displayUrl' in file) {
      change(
        uploads,
        uploads.value.filter(other => other !== file),
      );
    } else if ('fileName' in file) {
      change(
        attachments,
        attachments.value.filter(other => other !== file),
      );
      if (file.attachmentId) change(removedAttachments, [...removedAttachments.value, file]);
    } else {
      change(
        resourceReferences,
        resourceReferences.value.filter(other => other !== file),
      );
      if (file.resourceReferenceId) change(removedReferences, [...removedReferences.value, file]);
    }
  }
}
