import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AddEditNoteComponent } from '../forms/answers/add-edit-note.component';

/** Asks why something is declined, or a workflow ended; closes with `{ reason }`, or with nothing. */
@Component({
  selector: 'workflow-review-approval-reason',
  imports: [AddEditNoteComponent, IonButton, IonButtons, IonContent, IonFooter, IonHeader, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>{{ action() }} Reason</ion-title>
        <ion-buttons slot="end"><ion-button (click)="close()">Cancel</ion-button></ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <app-add-edit-note
        title=""
        placeholder="Enter your reason..."
        [notes]="text()"
        [allowSnippets]="false"
        [displayRows]="10"
        [maxLength]="500"
        (notesUpdated)="text.set($event)"
      />
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" [disabled]="!text()" (click)="close({ reason: text() })">{{ action() }}</ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
  styleUrl: '../forms/answers/answer-field.scss',
})
export class WorkflowReviewApprovalReasonComponent {
  private readonly ownModal = inject(IonModalToken);

  readonly isApproval = input(false);
  readonly isRejection = input(false);
  readonly isVoidingWorkflowContainer = input(false);
  readonly isClosingWorkflowContainer = input(false);
  /** What was written before, if it could not be sent. */
  readonly reason = input('');

  protected readonly text = linkedSignal(this.reason);
  protected readonly action = computed(() => {
    if (this.isRejection()) return 'Decline';
    if (this.isVoidingWorkflowContainer()) return 'Void';
    return this.isClosingWorkflowContainer() ? 'Close' : 'Approve';
  });

  protected close(result?: { reason: string }): void {
    void this.ownModal.dismiss(result);
  }
}
