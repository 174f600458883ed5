import { Component, DestroyRef, inject, input, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { Confirmation } from '../services/confirmation';
import { PhoneOrientation } from '../services/phone-orientation';
import { ModalHeadComponent } from './modal-head.component';
import { ZoomComponent } from './zoom.component';

/** One picture over the whole screen. */
@Component({
  selector: 'app-image',
  imports: [IonButton, IonContent, IonFooter, IonIcon, IonToolbar, ModalHeadComponent, ZoomComponent],
  templateUrl: './image-viewer.component.html',
  styleUrl: './image-viewer.component.scss',
})
export class ImageViewerComponent {
  readonly image = input.required<string>();
  readonly name = input<string | null>();
  readonly hideDeleteIcon = input(false);

  private readonly confirmation = inject(Confirmation);
  private readonly ownModal = inject(IonModalToken);
  protected readonly status = signal<'loading' | 'shown' | 'failed'>('loading');

  constructor() {
    const orientation = inject(PhoneOrientation);
    void orientation.unlock();
    inject(DestroyRef).onDestroy(() => void orientation.lockToPortraitOnPhone());
  }

  protected closeImage(): void {
    void this.ownModal.dismiss();
  }

  protected async presentDeleteConfirm(): Promise<void> {
    if (await this.confirmation.ask('Confirm', 'Would you like to delete the image?', 'Yes', 'No')) {
      void this.ownModal.dismiss({ delete: true });
    }
  }
}
