import { inject, Injectable } from '@angular/core';
import type { PreparedFile } from '../services/camera-util';
import { Modals } from '../services/modals';
import type { PhotoEdit } from './photo-edit-page.component';

/** Opens what shows, marks up and collects pictures. */
@Injectable({ providedIn: 'root' })
export class PictureModals {
  private readonly modals = inject(Modals);

  /** True when the user wants the picture deleted, which is up to the caller. */
  async view(image: string, name?: string | null, hideDeleteIcon = false): Promise<boolean> {
    const load = async () => (await import('./image-viewer.component')).ImageViewerComponent;
    const props = { image, name, hideDeleteIcon };
    const { data } = await this.modals.open<{ delete: boolean }>(name || 'Photo', load, props, FULL_SCREEN);
    return !!data?.delete;
  }

  /** Nothing when the user keeps the photo as it is. */
  async edit(sourceImg: string): Promise<PhotoEdit | undefined> {
    const load = async () => (await import('./photo-edit-page.component')).PhotoEditPageComponent;
    return (await this.modals.open<PhotoEdit>('Draw on the photo', load, { sourceImg }, FULL_SCREEN)).data;
  }

  /** In a browser, which has no camera; nothing when the user closes the dialog. */
  async chooseFiles(isFromAnswer = true): Promise<PreparedFile[] | undefined> {
    const load = async () => (await import('./file-drop.component')).FileDropComponent;
    return (await this.modals.open<PreparedFile[]>('Add files', load, { isFromAnswer })).data;
  }
}

const FULL_SCREEN = { cssClass: 'full-screen' };
