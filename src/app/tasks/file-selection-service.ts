import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { Resource } from '../library/resource';
import { ResourceModals } from '../library/resource-modals';
import { chooseFiles, fromBrowser, fromDevice } from '../services/captured-image';
import type { CapturedImage } from '../services/file-service';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { AttachmentUtil } from '../ui/attachment-util';
import { MenuSheet } from '../ui/menu-sheet';

/** Either pictures that are still to be uploaded or something of the library. */
export interface FileSelectionResult {
  uploads?: CapturedImage[];
  resource?: Resource;
}

/** Lets the user choose what helps with a task: pictures of the device, or a resource. */
@Injectable({ providedIn: 'root' })
export class FileSelectionService {
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly localSettings = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly popUpService = inject(PopUpService);
  private readonly resourceModals = inject(ResourceModals);
  private readonly store = inject(AppStore);

  /** Null when nothing was chosen; the user knows why. */
  async presentSelectionMenu(): Promise<FileSelectionResult | null> {
    const isNative = Capacitor.isNativePlatform();
    const source = await this.menuSheet.choose('Add files', [
      ...(isNative
        ? [
            {
              label: 'Take a photo',
              icon: 'assets/icon/mdi/photo_camera.svg',
              choose: () => this.choosePictures(() => this.popUpService.untilPhotosCome(this.takePicture())),
            },
          ]
        : []),
      {
        label: isNative ? 'From Photo Gallery' : 'From your computer',
        icon: 'assets/icon/mdi/image.svg',
        choose: () =>
          this.choosePictures(() =>
            isNative ? this.popUpService.untilPhotosCome(this.pickImages()) : this.selectWebFiles(),
          ),
      },
      {
        label: 'From Resource Library',
        icon: 'assets/icon/mdi/library_books.svg',
        choose: () => this.chooseResource(),
      },
    ]);
    return (await source?.choose()) ?? null;
  }

  private async chooseResource(): Promise<FileSelectionResult | null> {
    const resource = await this.resourceModals.pickResource();
    return resource ? { resource } : null;
  }

  private async choosePictures(choose: () => Promise<CapturedImage[]>): Promise<FileSelectionResult | null> {
    try {
      const uploads = await choose();
      return uploads.length ? { uploads } : null;
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'file-selection.service', 'choosePictures', 'Error getting image:', error);
      this.attachmentUtil.showErrorPopup(
        'There was an error accessing the image. Please check permissions and try again.',
      );
      return null;
    }
  }

  private async takePicture(): Promise<CapturedImage[]> {
    const { CameraUtil } = await import('../services/camera-util');
    const autorotate = (await this.localSettings.getAutorotateET51CameraImages()) !== false;
    const picture = await CameraUtil.takePicture(autorotate);
    return picture ? [fromDevice(picture)] : [];
  }

  private async pickImages(): Promise<CapturedImage[]> {
    const { CameraUtil } = await import('../services/camera-util');
    const pictures = await CameraUtil.pickImages();
    if (!pictures) CameraUtil.showUnsupportedFileTypeError(this.popUpService);
    return (pictures ?? []).map(fromDevice);
  }

  private async selectWebFiles(): Promise<CapturedImage[]> {
    const files = (await chooseFiles(Configuration.ACCEPTED_IMAGE_FILE_TYPES)).filter(file => this.isAccepted(file));
    const { CameraUtil } = await import('../services/camera-util');
    return (await CameraUtil.prepareFilesList(files)).map(fromBrowser);
  }

  private isAccepted({ name, size, type }: File): boolean {
    const { maxUploadSizeMb } = this.store.getState().organisationState ?? {};
    const largest = AttachmentUtil.megabytesToBytes(maxUploadSizeMb || Configuration.DEFAULT_MAX_FILE_SIZE);
    if (!Configuration.ACCEPTED_IMAGE_FILE_TYPES.split(',').includes(type)) {
      this.attachmentUtil.showErrorPopup(`File type not supported: ${name}`);
      return false;
    }
    if (size > largest) {
      const [actual, allowed] = [size, largest].map(bytes => AttachmentUtil.formatBytes(bytes));
      this.attachmentUtil.showErrorPopup(`File "${name}" (${actual}) is too large. Maximum size is ${allowed}.`);
      return false;
    }
    return true;
  }
}
