import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { PopUpService } from '../../services/pop-up-service';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes photos and nothing else. */
@Component({
  selector: 'photo-answer',
  imports: [AnswerFrameComponent, IonButton, IonIcon],
  template: `
    <app-answer-frame disablePicture [disableSave]="!hasChanged()" (closeQuestion)="dismiss()" (saveChanges)="update()">
      @if (!field.readOnly) {
        <ion-button expand="block" aria-label="Add photos" (click)="additions.presentPictureActionSheet()">
          <ion-icon slot="icon-only" src="assets/icon/mdi/add_a_photo.svg" aria-hidden="true" />
        </ion-button>
      }
    </app-answer-frame>
  `,
  styles: `
    ion-button {
      height: 88px;
      margin: 0;
      font-size: 1.5rem;
    }
  `,
})
export class PhotoAnswerComponent extends AnswerCommonComponent {
  private readonly popUpService = inject(PopUpService);

  protected update(): void {
    if (this.additions.photoArray().length) {
      this.save('');
      return;
    }
    void this.popUpService.showAlert({
      header: 'No photos attached',
      message: 'Sorry you cannot remove all photos from this Answer.',
      buttons: ['OK'],
    });
  }
}
