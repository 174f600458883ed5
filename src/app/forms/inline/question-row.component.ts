import { Component, computed, input, output } from '@angular/core';
import { Configuration } from '../../store/configuration';
import { CollapsiblePanelComponent } from '../../ui/collapsible-panel.component';
import type { FormAndInstance, QuestionAndAnswer } from '../engine/form';
import { DefaultAnswerComponent } from './default-answer.component';
import { YesNoComponent } from './yes-no.component';

/** How the cards of one form page behave. */
export interface CardSettings {
  enableInlineAnswers: boolean;
  showInlineDateShortcuts: boolean;
  showColourCodedDate: boolean;
}

type Card = 'panel' | 'yes-no' | 'default' | 'none';

/** The card of each answer type; all others have the default one. */
const CARDS: Record<string, Card | undefined> = {
  [Configuration.HEADER_ANSWER_TYPE]: 'panel',
  [Configuration.INSTRUCTIONS_ANSWER_TYPE]: 'panel',
  [Configuration.YES_NO_ANSWER_TYPE]: 'yes-no',
  [Configuration.YES_NO_NA_ANSWER_TYPE]: 'yes-no',
  [Configuration.OK_NA_ANSWER_TYPE]: 'yes-no',
  [Configuration.YES_NO_REASON_ANSWER_TYPE]: 'yes-no',
  [Configuration.NO_YES_REASON_ANSWER_TYPE]: 'yes-no',
  [Configuration.NA_YES_NO_REASON_ANSWER_TYPE]: 'yes-no',
  [Configuration.NA_NO_YES_REASON_ANSWER_TYPE]: 'yes-no',
  [Configuration.HAZARD_BOARD_ANSWER_TYPE]: 'none',
};

/** One question of the list, on the card of its answer type. */
@Component({
  selector: 'app-question-row',
  imports: [CollapsiblePanelComponent, DefaultAnswerComponent, YesNoComponent],
  template: `
    @switch (card()) {
      @case ('yes-no') {
        <app-yes-no-component
          (click)="activate.emit()"
          [questionAndAnswer]="row()"
          [active]="active()"
          [enableInlineAnswers]="settings().enableInlineAnswers"
          [displayCorrectAnswer]="!!form().showCorrectAnswers"
          [isQuizQuestion]="form().form.formPurpose === 'Quiz'"
          [formTypeId]="form().form.formTypeId"
        />
      }
      @case ('panel') {
        <app-collapsible-panel
          titleText=""
          [headerText]="isInstruction() ? 'Instructions' : row().questionText"
          [bodyText]="isInstruction() ? row().questionText : row().prompt"
          [backgroundColor]="row().backgroundColor"
          [textColor]="row().textColor"
        />
      }
      @case ('default') {
        <app-default-answer
          [questionAndAnswer]="row()"
          [active]="active()"
          [displayCorrectAnswer]="!!form().showCorrectAnswers"
          (click)="editAnswer.emit()"
        />
      }
    }
  `,
})
export class QuestionRowComponent {
  readonly row = input.required<QuestionAndAnswer>();
  readonly form = input.required<FormAndInstance>();
  readonly settings = input.required<CardSettings>();
  readonly active = input(false);
  /** The popup is asked for by a tap on the card. */
  readonly editAnswer = output();
  /** The card takes the tap itself. */
  readonly activate = output();
  // of a conditional section
  readonly deleteSection = output<Event>();
  readonly showWhole = output();

  protected readonly card = computed((): Card => CARDS[this.row().answerType] ?? 'default');
  protected readonly isInstruction = computed(() => this.row().answerType === Configuration.INSTRUCTIONS_ANSWER_TYPE);
}
