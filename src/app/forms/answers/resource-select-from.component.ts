import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { OpenResource } from '../../library/open-resource';
import type { Resource } from '../../library/resource';
import { ResourceModals } from '../../library/resource-modals';
import { AppStore } from '../../store/app-store';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes a document of the library, which can be opened here to see whether it is the right one. */
@Component({
  selector: 'resource-select-from',
  imports: [AnswerFrameComponent, IonButton, IonIcon],
  template: `
    <app-answer-frame
      [disableSave]="!selectedResource() || !hasChanged()"
      [hasExistingAnswer]="!!selectedResource()"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      @if (selectedResource(); as resource) {
        <div class="chosen">
          <button type="button" (click)="openResource.open(resource)">
            <ion-icon src="assets/icon/mdi/description.svg" aria-hidden="true" />
            <span>{{ resource.name }}</span>
          </button>
          @if (!field.readOnly) {
            <ion-button fill="clear" (click)="openResourceList()">Change</ion-button>
          }
        </div>
      } @else if (!field.readOnly) {
        <ion-button expand="block" fill="outline" shape="round" (click)="openResourceList()">
          <ion-icon slot="start" src="assets/icon/mdi/add.svg" aria-hidden="true" />
          Add Resource
        </ion-button>
      }
    </app-answer-frame>
  `,
  styles: `
    .chosen {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: flex-end;
      border: 1px solid var(--app-line);
      border-radius: 12px;
      background: var(--app-surface);
    }
    button {
      display: flex;
      flex: 1 1 12rem;
      align-items: center;
      gap: 12px;
      min-width: 0;
      min-height: 60px;
      padding: 8px 0 8px 14px;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    button ion-icon {
      flex: none;
      color: var(--app-muted);
      font-size: 1.5rem;
    }
    span {
      display: -webkit-box;
      overflow: hidden;
      overflow-wrap: anywhere;
      text-decoration: underline;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class ResourceSelectFromComponent extends AnswerCommonComponent {
  protected readonly openResource = inject(OpenResource);
  private readonly resourceModals = inject(ResourceModals);

  private readonly resourceList = inject(AppStore).selectSignal(({ resourceState }) => resourceState.resourceList);
  private readonly picked = signal<Resource | null>(null);
  protected readonly selectedResource = computed(
    () => this.picked() ?? this.resourceList()?.find(({ resourceId }) => resourceId === this.field.fieldData),
  );

  protected async openResourceList(): Promise<void> {
    const resource = await this.resourceModals.pickResource(this.field.resourceFolder);
    if (!resource) return;
    this.picked.set(resource);
    this.hasChanged.set(true);
  }

  protected update(): void {
    this.save(this.selectedResource()!);
  }
}
