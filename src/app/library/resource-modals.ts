import { inject, Injectable } from '@angular/core';
import { Modals } from '../services/modals';
import { AttachmentUtil } from '../ui/attachment-util';
import type { Resource } from './resource';
import { ResourceActions } from './resource-actions';

/** The library over the page that the user is on. */
@Injectable({ providedIn: 'root' })
export class ResourceModals {
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly modals = inject(Modals);
  private readonly resourceActions = inject(ResourceActions);

  /** Lets the user choose a document, from one folder if it is given; undefined when that was closed without a choice. */
  async pickResource(resourceFolder: Resource | null = null): Promise<Resource | undefined> {
    const load = async () =>
      (await import('./resource-select-from-wrapper.component')).ResourceSelectFromWrapperComponent;
    return (await this.modals.open<Resource>('Resource - Select From', load, { resourceFolder })).data;
  }

  /** Shows the details of a resource; resolves once the user has closed them. */
  async showResource(resource: Resource | null | undefined): Promise<void> {
    if (!resource) return this.attachmentUtil.showErrorPopup('Resource details are not available.');
    this.resourceActions.selectResource(resource);
    const load = async () => (await import('./resource-details.component')).ResourceDetailsComponent;
    await this.modals.open('Resource Details', load, { useAsModal: true });
  }
}
