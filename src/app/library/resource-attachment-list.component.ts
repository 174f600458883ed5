import { DatePipe } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { NoRowsComponent } from '../ui/no-rows.component';
import { ResourceModals } from './resource-modals';
import { resourcesOfRecord } from './resources-of-record';

/** Documents and certificates that the library keeps for one person, site or supplier. */
@Component({
  selector: 'app-resource-attachment-list',
  imports: [DatePipe, IonIcon, NoRowsComponent],
  template: `
    @for (resource of resourceList.value(); track resource.resourceId) {
      <button type="button" (click)="resourceModals.showResource(resource)">
        <b>{{ resource.name }}</b>
        @if (resource.description) {
          <small>Description: {{ resource.description }}</small>
        }
        @if (resource.resourceTypeId === certificateTypeId) {
          @if (resource.status) {
            <small>Status: {{ resource.status }}</small>
          }
          @if (resource.certificateNumber) {
            <small>Certificate Number: {{ resource.certificateNumber }}</small>
          }
          @if (resource.expiryDate) {
            <small>Expiry Date: {{ resource.expiryDate | date: 'dd-MM-yyyy' }}</small>
          }
        }
        @if (resource.approvalStatus === 'Rejected' || resource.approvalStatus === 'In Progress') {
          <small [class]="resource.approvalStatus === 'Rejected' ? 'rejected' : 'pending'">
            {{ resource.approvalStatus }}
          </small>
        }
        <ion-icon src="assets/icon/mdi/visibility.svg" aria-hidden="true" />
      </button>
    } @empty {
      <no-rows
        failure="The resources could not be loaded."
        [text]="
          networkStatus()
            ? 'No resources are added.'
            : 'Resources are unavailable in offline mode. Please connect to the network.'
        "
        [isKnown]="!resourceList.isLoading() && resourceList.value() !== null"
        [isLoading]="resourceList.isLoading()"
        (retry)="resourceList.reload()"
      />
    }
  `,
  styles: `
    :host {
      --no-rows-padding: 20px;

      display: block;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
    button {
      position: relative;
      display: grid;
      gap: 2px;
      width: 100%;
      min-height: 56px;
      align-content: center;
      padding: 12px 56px 12px 16px;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;

      + button {
        border-top: 1px solid var(--app-line);
      }
    }
    ion-icon {
      position: absolute;
      inset-block: 0;
      inset-inline-end: 16px;
      margin-block: auto;
      color: var(--ion-color-primary);
      font-size: 1.5rem;
    }
    b {
      font-weight: 600;
    }
    small {
      color: var(--app-muted);
      font-size: 0.875rem;
    }
    .rejected {
      color: var(--app-action);
    }
    .pending {
      color: var(--app-late);
    }
  `,
})
export class ResourceAttachmentListComponent {
  protected readonly resourceModals = inject(ResourceModals);

  readonly parentId = input.required<number>();
  /** One of the owners' names of the configuration. */
  readonly parentTypeName = input.required<string>();

  protected readonly certificateTypeId = Configuration.CERTIFICATE_AND_PERMIT_RESOURCE_TYPE_ID;
  protected readonly networkStatus = inject(AppStore).selectSignal(state => state.networkStatus);
  protected readonly resourceList = resourcesOfRecord(() => ({
    parentId: this.parentId(),
    parentTypeName: this.parentTypeName(),
  }));
}
