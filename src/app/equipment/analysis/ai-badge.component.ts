import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Marks what the model does for the user. */
@Component({
  selector: 'ai-badge',
  imports: [IonIcon],
  template: `<ion-icon src="assets/icon/mdi/wand_stars.svg" aria-hidden="true" />AI`,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      padding: 4px 10px;
      border-radius: 99px;
      background: var(--button-bg-selected);
      color: var(--ion-color-primary);
      font-size: 0.8125rem;
      font-weight: 650;
      gap: 4px;
    }
  `,
})
export class AiBadgeComponent {}
