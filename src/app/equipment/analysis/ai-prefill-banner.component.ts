import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

@Component({
  selector: 'ai-prefill-banner',
  imports: [IonIcon],
  template: `
    <ion-icon src="assets/icon/mdi/wand_stars.svg" aria-hidden="true" />
    <strong>We've filled in the details below</strong>
    <p>AI does its best to identify equipment accurately, but please verify all details.</p>
  `,
  styles: `
    :host {
      display: grid;
      align-items: center;
      padding: 14px 16px;
      border-radius: 14px;
      background: var(--button-bg-selected);
      gap: 6px 12px;
      grid-template-columns: auto 1fr;
    }
    ion-icon {
      color: var(--ion-color-primary);
      font-size: 1.5rem;
    }
    p {
      grid-column: 1 / -1;
      margin: 0;
      line-height: 1.4;
    }
  `,
})
export class AiPrefillBannerComponent {}
