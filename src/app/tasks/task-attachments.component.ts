import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { iconOfResource } from '../library/resource';
import { ResourceModals } from '../library/resource-modals';
import { type Attachment, AttachmentTypeEnum } from '../services/attachment';
import type { CapturedImage } from '../services/file-service';
import { AppStore } from '../store/app-store';
import { type AttachmentPreviewItem, AttachmentUtil } from '../ui/attachment-util';
import { RowIconComponent } from '../ui/row-icon.component';
import { findByResourceId } from './open-task-work';
import type { ResourceReference } from './task';

interface FileRow {
  source: CapturedImage | Attachment | ResourceReference;
  name: string;
  /** In place of a picture. */
  icon?: string;
  preview?: string;
  open: () => Promise<void>;
}

/** The files of a task, each with a way to open it. */
@Component({
  selector: 'app-task-attachments',
  imports: [IonButton, IonIcon, RowIconComponent],
  template: `
    @for (row of rows(); track row.source) {
      <div>
        <button type="button" class="file" (click)="row.open()">
          @if (row.icon) {
            <span class="tile"><row-icon [name]="row.icon" /></span>
          } @else {
            <img class="tile" alt="" loading="lazy" [src]="row.preview" />
          }
          <span class="name">{{ row.name }}</span>
        </button>
        @if (showRemoveButton()) {
          <ion-button fill="clear" [attr.aria-label]="'Remove ' + row.name" (click)="removed.emit(row.source)">
            <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          </ion-button>
        }
      </div>
    }
  `,
  styles: `
    div {
      display: flex;
      align-items: center;
    }
    .file {
      display: flex;
      flex: 1;
      align-items: center;
      gap: 12px;
      min-width: 0;
      padding: 4px 0;
      border-radius: 10px;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    .tile {
      display: grid;
      flex: none;
      place-items: center;
      width: 48px;
      height: 48px;
      border-radius: 10px;
      background: rgba(var(--ion-color-primary-rgb), 0.12);
      color: var(--ion-color-primary);
      font-size: 1.625rem;
      object-fit: cover;
    }
    .name {
      display: -webkit-box;
      overflow: hidden;
      font-weight: 600;
      line-height: 1.25;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    ion-button {
      flex: none;
      margin: 0;
      color: var(--app-muted);
    }
  `,
})
export class TaskAttachmentsComponent {
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly resourceModals = inject(ResourceModals);
  private readonly resourceList = inject(AppStore).selectSignal(state => state.resourceState.resourceList);

  /** Pictures that are still to be uploaded. */
  readonly uploads = input<CapturedImage[]>([]);
  readonly attachments = input<Attachment[] | null>([]);
  readonly resourceReferences = input<ResourceReference[] | null>([]);
  readonly showRemoveButton = input(false);
  readonly removed = output<FileRow['source']>();

  protected readonly rows = computed((): FileRow[] => [
    ...this.uploads().map(upload => this.describeUpload(upload)),
    ...(this.attachments() ?? []).map(attachment => this.describeAttachment(attachment)),
    ...(this.resourceReferences() ?? []).map(reference => this.describeReference(reference)),
  ]);

  private describeUpload(upload: CapturedImage): FileRow {
    const { displayUrl: preview, originalFileName: name = 'Image' } = upload;
    return { source: upload, name, preview, open: () => this.attachmentUtil.viewImage(preview, name) };
  }

  private describeAttachment(attachment: Attachment): FileRow {
    const { name, fileName } = attachment;
    const attachmentType = this.attachmentUtil.getAttachmentType(attachment);
    const isVideo = attachmentType === AttachmentTypeEnum.video;
    const isPdf = attachmentType === AttachmentTypeEnum.pdf;
    const preview = this.attachmentUtil.getAttachmentPreview(attachment);
    const item: AttachmentPreviewItem = {
      ...{ attachment, attachmentType, isVideo, preview },
      isPending: false,
      fileName: name || fileName,
      trackingId: fileName,
    };
    return {
      source: attachment,
      name: item.fileName || (isVideo ? 'Video' : isPdf ? 'PDF' : 'Image'),
      icon: isVideo ? 'smart_display' : isPdf ? 'picture_as_pdf' : undefined,
      preview,
      open: () => this.attachmentUtil.onAttachmentClick(item),
    };
  }

  private describeReference(reference: ResourceReference): FileRow {
    const resource = findByResourceId(this.resourceList(), reference.resourceId) ?? reference.resource;
    return {
      source: reference,
      name: resource?.name || 'Resource',
      icon: resource ? iconOfResource(resource) : 'unknown_document',
      open: () => this.resourceModals.showResource(resource),
    };
  }
}
