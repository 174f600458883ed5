import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input, type TemplateRef } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonContent } from '@ionic/angular/ion-content';
import { ModalHeadComponent } from './modal-head.component';

/** The whole text of a collapsible panel, in the panel's colours. */
@Component({
  selector: 'app-collapsible-panel-model',
  imports: [IonContent, ModalHeadComponent, NgTemplateOutlet],
  template: `
    <app-modal-head [heading]="titleText()" (closed)="dismissModal()" />
    <ion-content>
      <main>
        <h1>{{ headerText() }}</h1>
        @for (text of [subHeader1Text(), subHeader2Text()]; track $index) {
          @if (text) {
            <h2>{{ text }}</h2>
          }
        }
        <p>{{ bodyText() }}</p>
        <ng-container [ngTemplateOutlet]="additionalBodyContent()" />
      </main>
    </ion-content>
  `,
  host: { '[style.--panel-colour]': 'backgroundColor()', '[style.--panel-text-colour]': 'textColor()' },
  styleUrl: './panel-colours.scss',
  styles: `
    ion-content {
      --background: var(--panel-colour);
      --color: var(--panel-text-colour);
    }
    main {
      max-width: 728px;
      margin: 0 auto;
      padding: 20px 16px;
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
    h1 {
      margin: 0 0 12px;
      font-size: 1.375rem;
      font-weight: 650;
    }
    h2 {
      margin: 0 0 8px;
      font-size: 1.0625rem;
      font-weight: 600;
    }
    p {
      margin: 0;
      line-height: 1.55;
    }
  `,
})
export class CollapsiblePanelModelComponent {
  private readonly ownModal = inject(IonModalToken);

  readonly backgroundColor = input<string | null>();
  readonly textColor = input<string | null>();
  readonly headerText = input<string | null>();
  readonly subHeader1Text = input<string | null>();
  readonly subHeader2Text = input<string | null>();
  readonly bodyText = input<string | null>();
  readonly additionalBodyContent = input<TemplateRef<unknown> | null>();
  readonly titleText = input<string | null>();

  protected async dismissModal(): Promise<void> {
    await this.ownModal.dismiss({});
  }
}
