import { inject, Injectable } from '@angular/core';
import type { ModalOptions } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';
import type { PreparedFile } from '../services/camera-util';
import type { PhotoEdit } from './photo-edit-page.component';

/** Opens what shows, marks up and collects pictures. */
@Injectable({ providedIn: 'root' })
export class PictureModals {
  private readonly modalController = inject(ModalController);

  /** True when the user wants the picture deleted, which is up to the caller. */
  async view(image: string, name?: string | null, hideDeleteIcon = false): Promise<boolean> {
    const { ImageViewerComponent } = await import('./image-viewer.component');
    const result = await this.open<{ delete: boolean }>(name || 'Photo', {
      component: ImageViewerComponent,
      componentProps: { image, name, hideDeleteIcon },
      cssClass: 'full-screen',
    });
    return !!result?.delete;
  }

  /** Nothing when the user keeps the photo as it is. */
  async edit(sourceImg: string): Promise<PhotoEdit | undefined> {
    const { PhotoEditPageComponent } = await import('./photo-edit-page.component');
    return this.open<PhotoEdit>('Draw on the photo', {
      component: PhotoEditPageComponent,
      componentProps: { sourceImg },
      cssClass: 'full-screen',
    });
  }

  /** In a browser, which has no camera; nothing when the user closes the dialog. */
  async chooseFiles(isFromAnswer = true): Promise<PreparedFile[] | undefined> {
    const { FileDropComponent } = await import('./file-drop.component');
    return this.open<PreparedFile[]>('Add files', { component: FileDropComponent, componentProps: { isFromAnswer } });
  }

  /** The label is for screen readers. */
  private async open<Result>(label: string, options: ModalOptions): Promise<Result | undefined> {
    const modal = await this.modalController.create({ ...options, htmlAttributes: { 'aria-label': label } });
    await modal.present();
    const { data } = await modal.onWillDismiss<Result>();
    return data;
  }
}
