import { booleanAttribute, Component, input, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

@Component({
  selector: 'app-common-answer-header',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonToolbar],
  template: `
    <ion-header>
      <!-- a long question is read whole with a tap -->
      <ion-toolbar (click)="isClamped.set(forceClamp() || !isClamped())">
        <h1 [class.required]="isMandatory()" [class.clamped]="isClamped()">{{ questionText() }}</h1>
        <ion-buttons slot="end">
          <ion-button aria-label="Close" (click)="closeQuestion.emit()">
            <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
  styles: `
    h1 {
      display: -webkit-box;
      overflow: hidden;
      margin: 12px 16px;
      font-size: 1.0625rem;
      font-weight: 650;
      line-height: 1.35;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
    }
    .clamped {
      -webkit-line-clamp: 3;
    }
    .required::after {
      content: ' *' / '';
      color: var(--app-mandatory);
    }
  `,
})
export class CommonAnswerHeaderComponent {
  readonly questionText = input('');
  readonly isMandatory = input(false);
  readonly forceClamp = input(false, { transform: booleanAttribute });
  readonly closeQuestion = output();

  protected readonly isClamped = signal(true);
}
