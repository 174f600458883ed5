import { inject, Injectable } from '@angular/core';
import type { Resource } from '../library/resource';
import { type Attachment, AttachmentTypeEnum, uploadAddress } from '../services/attachment';
import { BrowserService } from '../services/browser-service';
import { PopUpService } from '../services/pop-up-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { PictureModals } from './picture-modals';

/** A tile in a list of files. */
export interface AttachmentPreviewItem {
  /** Address of its picture. */
  preview: string;
  /** Not uploaded yet. */
  isPending: boolean;
  attachment?: Attachment;
  fileName: string | null;
  trackingId: string;
  isVideo: boolean;
  attachmentType: AttachmentTypeEnum;
}

/** A folder on the way to a resource; the library itself has no id. */
export interface Crumb {
  name: string;
  nodeId: string | null;
  parentFolderId: string | null;
}

const BYTES_PER_MB = 1024 * 1024;
const units = ['Bytes', 'KB', 'MB', 'GB', 'TB'];

/** What screens do with files of the server. */
@Injectable({ providedIn: 'root' })
export class AttachmentUtil {
  private readonly browserService = inject(BrowserService);
  private readonly pictureModals = inject(PictureModals);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  static megabytesToBytes(megabytes: number): number {
    return megabytes * BYTES_PER_MB;
  }

  /** "1.5 MB"; empty for a size that nobody knows. */
  static formatBytes(bytes: number | null | undefined, decimals = 2): string {
    if (bytes == null) return '';
    if (bytes === 0) return '0 Bytes';
    const unit = Math.min(units.length - 1, Math.floor(Math.log(bytes) / Math.log(1024)));
    return `${Number((bytes / 1024 ** unit).toFixed(Math.max(0, decimals)))} ${units[unit]}`;
  }

  /** False when the user does not want to pay for a large file on a mobile network. */
  async showFileSizeWarningIfNeeded({ size }: Attachment): Promise<boolean> {
    const megabytes = (size ?? 0) / BYTES_PER_MB;
    const isCostly = this.store.getState().networkConnectionType === 'cellular';
    if (!isCostly || megabytes <= Configuration.ATTACHMENT_SIZE_THRESHOLD_MB) return true;
    return new Promise(resolve => {
      void this.popUpService.showAlert({
        header: 'Use Mobile Data to Download?',
        message: `The file is ${Math.round(megabytes)}MB, if you download the file over your mobile network, additional usage fees may apply.`,
        backdropDismiss: false,
        buttons: [
          { text: 'Cancel', handler: () => resolve(false) },
          { text: 'Continue', handler: () => resolve(true) },
        ],
      });
    });
  }

  /** Larger pictures are loaded only when the user opens them. */
  shouldPreviewAttachment({ mimeType, size, fileName }: Attachment): boolean {
    const largest = AttachmentUtil.megabytesToBytes(Configuration.ATTACHMENT_SIZE_THRESHOLD_MB);
    return !!mimeType?.includes('image') && size !== null && !!fileName && size <= largest;
  }

  getAttachmentType({ mimeType }: Attachment): AttachmentTypeEnum {
    const type = (['pdf', 'video', 'image'] as const).find(type => mimeType?.includes(type));
    return AttachmentTypeEnum[type ?? 'unknown'];
  }

  /** Empty for a record without a file. */
  getAttachmentPreview({ fileName }: Attachment): string {
    return fileName ? uploadAddress(fileName) : '';
  }

  async onAttachmentClick(item: AttachmentPreviewItem): Promise<void> {
    const { attachment, attachmentType, fileName, isPending, isVideo, preview } = item;
    if (!attachment || !(isVideo || attachmentType === AttachmentTypeEnum.pdf)) {
      await this.viewImage(preview, fileName);
    } else if (!isPending) {
      this.openAttachmentInBrowser(attachment);
    }
  }

  async viewImage(image: string, name: string | null = null): Promise<void> {
    await this.pictureModals.view(image, name, true);
  }

  openAttachmentInBrowser(attachment: Attachment): void {
    const address = this.getAttachmentPreview(attachment);
    if (!address) return this.showErrorPopup('Attachment is not available.');
    try {
      this.browserService.open(address);
    } catch {
      this.showErrorPopup('Unable to open attachment. Please try again.');
    }
  }

  showErrorPopup(message: string): void {
    void this.popUpService.showAlert({ header: 'Error', message, backdropDismiss: false, buttons: ['OK'] });
  }

  /** The folders above a resource, from the library down. */
  buildBreadcrumbs(resource: Resource): Crumb[] {
    const resources = this.store.getState().resourceState.resourceList ?? [];
    const folders: Resource[] = [];
    const folderOf = ({ parentFolderId }: Resource) =>
      parentFolderId ? resources.find(({ resourceId }) => resourceId === parentFolderId) : undefined;
    // two folders may hold each other
    for (let folder = folderOf(resource); folder && !folders.includes(folder); folder = folderOf(folder)) {
      folders.unshift(folder);
    }
    return [
      { name: 'All', nodeId: null, parentFolderId: null },
      ...folders.map(({ name, resourceId, parentFolderId }) => ({
        name,
        nodeId: String(resourceId),
        parentFolderId: String(parentFolderId ?? ''),
      })),
    ];
  }
}
