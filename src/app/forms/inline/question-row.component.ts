import { Component, computed, input, output } from '@angular/core';
import { Configuration } from '../../store/configuration';
import { CollapsiblePanelComponent } from '../../ui/collapsible-panel.component';
import { type AnswerCard, answerTypeOf } from '../engine/answer-types';
import type { FormAndInstance, QuestionAndAnswer } from '../engine/form';
import { CheckboxComponent } from './checkbox.component';
import { ConditionalSectionComponent } from './conditional-section.component';
import { DateTimeComponent } from './date-time.component';
import { DefaultAnswerComponent } from './default-answer.component';
import { EquipmentComponent } from './equipment.component';
import { LinkToCompletedFormComponent } from './link-to-completed-form.component';
import { QrCodeComponent } from './qr-code.component';
import { ResourceSelectionComponent } from './resource-selection.component';
import { SignatureComponent } from './signature.component';
import { StarRatingComponent } from './star-rating.component';
import { TakeImageComponent } from './take-image.component';
import { YesNoComponent } from './yes-no.component';

/** How the cards of one form page behave. */
export interface CardSettings {
  enableInlineAnswers: boolean;
  showInlineDateShortcuts: boolean;
  showColourCodedDate: boolean;
}

/** Cards that make their row the active one; a tap on any other opens the answer popup. */
const ACTIVATED: AnswerCard[] = ['code', 'conditional section', 'panel', 'none'];

/** One question of the list, on the card of its answer type. */
@Component({
  selector: 'app-question-row',
  imports: [
    CheckboxComponent,
    CollapsiblePanelComponent,
    ConditionalSectionComponent,
    DateTimeComponent,
    DefaultAnswerComponent,
    EquipmentComponent,
    LinkToCompletedFormComponent,
    QrCodeComponent,
    ResourceSelectionComponent,
    SignatureComponent,
    StarRatingComponent,
    TakeImageComponent,
    YesNoComponent,
  ],
  templateUrl: './question-row.component.html',
  // a panel keeps its own distance, which the list has already
  styles: `
    app-collapsible-panel {
      margin-top: -12px;
    }
  `,
  host: { '(click)': 'tap()' },
})
export class QuestionRowComponent {
  readonly row = input.required<QuestionAndAnswer>();
  readonly form = input.required<FormAndInstance>();
  readonly settings = input.required<CardSettings>();
  readonly active = input(false);
  readonly activate = output();
  readonly editAnswer = output();
  // of a conditional section
  readonly deleteSection = output<Event>();
  readonly showWhole = output();

  protected readonly card = computed((): AnswerCard => {
    const { answerType, canHaveMultipleAnswers } = this.row();
    if (answerType === Configuration.RESOURCE_LIST_SELECT_ANSWER_TYPE && canHaveMultipleAnswers) return 'default';
    return answerTypeOf(answerType).card;
  });
  /** A quiz that waits on the device has been finished, but the server has not seen its answers. */
  protected readonly isMarked = computed(() => !!this.form().showCorrectAnswers && !this.form().isSavedOffline);
  protected readonly isInstruction = computed(() => this.row().answerType === Configuration.INSTRUCTIONS_ANSWER_TYPE);
  protected readonly isPresetResource = computed(
    () => this.row().answerType === Configuration.SELECTED_RESOURCE_ANSWER_TYPE,
  );

  protected tap(): void {
    const hasNoItem = this.card() === 'equipment' && !this.row().equipment;
    if (hasNoItem || ACTIVATED.includes(this.card())) this.activate.emit();
    else this.editAnswer.emit();
  }
}
