import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import type { Resource } from './resource';
import { ResourceListComponent } from './resource-list.component';

/** Picks a document of the library, which it closes with. */
@Component({
  selector: 'resource-select-from-wrapper',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar, ResourceListComponent],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>Resource - Select From</ion-title>
        <ion-buttons slot="end">
          <ion-button aria-label="Close" (click)="close()">
            <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <resource-list
      [preventOpeningResourceDetails]="true"
      [hideCertificatesAndPlaylists]="true"
      [preSelectedResourceFolder]="resourceFolder()"
      (selectedResourceEvent)="close($event)"
    />
  `,
})
export class ResourceSelectFromWrapperComponent {
  private readonly modalController = inject(ModalController);

  /** Only what this folder holds. */
  readonly resourceFolder = input<Resource | null>(null);

  protected async close(resource?: Resource): Promise<void> {
    await this.modalController.dismiss(resource);
  }
}
