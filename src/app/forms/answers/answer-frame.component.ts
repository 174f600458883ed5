import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ActionSheet } from '../../services/action-sheet';
import { BrowserService } from '../../services/browser-service';
import { AppStore } from '../../store/app-store';
import type { AnswerHistoryEntry, QuestionAndAnswer } from '../engine/form';
import { findRow } from '../engine/question-rows';
import { AnswerAdditions } from './answer-additions';
import { CommonAnswerActionListComponent } from './common-answer-action-list.component';
import { CommonAnswerFooterComponent } from './common-answer-footer.component';
import { CommonAnswerHeaderComponent } from './common-answer-header.component';
import { CommonAnswerHistoryComponent } from './common-answer-history.component';
import { CommonAnswerPhotoGridComponent } from './common-answer-photo-grid.component';
import { EDITED_FIELD } from './edited-field';

/** The page around every editor: the question above, what has been added to the answer below, the way on at the bottom. */
@Component({
  selector: 'app-answer-frame',
  imports: [
    CommonAnswerActionListComponent,
    CommonAnswerFooterComponent,
    CommonAnswerHeaderComponent,
    CommonAnswerHistoryComponent,
    CommonAnswerPhotoGridComponent,
    IonContent,
    IonIcon,
    NgTemplateOutlet,
  ],
  template: `
    <app-common-answer-header
      [questionText]="field.questionText"
      [isMandatory]="!!field.question.isMandatory"
      (closeQuestion)="closeQuestion.emit()"
    />
    @if (scrolls()) {
      <ion-content>
        <div class="middle"><ng-container [ngTemplateOutlet]="middle" /></div>
      </ion-content>
    } @else {
      <div class="list"><ng-container [ngTemplateOutlet]="middle" /></div>
    }
    <ng-template #middle>
      <ng-content />
      @if (showNotes() && additions.notes()) {
        <button type="button" class="notes" [disabled]="field.readOnly" (click)="additions.openNoteEdit()">
          <ion-icon src="assets/icon/mdi/sticky_note_2.svg" aria-hidden="true" />
          <span>
            <small>Staff Notes</small>
            {{ additions.notes() }}
          </span>
        </button>
      }
      <app-common-answer-action-list [bulletins]="bulletins()" [isSavedOffline]="field.isSavedOffline" />
      @if (oldValue(); as oldValue) {
        <app-common-answer-history [history]="field.history" [oldValue]="oldValue" [isOpen]="unfoldsHistory()" />
      }
      <app-common-answer-photo-grid
        [photoArray]="additions.photoArray()"
        [hideBrushIcon]="field.readOnly"
        (openInBrowser)="browserService.openUrl($event)"
        (viewPhoto)="additions.viewImage($event)"
        (editPhoto)="additions.editPhoto($event)"
      />
    </ng-template>
    @if (!field.readOnly) {
      <app-common-answer-footer
        [disablePicture]="field.disablePicture || disablePicture()"
        [disableSave]="disableSave()"
        [hasOptions]="hasOptions()"
        [hasExistingAnswer]="hasExistingAnswer()"
        [hasNotes]="!!additions.notes()"
        [hasBulletins]="hasBulletins()"
        (getPhoto)="leaves.emit(); additions.presentPictureActionSheet()"
        (showOptions)="leaves.emit(); presentOptionActionSheet()"
        (saveChanges)="saveChanges.emit()"
      />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .middle {
      display: flex;
      flex-direction: column;
      gap: 16px;
      box-sizing: border-box;
      max-width: 760px;
      min-height: 100%;
      margin: 0 auto;
      padding: 16px;
    }
    .notes {
      display: flex;
      align-items: center;
      padding: 10px 14px;
      gap: 14px;
      border: 1px solid var(--app-line);
      border-radius: 12px;
      background: var(--app-surface);
      color: inherit;
      font: 600 1rem/1.35 var(--app-font);
      text-align: start;
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
    .notes ion-icon {
      flex: none;
      color: var(--app-note);
      font-size: 1.5rem;
    }
    small {
      display: block;
      color: var(--app-muted);
      font-size: 0.8125rem;
      font-weight: 400;
    }
    .list {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;

      > app-common-answer-action-list,
      > app-common-answer-photo-grid {
        box-sizing: border-box;
        flex: none;
        max-height: 35%;
        overflow-y: auto;
        padding: 8px 16px;

        /* the list needs what the keyboard leaves */
        @media (height < 420px) {
          display: none;
        }
      }
    }
  `,
})
export class AnswerFrameComponent {
  protected readonly field = inject(EDITED_FIELD);
  protected readonly additions = inject(AnswerAdditions);
  protected readonly browserService = inject(BrowserService);
  private readonly actionSheet = inject(ActionSheet);

  readonly disableSave = input.required<boolean>();
  /** Lets a photo or a note be added before anything else is changed. */
  readonly hasExistingAnswer = input(false);
  /** For an editor that has its own way to add photos. */
  readonly disablePicture = input(false, { transform: booleanAttribute });
  /** Writes an earlier value; the history is shown where this is given. */
  readonly oldValue = input<(entry: AnswerHistoryEntry) => string>();
  /** Shows the note on the answer, which a tap opens. */
  readonly showNotes = input(false, { transform: booleanAttribute });
  readonly unfoldsHistory = input(false, { transform: booleanAttribute });
  /** For an editor that scrolls a list of its own. */
  readonly scrolls = input(true);
  /** A note and more to add. */
  readonly hasOptions = input(true);
  /** Offered among the options where it is given. */
  readonly barcodeScan = input<() => void>();
  readonly closeQuestion = output();
  readonly saveChanges = output();
  /** The user turns to a photo or an option, and comes back. */
  readonly leaves = output();

  private readonly openForm = inject(AppStore).selectSignal(state => state.formState.selectedFormAndInstance);
  /** One may be saved while the popup is open. */
  protected readonly bulletins = computed(() => {
    const { bulletins, question } = this.field;
    const row = findRow(this.openForm()?.questionsAndAnswers ?? [], question as QuestionAndAnswer);
    return row?.answer?.bulletins ?? bulletins;
  });
  protected readonly hasBulletins = computed(
    () => !!this.bulletins()?.length || !!this.field.hasUnsavedBulletin || !!this.additions.bulletinCreation()?.message,
  );

  protected async presentOptionActionSheet(): Promise<void> {
    const barcodeScan = this.barcodeScan();
    const option = await this.actionSheet.choose([
      ...(barcodeScan ? [{ text: 'Scan Barcode', data: barcodeScan }] : []),
      { text: 'Add a Note', data: () => void this.additions.openNoteEdit() },
      { text: 'Add a Corrective Action', data: () => void this.additions.presentActionModal() },
    ]);
    option?.();
  }
}
