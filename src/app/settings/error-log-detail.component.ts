import { Component, inject, input } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonContent } from '@ionic/angular/ion-content';
import { ModalHeadComponent } from '../ui/modal-head.component';
import type { ErrorLogEntry } from './error-log';

@Component({
  selector: 'app-error-log-detail',
  imports: [IonContent, ModalHeadComponent],
  template: `
    <app-modal-head heading="Error Detail" (closed)="close()" />
    <ion-content>
      <h2>{{ errorMsg() }}</h2>
      <p>{{ stacktrace() }}</p>
    </ion-content>
  `,
  styles: `
    h2,
    p {
      margin: 16px;
      overflow-wrap: anywhere;
    }
    h2 {
      font-size: 1.0625rem;
    }
    p {
      color: var(--app-muted);
    }
  `,
})
export class ErrorLogDetailComponent {
  private readonly ownModal = inject(IonModalToken);

  readonly errorMsg = input.required<ErrorLogEntry['errorMsg']>();
  readonly stacktrace = input.required<ErrorLogEntry['stacktrace']>();

  protected async close(): Promise<void> {
    await this.ownModal.dismiss();
  }
}
