/*
 * Collects new pictures or files for a form and returns them as attachments with temporary ids. In
 * a browser it opens a file dialog; on a phone it settles on the camera or the gallery and then
 * takes the pictures from there. Each path ends in a list, which is empty when the user backs out
 * or the camera fails, so callers need no separate check for null.
 */
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { ActionSheet } from '../../services/action-sheet';
import { CAMERA_PROBLEM, PopUpService } from '../../services/pop-up-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { PictureModals } from '../../ui/picture-modals';
import type { TempAttachment } from '../engine/form';

/** Lets the user take photos or choose them, on a phone, or add files in a browser. */
@Injectable({ providedIn: 'root' })
export class AddPhotos {
  private readonly actionSheet = inject(ActionSheet);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly pictureModals = inject(PictureModals);
  private readonly popUpService = inject(PopUpService);

  /** None when the user has changed their mind. */
  async choose(): Promise<TempAttachment[]> {
    if (!Capacitor.isNativePlatform()) {
      const files = (await this.pictureModals.chooseFiles()) ?? [];
      // Browser files are passed on as file objects, while pictures from a phone carry their
      // content in value. Code that reads an attachment has to handle both.
      return files.map(file => ({ file, isUsingDnD: true, sourceType: 'file', tempId: newTempId() }));
    }
    const source = await this.chooseSource();
    // takeFrom is already running when its promise is handed over, so the pop-up service can
    // follow it until the pictures arrive.
    return source ? this.popUpService.untilPhotosCome(this.takeFrom(source)) : [];
  }

  private async takeFrom(source: string): Promise<TempAttachment[]> {
    const { CameraUtil } = await import('../../services/camera-util');
    if (source === 'gallery') {
      const pictures = await CameraUtil.pickImages();
      // No result at all means that the choice held an unsupported type; an empty list passes
      // without a message.
      if (!pictures) CameraUtil.showUnsupportedFileTypeError(this.popUpService);
      return (pictures ?? []).map(toAttachment);
    }
    // A setting that has not been stored counts as on, and only an explicit false turns the
    // rotation off.
    const autorotate = (await this.localSettingsService.getAutorotateET51CameraImages()) !== false;
    try {
      const picture = await CameraUtil.takePicture(autorotate);
      return picture ? [toAttachment(picture)] : [];
    } catch {
      // The alert is not awaited, so the caller gets its empty list while the message is still on
      // screen.
      void this.popUpService.showAlert(CAMERA_PROBLEM);
      return [];
    }
  }

  private async chooseSource(): Promise<string | undefined> {
    // When the gallery is barred there is a single source left, so the sheet is skipped and the
    // camera opens directly.
    if (await this.localSettingsService.getPreventPhotoFromGallery()) return 'camera';
    const sources = [
      { text: 'Load from Library', data: 'gallery' },
      { text: 'Take Photo', data: 'camera' },
    ];
    // Closing the sheet gives undefined, which choose turns into an empty list.
    return this.actionSheet.choose(sources, 'Select Image Source');
  }
}

const toAttachment = ({ rawValue, sourceType }: { rawValue: string; sourceType: TempAttachment['sourceType'] }) => ({
  value: rawValue,
  sourceType,
  tempId: newTempId(),
});

/**
 * Shared by the whole module, so ids do not repeat between forms: the first is 1, the next 2. The
 * count starts again when the app is reloaded, so these ids must not be stored as lasting ones.
 */
let lastTempId = 0;
/** Tells files apart that no server knows yet. */
export const newTempId = () => (lastTempId += 1);
