import {
  afterNextRender,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonPopover } from '@ionic/angular/ion-popover';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { CameraUtil } from '../services/camera-util';
import { Logger, LogLevel } from '../services/logger';
import { PhoneOrientation } from '../services/phone-orientation';
import { PopUpService } from '../services/pop-up-service';
import { ColorSelectionComponent } from './color-selection.component';
import { LineThicknessSelectionComponent } from './line-thickness-selection.component';
import { PhotoSurface } from './photo-surface';

/** A photo, and the marked-up one that takes its place. */
export interface PhotoEdit {
  oldImg: string;
  newImg: string;
}

/** Lets the user draw on a photo. */
@Component({
  selector: 'app-photo-edit',
  imports: [
    ColorSelectionComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonPopover,
    IonToolbar,
    LineThicknessSelectionComponent,
  ],
  templateUrl: './photo-edit-page.component.html',
  styleUrl: './photo-edit-page.component.scss',
})
export class PhotoEditPageComponent {
  readonly sourceImg = input.required<string>();

  private readonly ownModal = inject(IonModalToken);
  private readonly popUpService = inject(PopUpService);
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  protected readonly selectedColor = signal('#c2281d');
  protected readonly selectedThickness = signal(3);
  protected readonly surface = signal<PhotoSurface | null>(null);
  protected readonly hasFailed = signal(false);
  protected readonly isSaving = signal(false);

  constructor() {
    const orientation = inject(PhoneOrientation);
    void orientation.unlock();
    inject(DestroyRef).onDestroy(() => {
      void orientation.lockToPortraitOnPhone();
      this.surface()?.release();
    });
    afterNextRender(() => void this.loadPhoto());
  }

  protected async saveCanvasImage(surface: PhotoSurface): Promise<void> {
    this.isSaving.set(true);
    try {
      const newImg = await CameraUtil.savePhoto(await surface.toJpeg());
      const edit: PhotoEdit = { oldImg: this.sourceImg(), newImg };
      await this.ownModal.dismiss(edit);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'photo-edit-page.component', 'saveCanvasImage', error);
      void this.popUpService.showAlert({
        header: 'We found a problem',
        message: 'The photo could not be saved. Please make sure that the device has free space and try again.',
        buttons: ['Ok'],
      });
      this.isSaving.set(false);
    }
  }

  protected close(): void {
    void this.ownModal.dismiss();
  }

  private async loadPhoto(): Promise<void> {
    const photo = new Image();
    // a canvas gives out nothing of a photo that another server has not opened to the app
    photo.crossOrigin = 'anonymous';
    photo.src = this.sourceImg();
    try {
      await photo.decode();
      const pen = () => ({ color: this.selectedColor(), thickness: this.selectedThickness() });
      this.surface.set(new PhotoSurface(this.canvas().nativeElement, photo, pen));
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'photo-edit-page.component', 'loadPhoto', error);
      this.hasFailed.set(true);
    }
  }
}
