import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Form } from '../forms/engine/form';
import { FormOpening } from '../forms/engine/form-opening';
import { isWebAddress, type Resource } from '../library/resource';
import { BrowserService } from '../services/browser-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';
import { ModalHeadComponent } from '../ui/modal-head.component';
import type { Bulletin } from './bulletin';
import { CorrespondentComponent } from './correspondent.component';
import { LinkedResource } from './linked-resource';
import { recipientOf, senderOf } from './messages';

const findResource = findBy<Resource, 'resourceId'>('resourceId');

interface Link {
  icon: string;
  label?: string | null;
  /** Absent for one that leads nowhere. */
  open?: () => void;
}

/** A whole message with what came with it. */
@Component({
  selector: 'app-view-message',
  imports: [CorrespondentComponent, DatePipe, IonContent, IonIcon, ModalHeadComponent],
  template: `
    <app-modal-head heading="Message" (closed)="closeMessage()" />
    <ion-content>
      @let bulletin = message();
      <div class="page">
        <div class="who">
          <app-correspondent [bulletin]="bulletin" />
          <div>
            <small>{{ bulletin.sentByLoggedInUser ? 'To' : 'From' }}</small>
            <strong>{{ name() }}</strong>
          </div>
        </div>
        <div>
          <small>Sent</small>
          {{ bulletin.whenCreated | date: 'd MMM y, h:mm a' }}
        </div>
        <div class="text">
          <small>Message</small>
          <p>{{ bulletin.message }}</p>
        </div>
        @for (link of links(); track link.icon) {
          <div>
            <small>Attachment</small>
            <button type="button" [disabled]="!link.open" (click)="link.open?.()">
              <ion-icon [src]="'assets/icon/mdi/' + link.icon + '.svg'" aria-hidden="true" />
              <span>{{ link.label }}</span>
              <ion-icon src="assets/icon/mdi/chevron_right.svg" aria-hidden="true" />
            </button>
          </div>
        }
      </div>
    </ion-content>
  `,
  styles: `
    .page {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 20px;
      max-width: 728px;
      margin: 0 auto;
      padding: 20px 16px;
      overflow-wrap: anywhere;
    }
    .who {
      display: flex;
      align-items: center;
      gap: 14px;

      div {
        min-width: 0;
      }
    }
    small {
      display: block;
      margin-bottom: 4px;
      color: var(--app-muted);
      font-size: 0.875rem;
    }
    strong {
      font-size: 1.0625rem;
      font-weight: 650;
    }
    p {
      margin: 0;
      font-size: 1.0625rem;
      line-height: 1.5;
      white-space: pre-line;
    }
    button {
      display: flex;
      align-items: center;
      width: 100%;
      min-height: 56px;
      padding: 8px 14px;
      gap: 12px;
      border: 1px solid var(--app-line);
      border-radius: 12px;
      background: var(--app-surface);
      color: inherit;
      font: inherit;
      font-weight: 600;
      text-align: start;

      &:disabled {
        color: var(--app-muted);
      }
    }
    span {
      flex: 1;
      min-width: 0;
    }
    ion-icon {
      flex: none;
      color: var(--app-muted);
      font-size: 1.5rem;
    }
  `,
})
export class ViewMessageComponent {
  private readonly appActions = inject(AppActions);
  private readonly browserService = inject(BrowserService);
  private readonly formOpening = inject(FormOpening);
  private readonly linkedResource = inject(LinkedResource);
  private readonly ownModal = inject(IonModalToken);
  private readonly store = inject(AppStore);

  readonly message = input.required<Bulletin>();

  protected readonly name = computed(() =>
    this.message().sentByLoggedInUser ? recipientOf(this.message()) : senderOf(this.message()),
  );
  /** They may arrive after the message was opened. */
  private readonly availableForms = this.store.selectSignal(state => state.formState.availableForms);
  protected readonly links = computed((): Link[] => {
    const { opensFormId, opensInitialFormId, opensResourceId, opensURL, ...names } = this.message();
    const links: Link[] = [];
    if (opensURL) {
      const open = () => this.browserService.openUrl(opensURL.trim());
      links.push({ icon: 'link', label: opensURL, open: isWebAddress(opensURL) ? open : undefined });
    }
    if (opensFormId) {
      const form = this.availableForms() && this.formOpening.findForm(opensInitialFormId, opensFormId);
      links.push({ icon: 'list_alt', label: names.opensFormName, open: form ? () => this.openForm(form) : undefined });
    }
    if (opensResourceId) {
      const open = () => this.openResource(opensResourceId);
      links.push({ icon: 'library_books', label: names.opensResourceName, open });
    }
    return links;
  });

  protected async closeMessage(): Promise<void> {
    await this.ownModal.dismiss();
  }

  private async openForm(form: Form): Promise<void> {
    await this.closeMessage();
    const { workflowContainerId } = this.message();
    const answerDate = String(Date.now());
    await this.formOpening.open({ ...form, workflowContainerId }, { answerDate, previousPage: 'messages' });
  }

  private async openResource(resourceId: number): Promise<void> {
    const { networkStatus, resourceState } = this.store.getState();
    if (!networkStatus) {
      this.appActions.showAlertMessage('A network connection is required to load an attachment', 'Network required');
      return;
    }
    const { resourceList } = resourceState;
    const resource = resourceList ? findResource(resourceList, resourceId) : { resourceId };
    if (resource) await this.linkedResource.open(resource);
    else this.linkedResource.refuse();
  }
}
