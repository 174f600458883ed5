import { Component, inject, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { Platform } from '@ionic/angular/platform';
import { BrowserService } from '../../services/browser-service';
import { AppStore } from '../../store/app-store';
import { CommonAnswerHeaderComponent } from './common-answer-header.component';

/** Stands in for the editor of an answer type that only a newer app has. */
@Component({
  selector: 'app-unavailable-answer',
  imports: [CommonAnswerHeaderComponent, IonContent],
  template: `
    <app-common-answer-header (closeQuestion)="closeQuestion.emit()" />
    <ion-content>
      <p>
        Answer type of {{ answerType() }} is unavailable in this version. Please update your app to the latest version
        from the store.
      </p>
      <button type="button" (click)="openStore()">Open up the store</button>
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-content {
      --padding-start: 16px;
      --padding-end: 16px;
      text-align: center;
    }
    p {
      max-width: 480px;
      margin: 32px auto 16px;
    }
    button {
      min-height: 44px;
      border: 0;
      background: none;
      color: var(--ion-color-primary);
      font: inherit;
      font-weight: 600;
      text-decoration: underline;
    }
  `,
})
export class UnavailableAnswerComponent {
  private readonly browserService = inject(BrowserService);
  private readonly platform = inject(Platform);
  private readonly store = inject(AppStore);

  readonly answerType = input<string | null>();
  readonly closeQuestion = output();

  protected openStore(): void {
    const { globalConstant } = this.store.getState();
    const url = this.platform.is('ios') ? globalConstant?.appStoreURL : globalConstant?.googlePlayURL;
    this.browserService.openUrl(url ?? '');
  }
}
