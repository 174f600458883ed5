import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { chooseFiles, fromBrowser, fromDevice } from '../services/captured-image';
import type { CapturedImage } from '../services/file-service';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { AttachmentUtil } from '../ui/attachment-util';

export const PhotoSource = { Camera: 'camera', Photos: 'gallery' } as const;
export type PhotoSource = (typeof PhotoSource)[keyof typeof PhotoSource];

/** Gets the one photo that an item has. */
@Injectable({ providedIn: 'root' })
export class EquipmentImageCaptureService {
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly localSettings = inject(LocalSettingsService);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  /** Null when there is none; why, the user knows. A browser has only files, whatever the source. */
  async captureImage(source: PhotoSource): Promise<CapturedImage | null> {
    if (Capacitor.isNativePlatform()) return this.popUpService.untilPhotosCome(this.captureNativeImage(source));
    const [file] = await chooseFiles(Configuration.ACCEPTED_IMAGE_FILE_TYPES, false);
    return file ? this.prepareFile(file) : null;
  }

  /** One that was chosen in a browser, or dropped there. */
  async prepareFile(file: File): Promise<CapturedImage | null> {
    const { maxUploadSizeMb } = this.store.getState().organisationState ?? {};
    const largest = AttachmentUtil.megabytesToBytes(maxUploadSizeMb || Configuration.DEFAULT_MAX_FILE_SIZE);
    if (!Configuration.ACCEPTED_IMAGE_FILE_TYPES.split(',').includes(file.type)) {
      return this.refuse('This file type is not supported.');
    }
    if (file.size > largest) {
      const [actual, allowed] = [file.size, largest].map(bytes => AttachmentUtil.formatBytes(bytes));
      return this.refuse(`File (${actual}) is too large. Maximum size is ${allowed}.`);
    }
    try {
      const { CameraUtil } = await import('../services/camera-util');
      return fromBrowser((await CameraUtil.prepareFilesList([file]))[0]);
    } catch (error) {
      return this.refuse('Error processing file. Please try again.', error);
    }
  }

  private async captureNativeImage(source: PhotoSource): Promise<CapturedImage | null> {
    try {
      const { CameraUtil } = await import('../services/camera-util');
      if (source === PhotoSource.Camera) {
        const autorotate = (await this.localSettings.getAutorotateET51CameraImages()) !== false;
        const picture = await CameraUtil.takePicture(autorotate);
        return picture && fromDevice(picture);
      }
      const pictures = await CameraUtil.pickImages();
      if (!pictures) CameraUtil.showUnsupportedFileTypeError(this.popUpService);
      return pictures?.length ? fromDevice(pictures[0]) : null;
    } catch (error) {
      return this.refuse('There was an error loading the selected image. Please try again.', error);
    }
  }

  private refuse(message: string, error?: unknown): null {
    if (error) Logger.log(LogLevel.ERROR, 'equipment-image-capture.service', 'captureImage', message, error);
    this.attachmentUtil.showErrorPopup(message);
    return null;
  }
}
