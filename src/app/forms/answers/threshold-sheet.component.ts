import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import { AddEditNoteComponent } from './add-edit-note.component';
import { AnswerAdditions } from './answer-additions';
import { EDITED_FIELD } from './edited-field';
import type { ThresholdCheck } from './thresholds';

/** Comes up over an editor when a reading lies beyond a threshold, and asks for a note. */
@Component({
  selector: 'app-threshold-sheet',
  imports: [AddEditNoteComponent, IonButton, IonIcon, IonModal],
  template: `
    <ion-modal
      class="sheet-modal-height-to-fix-content"
      [attr.aria-label]="title()"
      [isOpen]="check().isOpen()"
      [breakpoints]="[1]"
      [initialBreakpoint]="1"
      [handle]="false"
      [backdropDismiss]="false"
      (didDismiss)="check().isOpen.set(false)"
    >
      <ng-template>
        <div class="sheet">
          <header>
            <ion-button fill="clear" (click)="check().isOpen.set(false)">Cancel</ion-button>
            <h2>{{ title() }}</h2>
            <ion-button fill="clear" (click)="check().confirm(additions.notes())">Confirm</ion-button>
          </header>
          <div class="content ion-content-scroll-host">
            @for (message of messages(); track $index) {
              <p>
                <ion-icon src="assets/icon/mdi/warning.svg" aria-hidden="true" />
                <span>{{ message }}</span>
              </p>
            }
            @if (!additions.notes().trim()) {
              <small>Please add a note that says what you did about it.</small>
            } @else if (!check().isExplainedBy(additions.notes())) {
              <small>This note is about an earlier reading. Please add what you did about this one.</small>
            }
            <app-add-edit-note
              [notes]="additions.notes()"
              [formTypeId]="field.formTypeId"
              [allowActionToBeAdded]="true"
              [bulletinCreation]="additions.bulletinCreation()"
              (notesUpdated)="additions.updateNotes($event)"
              (presentActionModal)="additions.presentActionModal()"
            />
          </div>
        </div>
      </ng-template>
    </ion-modal>
  `,
  styles: `
    :host {
      display: contents;
    }
    .sheet {
      display: flex;
      flex-direction: column;
      width: 100%;
      min-height: 0;
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      padding: 8px 4px;
    }
    h2 {
      margin: 0;
      font-size: 1.0625rem;
      font-weight: 650;
    }
    .content {
      display: grid;
      gap: 16px;
      overflow-y: auto;
      padding: 0 16px max(20px, var(--ion-safe-area-bottom, 0px));
    }
    p {
      display: flex;
      align-items: center;
      gap: 12px;
      margin: 0;
      padding: 12px 14px;
      border-radius: 12px;
      background: color-mix(in srgb, var(--app-late) 14%, var(--app-surface));
      font-weight: 600;
      line-height: 1.35;
      white-space: pre-line;
    }
    small {
      font-size: 0.9375rem;
      line-height: 1.35;
    }
    span {
      min-width: 0;
      overflow-wrap: anywhere;
    }
    ion-icon {
      flex: none;
      color: var(--app-late);
      font-size: 1.75rem;
    }
  `,
})
export class ThresholdSheetComponent {
  protected readonly additions = inject(AnswerAdditions);
  protected readonly field = inject(EDITED_FIELD);

  readonly check = input.required<ThresholdCheck>();

  protected readonly messages = computed(() => {
    const { crossed, limits } = this.check();
    return crossed().map(threshold => limits[`${threshold}Message`] || 'This value is beyond its limit.');
  });
  protected readonly title = computed(() =>
    this.check()
      .crossed()
      .some(threshold => threshold.endsWith('AutoReject'))
      ? 'Auto Reject'
      : 'Warning',
  );
}
