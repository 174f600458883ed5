import { Component, inject, input } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { ModalHeadComponent } from '../ui/modal-head.component';
import type { Resource } from './resource';
import { ResourceListComponent } from './resource-list.component';

/** Picks a document of the library, which it closes with. */
@Component({
  selector: 'resource-select-from-wrapper',
  imports: [ModalHeadComponent, ResourceListComponent],
  template: `
    <app-modal-head heading="Resource - Select From" (closed)="close()" />
    <resource-list
      [preventOpeningResourceDetails]="true"
      [hideCertificatesAndPlaylists]="true"
      [preSelectedResourceFolder]="resourceFolder()"
      (selectedResourceEvent)="close($event)"
    />
  `,
})
export class ResourceSelectFromWrapperComponent {
  private readonly ownModal = inject(IonModalToken);

  /** Only what this folder holds. */
  readonly resourceFolder = input<Resource | null>(null);

  protected async close(resource?: Resource): Promise<void> {
    await this.ownModal.dismiss(resource);
  }
}
