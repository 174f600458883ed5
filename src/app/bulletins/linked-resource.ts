import { inject, Injectable } from '@angular/core';
import { OpenResource } from '../library/open-resource';
import { isWebAddress, type Resource } from '../library/resource';
import { ResourceService } from '../library/resource-service';
import { BrowserService } from '../services/browser-service';
import { AppActions } from '../store/app-actions';
import { AttachmentUtil } from '../ui/attachment-util';

/** As much as is known of the resource. */
type Linked = Pick<Resource, 'resourceId'> & Partial<Pick<Resource, 'url' | 'attachments'>>;

/** Opens the page or the file of a resource that a message or an action names. */
@Injectable({ providedIn: 'root' })
export class LinkedResource {
  private readonly appActions = inject(AppActions);
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly browserService = inject(BrowserService);
  private readonly openResource = inject(OpenResource);
  private readonly resourceService = inject(ResourceService);

  async open(resource: Linked, nothingInIt = 'Sorry there is no attachment'): Promise<void> {
    const detail = await this.loadDetail(resource);
    if (!detail) return this.refuse('Sorry could not load attachment');
    if (detail.url) return isWebAddress(detail.url) ? this.browserService.open(detail.url.trim()) : this.refuse();
    const [file] = detail.attachments ?? [];
    const address = file && this.attachmentUtil.getAttachmentPreview(file);
    if (!address) return this.refuse(nothingInIt);
    if (await this.attachmentUtil.showFileSizeWarningIfNeeded(file)) this.browserService.open(address);
  }

  refuse(message = 'Sorry there is no attachment'): void {
    this.appActions.showAlertMessage(message, 'Unable to View');
  }

  private async loadDetail(resource: Linked): Promise<Linked | null> {
    if (resource.url || resource.attachments?.length) return resource;
    return this.openResource.answerOf(this.resourceService.retrieveSingleResourceDetail(resource.resourceId));
  }
}
