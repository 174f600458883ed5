import { inject, Injectable } from '@angular/core';
import { firstValueFrom, type Observable, timeout } from 'rxjs';
import { AttachmentService } from '../services/attachment-service';
import { BrowserService } from '../services/browser-service';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { AttachmentUtil } from '../ui/attachment-util';
import { isWebAddress, type Resource, RESOURCE_NOT_FOUND, RESOURCES_UNKNOWN } from './resource';
import { ResourceService } from './resource-service';

const LIMIT = 20_000;

/** Opens what a resource is: a web page, a file, or the next item of a playlist. */
@Injectable({ providedIn: 'root' })
export class OpenResource {
  private readonly appActions = inject(AppActions);
  private readonly attachmentService = inject(AttachmentService);
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly browserService = inject(BrowserService);
  private readonly popUpService = inject(PopUpService);
  private readonly resourceService = inject(ResourceService);
  private readonly store = inject(AppStore);

  /** The resource that was opened; null when there was none, which the user has been told. */
  async open(resource: Resource | undefined): Promise<Resource | null> {
    const { networkStatus, resourceState } = this.store.getState();
    if (!networkStatus) {
      return this.refuse('You cannot view this without a network connection. Please connect to continue.');
    }
    if (!resource && !resourceState.resourceList) return this.refuse(RESOURCES_UNKNOWN);
    if (!resource) {
      return this.refuse('The selected resource is no longer available. Please update the form from the web app.');
    }
    const shown = await this.itemOf(resource);
    if (!shown) return this.refuse(RESOURCE_NOT_FOUND.message);
    if (shown.url) return this.openAddress(shown, shown.url);
    const attachments = await this.answerOf(
      this.attachmentService.retrieveAttachmentDetail(Configuration.RESOURCE_PARENT_TYPE_ID, shown.resourceId),
    );
    if (!attachments) return this.refuse('Sorry could not load attachment');
    const [file] = attachments;
    if (!file?.fileName) {
      return this.refuse(
        "The selected resource doesn't have any attachments. Please update the form from the web app.",
      );
    }
    if (!(await this.attachmentUtil.showFileSizeWarningIfNeeded(file))) return null;
    return this.openAddress(shown, this.attachmentUtil.getAttachmentPreview(file));
  }

  /** Null when the server does not say. Whoever sees that it is asked does not tap again. */
  async answerOf<Reply>(reply$: Observable<Reply | null>): Promise<Reply | null> {
    const loadingId = await this.popUpService.showLoading(null, LIMIT);
    return firstValueFrom(reply$.pipe(timeout(LIMIT)))
      .catch(error => {
        Logger.log(LogLevel.ERROR, 'open-resource', 'answerOf', error);
        return null;
      })
      .finally(() => void this.popUpService.dismiss(loadingId));
  }

  /** A playlist gives its next item, an item the resource that it plays. */
  private async itemOf(resource: Resource): Promise<Resource | null | undefined> {
    if (resource.resourceTypeId === Configuration.PLAYLIST_ITEM_RESOURCE_TYPE_ID) return resource.originalResource;
    if (resource.resourceTypeId !== Configuration.PLAYLIST_ALBUM_RESOURCE_TYPE_ID) return resource;
    return this.answerOf(this.resourceService.getNextPlaylistItem(resource.resourceId));
  }

  private openAddress(resource: Resource, url: string): Resource | null {
    if (!isWebAddress(url)) return this.refuse(RESOURCE_NOT_FOUND.message);
    this.browserService.open(url.trim());
    return resource;
  }

  private refuse(message: string): null {
    this.appActions.showAlertMessage(message);
    return null;
  }
}
