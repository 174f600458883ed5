import { Component, computed, input, output } from '@angular/core';
import { Configuration } from '../../store/configuration';
import { CollapsiblePanelComponent } from '../../ui/collapsible-panel.component';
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

/** The card of each answer type; all others have the one that only shows the answer. */
const CARDS = {
  [Configuration.HEADER_ANSWER_TYPE]: 'panel',
  [Configuration.INSTRUCTIONS_ANSWER_TYPE]: 'panel',
  [Configuration.CONDITIONAL_SECTION_HEADER]: 'conditional section',
  [Configuration.YES_NO_ANSWER_TYPE]: 'yes/no',
  [Configuration.YES_NO_NA_ANSWER_TYPE]: 'yes/no',
  [Configuration.OK_NA_ANSWER_TYPE]: 'yes/no',
  [Configuration.YES_NO_REASON_ANSWER_TYPE]: 'yes/no',
  [Configuration.NO_YES_REASON_ANSWER_TYPE]: 'yes/no',
  [Configuration.NA_YES_NO_REASON_ANSWER_TYPE]: 'yes/no',
  [Configuration.NA_NO_YES_REASON_ANSWER_TYPE]: 'yes/no',
  [Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE]: 'equipment',
  [Configuration.STAR_RATING_ANSWER_TYPE]: 'stars',
  [Configuration.QR_CODE_ANSWER_TYPE]: 'code',
  [Configuration.BARCODE_CODE_ANSWER_TYPE]: 'code',
  [Configuration.ADD_IMAGE_ANSWER_TYPE]: 'photo',
  [Configuration.CHECK_BOX_ANSWER_TYPE]: 'check box',
  [Configuration.SIGNATURE_ANSWER_TYPE]: 'signature',
  [Configuration.RESOURCE_LIST_SELECT_ANSWER_TYPE]: 'resource',
  [Configuration.SELECTED_RESOURCE_ANSWER_TYPE]: 'resource',
  [Configuration.LINK_TO_COMPLETED_FORM_ANSWER_TYPE]: 'linked form',
  [Configuration.TIME_ANSWER_TYPE]: 'date',
  [Configuration.DATE_ANSWER_TYPE]: 'date',
  [Configuration.DATE_TIME_ANSWER_TYPE]: 'date',
  [Configuration.HAZARD_BOARD_ANSWER_TYPE]: 'none',
} as const;

type Card = (typeof CARDS)[keyof typeof CARDS] | 'default';

/** Cards that make their row the active one; a tap on any other opens the answer popup. */
const ACTIVATED: Card[] = ['yes/no', 'code', 'conditional section', 'panel', 'none'];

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

  protected readonly card = computed((): Card => {
    const { answerType, canHaveMultipleAnswers } = this.row();
    if (answerType === Configuration.RESOURCE_LIST_SELECT_ANSWER_TYPE && canHaveMultipleAnswers) return 'default';
    return CARDS[answerType as keyof typeof CARDS] ?? 'default';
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
