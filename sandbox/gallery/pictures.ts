import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { CameraUtil, type CameraResult } from '../../src/app/services/camera-util';
import { BarcodeScannerComponent } from '../../src/app/ui/barcode-scanner.component';
import { ColorSelectionComponent } from '../../src/app/ui/color-selection.component';
import { LineThicknessSelectionComponent } from '../../src/app/ui/line-thickness-selection.component';
import { PictureModals } from '../../src/app/ui/picture-modals';
import { SampleComponent } from './sample.component';

/** A wall with a crack, as a photo would show it: wide or high, and with fine lines that get lost when it is scaled. */
function paint(width: number, height: number): string {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [width, height];
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#b9a98f';
  context.fillRect(0, 0, width, height);
  context.strokeStyle = '#9c8b70';
  for (let y = 0; y < height; y += 60) {
    context.strokeRect(-10, y, width + 20, 60);
    for (let x = (y % 120) - 10; x < width; x += 140) context.strokeRect(x, y, 140, 60);
  }
  context.strokeStyle = '#3c3225';
  context.lineWidth = 5;
  context.beginPath();
  for (let step = 0; step <= 12; step++) {
    context.lineTo(width * (0.3 + 0.03 * step + 0.04 * (step % 2)), (height * step) / 12);
  }
  context.stroke();
  context.fillStyle = '#3c3225';
  context.font = '600 48px sans-serif';
  context.fillText('North wall, top left', 32, 72);
  return canvas.toDataURL('image/jpeg', 0.8);
}

@Component({
  selector: 'app-gallery-pictures',
  imports: [ColorSelectionComponent, IonButton, LineThicknessSelectionComponent, SampleComponent],
  template: `
    <app-sample name="Image viewer">
      <ion-button (click)="view(high, 'North wall')">With a title</ion-button>
      <ion-button (click)="view(wide)">Without a title</ion-button>
      <ion-button (click)="view(wide, 'A name that is longer than the bar of any phone', true)"
        >Cannot be deleted</ion-button
      >
      <ion-button (click)="view('/nowhere.jpeg', 'Lost')">A picture that is gone</ion-button>
    </app-sample>
    <app-sample name="Photo editor">
      <ion-button (click)="edit(high)">A high photo</ion-button>
      <ion-button (click)="edit(wide)">A wide photo</ion-button>
      <ion-button (click)="edit('/nowhere.jpeg')">A photo that is gone</ion-button>
      @if (edited(); as picture) {
        <img alt="The edited photo" [src]="picture" />
      }
    </app-sample>
    <app-sample name="File drop">
      <ion-button (click)="chooseFiles(true)">For an answer</ion-button>
      <ion-button (click)="chooseFiles(false)">Elsewhere</ion-button>
    </app-sample>
    <app-sample name="Camera and scanner">
      <ion-button (click)="takePicture()">Take a photo</ion-button>
      <ion-button (click)="pickImages()">From the library</ion-button>
      <ion-button (click)="scan()">Scan a code</ion-button>
      @for (picture of taken(); track picture) {
        <img alt="A photo of the device" [src]="picture.value" />
        <ion-button fill="outline" (click)="edit(picture.value)">Draw on it</ion-button>
      }
    </app-sample>
    <app-sample name="Pen">
      <app-color-selection selectedColor="red" />
      <app-line-thickness-selection selectedColor="red" />
    </app-sample>
    <output>{{ result() }}</output>
  `,
  styles: `
    img {
      display: block;
      max-width: 100%;
      margin-top: 8px;
    }
  `,
})
export default class GalleryPictures {
  private readonly modalController = inject(ModalController);
  private readonly pictureModals = inject(PictureModals);
  protected readonly high = paint(960, 1280);
  protected readonly wide = paint(1280, 720);
  protected readonly edited = signal('');
  protected readonly taken = signal<CameraResult[]>([]);
  protected readonly result = signal('');

  protected async view(image: string, name?: string, hideDeleteIcon?: boolean): Promise<void> {
    this.result.set((await this.pictureModals.view(image, name, hideDeleteIcon)) ? 'To be deleted' : 'Kept');
  }

  protected async edit(image: string): Promise<void> {
    const edit = await this.pictureModals.edit(image);
    this.result.set(edit ? 'Changed' : 'Unchanged');
    if (edit) this.edited.set(edit.newImg);
  }

  protected async chooseFiles(isFromAnswer: boolean): Promise<void> {
    const files = await this.pictureModals.chooseFiles(isFromAnswer);
    this.result.set(files ? `Files: ${files.map(({ name }) => name).join(', ')}` : 'No files');
  }

  protected async takePicture(): Promise<void> {
    const picture = await CameraUtil.takePicture();
    this.result.set(picture ? 'One photo' : 'No photo');
    this.taken.set(picture ? [picture] : []);
  }

  protected async pickImages(): Promise<void> {
    const pictures = await CameraUtil.pickImages();
    this.result.set(`${pictures?.length ?? 'Failed:'} photos`);
    this.taken.set(pictures ?? []);
  }

  protected async scan(): Promise<void> {
    const modal = await this.modalController.create({
      component: BarcodeScannerComponent,
      componentProps: { returnOnScannerUnavailable: 'This device has no scanner' },
      cssClass: 'transparent-modal',
    });
    await modal.present();
    const { data } = await modal.onWillDismiss<string | null>();
    this.result.set(data ?? 'No code');
  }
}
