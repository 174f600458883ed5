import { Component, computed, inject, input, numberAttribute } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

const toNumber = (value: unknown) => numberAttribute(value, 0);

/** The score of a quiz, as a share and on a ring. */
@Component({
  selector: 'app-round-progress',
  imports: [IonButton, IonContent, IonFooter, IonHeader, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Quiz Score</ion-title></ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      <h2>{{ formName() }}</h2>
      <h3>{{ staffName() }}</h3>
      <div class="ring" [class.full]="percentScore() === 100" [style.--part.%]="ringShare()">
        <div class="disc">
          <b>{{ percentScore() }}%</b>
          <span>{{ actualScore() }}/{{ maxScore() }}</span>
        </div>
      </div>
    </ion-content>
    <ion-footer>
      <ion-toolbar><ion-button expand="block" (click)="close()">Close</ion-button></ion-toolbar>
    </ion-footer>
  `,
  styles: `
    h2,
    h3 {
      margin: 8px 0;
      text-align: center;
    }
    h3 {
      color: var(--app-muted);
      font-size: 1rem;
      font-weight: 500;
    }
    .ring {
      display: grid;
      width: min(80%, 360px);
      margin: 24px auto;
      border-radius: 50%;
      background: conic-gradient(#ff7f00 var(--part), var(--app-line) 0);
      aspect-ratio: 1;
      place-items: center;
    }
    .full {
      background: #7ecc30;
    }
    .disc {
      display: grid;
      width: calc(100% - 40px);
      border-radius: 50%;
      background: var(--ion-background-color);
      aspect-ratio: 1;
      place-content: center;
      text-align: center;
    }
    b {
      font-size: 4rem;
      font-weight: 300;
      line-height: 1.1;
    }
    ion-button {
      margin: 8px 16px;
    }
  `,
})
export class RoundProgressPage {
  private readonly ownModal = inject(IonModalToken);

  readonly maxScore = input(0, { transform: toNumber });
  readonly actualScore = input(0, { transform: toNumber });
  readonly formName = input('');
  readonly staffName = input('');

  private readonly share = computed(() => (this.maxScore() ? (100 * this.actualScore()) / this.maxScore() : 0));
  protected readonly percentScore = computed(() => Math.round(this.share()));
  /** More than there is to reach cannot be drawn. */
  protected readonly ringShare = computed(() => (this.share() > 100 ? 0 : this.share()));

  protected close(): void {
    void this.ownModal.dismiss();
  }
}
