import { booleanAttribute, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

/** The way on: photos, a note and an action to go with the answer, and Save. */
@Component({
  selector: 'app-common-answer-footer',
  imports: [IonButton, IonFooter, IonIcon, IonToolbar],
  template: `
    <ion-footer>
      <ion-toolbar>
        <div class="buttons">
          @if (!disablePicture() && (!disableSave() || hasExistingAnswer())) {
            <ion-button fill="outline" aria-label="Add photos" (click)="getPhoto.emit()">
              <ion-icon slot="icon-only" src="assets/icon/mdi/add_a_photo.svg" aria-hidden="true" />
            </ion-button>
            @if (hasOptions()) {
              <div class="more">
                <ion-button fill="outline" aria-label="More" (click)="showOptions.emit()">
                  <ion-icon slot="icon-only" src="assets/icon/mdi/more_horiz.svg" aria-hidden="true" />
                </ion-button>
                @if (hasBulletins()) {
                  <ion-icon class="badge action" src="assets/icon/mdi/task.svg" role="img" aria-label="Has an action" />
                } @else if (hasNotes()) {
                  <ion-icon class="badge" src="assets/icon/mdi/sticky_note_2.svg" role="img" aria-label="Has a note" />
                }
              </div>
            }
          }
          <ion-button class="save" aria-label="Save" [disabled]="disableSave()" (click)="saveChanges.emit()">
            <ion-icon slot="icon-only" src="assets/icon/mdi/check.svg" aria-hidden="true" />
          </ion-button>
        </div>
      </ion-toolbar>
    </ion-footer>
  `,
  styles: `
    .buttons {
      display: flex;
      box-sizing: border-box;
      max-width: 760px;
      margin: 0 auto;
      padding: 8px 16px;
      gap: 12px;
    }
    .more {
      position: relative;
    }
    ion-button {
      width: 64px;
      height: 60px;
      margin: 0;
    }
    ion-button:not(.save) {
      --border-color: var(--app-line);
      --border-width: 1px;
    }
    .save {
      flex: 1;
    }
    .badge {
      position: absolute;
      top: -6px;
      right: -6px;
      box-sizing: border-box;
      width: 24px;
      height: 24px;
      padding: 4px;
      border-radius: 12px;
      pointer-events: none;
      background: var(--app-note);
      color: var(--app-surface);
    }
    .action {
      background: var(--app-action);
    }
  `,
})
export class CommonAnswerFooterComponent {
  readonly disablePicture = input(false, { transform: booleanAttribute });
  readonly disableSave = input(true);
  readonly hasExistingAnswer = input(false);
  readonly hasOptions = input(true);
  readonly hasNotes = input(false);
  readonly hasBulletins = input(false);
  readonly getPhoto = output();
  readonly showOptions = output();
  readonly saveChanges = output();
}
