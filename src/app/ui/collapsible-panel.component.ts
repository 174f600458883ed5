import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input, type TemplateRef } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { CollapsiblePanelModelComponent } from './collapsible-panel-model.component';

/** A coloured card of a fixed height with the start of a text; a tap shows all of it. */
@Component({
  selector: 'app-collapsible-panel',
  imports: [IonIcon, NgTemplateOutlet],
  templateUrl: './collapsible-panel.component.html',
  styleUrls: ['./panel-colours.scss', './collapsible-panel.component.scss'],
  host: { '[style.--panel-colour]': 'backgroundColor()', '[style.--panel-text-colour]': 'textColor()' },
})
export class CollapsiblePanelComponent {
  private readonly modalController = inject(ModalController);

  readonly backgroundColor = input<string | null>();
  readonly textColor = input<string | null>();
  readonly headerText = input<string | null>();
  readonly subHeader1Text = input<string | null>();
  readonly subHeader2Text = input<string | null>();
  readonly bodyText = input<string | null>();
  /** Always shown when the panel is open. */
  readonly additionalBodyContent = input<TemplateRef<unknown> | null>();
  /** Shows it on the card as well. */
  readonly showAdditionalContentInRenderer = input(false);
  readonly showSingleLineOfBody = input(false);
  readonly showOpenPrompt = input(false);
  readonly openPrompt = input('Show Message');
  /** Title of the open panel. */
  readonly titleText = input<string | null>('Message');

  protected async onHeaderClick(): Promise<void> {
    const modal = await this.modalController.create({
      component: CollapsiblePanelModelComponent,
      componentProps: {
        backgroundColor: this.backgroundColor(),
        textColor: this.textColor(),
        headerText: this.headerText(),
        subHeader1Text: this.subHeader1Text(),
        subHeader2Text: this.subHeader2Text(),
        bodyText: this.bodyText(),
        additionalBodyContent: this.additionalBodyContent(),
        titleText: this.titleText(),
      },
      showBackdrop: false,
    });
    await modal.present();
  }
}
