import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppActions } from '../../store/app-actions';
import { Configuration } from '../../store/configuration';
import type { AnswerHistoryEntry } from '../engine/form';
import { answerWillBecomeTooLong } from '../engine/form-logic';
import { AddEditNoteComponent } from './add-edit-note.component';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { TOO_MANY_SELECTIONS } from './too-many-selections';

/** Takes one of several choices, which saves at once unless it needs a reason, or any number of them. */
@Component({
  selector: 'app-multiple-choice-answer',
  imports: [AddEditNoteComponent, AnswerFrameComponent, IonIcon],
  template: `
    <app-answer-frame
      [disableSave]="!canSave()"
      [hasExistingAnswer]="!!field.fieldData"
      [oldValue]="oldValue"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <div
        class="choices"
        [class.several]="canHaveMultiAnswer"
        [attr.role]="canHaveMultiAnswer ? 'group' : 'radiogroup'"
        [attr.aria-label]="field.questionText"
      >
        @for (choice of field.answerChoices; track $index) {
          <button
            type="button"
            [attr.role]="canHaveMultiAnswer ? 'checkbox' : 'radio'"
            [attr.aria-checked]="selectedAnswers().includes(choice)"
            [disabled]="field.readOnly"
            (click)="onAnswerSelect(choice)"
          >
            <span class="mark"><ion-icon src="assets/icon/mdi/check.svg" aria-hidden="true" /></span>
            {{ choice }}
          </button>
        } @empty {
          <p>This question has no choices yet. Add them in the Admin Console (web browser).</p>
        }
      </div>
      @if (needsReason()) {
        <app-add-edit-note
          [notes]="additions.notes()"
          [formTypeId]="field.formTypeId"
          [allowActionToBeAdded]="true"
          [bulletinCreation]="additions.bulletinCreation()"
          (notesUpdated)="additions.updateNotes($event)"
          (presentActionModal)="additions.presentActionModal()"
        />
      }
    </app-answer-frame>
  `,
  styleUrl: './multiple-choice-answer.component.scss',
})
export class MultipleChoiceAnswerComponent extends AnswerCommonComponent {
  private readonly appActions = inject(AppActions);

  protected readonly canHaveMultiAnswer = this.field.answerType === Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE;
  /** In the order of the question, as the right answer of a quiz is written. */
  protected readonly selectedAnswers = signal(this.storedAnswers());
  protected readonly needsReason = computed(
    () => !!this.field.reasonChoice && this.selectedAnswers()[0] === this.field.reasonChoice,
  );
  protected readonly canSave = computed(() => {
    // a choice that is no longer offered stays until another is made
    const hasAnswer = !!this.selectedAnswers().length || (this.keepsValue() && !this.canHaveMultiAnswer);
    return hasAnswer && this.hasChanged() && (!this.needsReason() || !!this.additions.notes());
  });

  constructor() {
    super();
    // tapped on the card of the question, and not saved yet
    const { answer } = this.field.question;
    if (this.needsReason() && answer && answer.answerText !== this.field.fieldData) this.hasChanged.set(true);
  }

  protected onAnswerSelect(choice: string): void {
    if (this.canHaveMultiAnswer) {
      this.toggle(choice);
      return;
    }
    // the reason for one choice says nothing about another
    if (this.needsReason() && choice !== this.field.reasonChoice) this.additions.notes.set('');
    this.selectedAnswers.set([choice]);
    this.hasChanged.set(true);
    if (!this.needsReason()) this.update();
  }

  protected readonly oldValue = ({ oldText }: AnswerHistoryEntry) => (oldText ?? '').replaceAll('|', ', ');

  protected update(): void {
    const selected = this.selectedAnswers();
    this.save(selected.length ? selected.join('|') : undefined);
  }

  private toggle(choice: string): void {
    const selected = this.selectedAnswers();
    if (selected.includes(choice)) {
      this.selectedAnswers.set(selected.filter(other => other !== choice));
    } else if (answerWillBecomeTooLong(selected, text => text, choice)) {
      this.appActions.showAlertMessage(...TOO_MANY_SELECTIONS);
      return;
    } else {
      const { answerChoices } = this.field;
      this.selectedAnswers.set(
        [...selected, choice].sort((one, other) => answerChoices.indexOf(one) - answerChoices.indexOf(other)),
      );
    }
    this.hasChanged.set(true);
  }

  /** Those that can still be chosen. */
  private storedAnswers(): string[] {
    const stored = String(this.field.fieldData ?? '').split('|');
    const found = this.field.answerChoices.filter(choice => stored.includes(choice));
    return this.canHaveMultiAnswer ? found : found.slice(0, 1);
  }
}
