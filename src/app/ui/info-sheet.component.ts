import { Component, inject, input } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Explains something on the page in a few words. */
@Component({
  selector: 'info-sheet',
  imports: [IonButton, IonIcon],
  template: `
    <ion-button fill="clear" aria-label="Close" (click)="close()">
      <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
    </ion-button>
    <h2>{{ title() }}</h2>
    <p>{{ text() }}</p>
    <ion-button expand="block" fill="outline" (click)="close()">Close</ion-button>
  `,
  styles: `
    :host {
      display: block;
      padding: 24px 24px max(24px, var(--ion-safe-area-bottom, 0px));
    }
    ion-button[fill='clear'] {
      float: inline-end;
      margin: -12px -12px 0 0;
      color: var(--app-muted);
    }
    h2 {
      margin: 0;
      font-size: 1.125rem;
      font-weight: 650;
    }
    p {
      line-height: 1.45;
    }
  `,
})
export class InfoSheetComponent {
  private readonly ownModal = inject(IonModalToken);

  readonly title = input.required<string>();
  readonly text = input.required<string>();

  protected close(): void {
    void this.ownModal.dismiss();
  }
}
