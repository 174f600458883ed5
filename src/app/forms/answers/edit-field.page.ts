import {
  Component,
  inject,
  input,
  inputBinding,
  type OnInit,
  outputBinding,
  type Type,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { type AnswerType, Configuration } from '../../store/configuration';
import type { AnswerCommonComponent, AnswerEditResult } from './answer-common.component';
import { EmailAnswerComponent } from './email-answer.component';
import { PhoneNumberAnswerComponent } from './phone-number-answer.component';
import { SignatureEntryComponent } from './signature-entry.component';
import { TextAnswerComponent } from './text-answer.component';

/** The editor of each answer type. */
const editors = {
  [Configuration.SHORT_TEXT_ANSWER_TYPE]: TextAnswerComponent,
  [Configuration.EMAIL_ADDRESS_ANSWER_TYPE]: EmailAnswerComponent,
  [Configuration.PHONE_NUMBER_ANSWER_TYPE]: PhoneNumberAnswerComponent,
  [Configuration.SIGNATURE_ANSWER_TYPE]: SignatureEntryComponent,
} satisfies Partial<Record<AnswerType, Type<AnswerCommonComponent>>>;

/** One field of any record, edited as the answer to a question. */
export interface EditFieldParams {
  answerType: keyof typeof editors;
  questionText: string;
  /** The value so far. */
  fieldData: string | null;
}

/** The popup around the editors. Saves nothing: it closes with the new value, or with nothing. */
@Component({ selector: 'page-edit-field', template: '<ng-container #editor />' })
export class EditFieldPage implements OnInit {
  private readonly ownModal = inject(IonModalToken);

  readonly answerType = input.required<EditFieldParams['answerType']>();
  readonly questionText = input.required<string>();
  readonly fieldData = input<string | null>(null);

  private readonly editor = viewChild.required('editor', { read: ViewContainerRef });

  ngOnInit(): void {
    this.editor().createComponent<AnswerCommonComponent>(editors[this.answerType()], {
      bindings: [
        inputBinding('fieldName', this.questionText),
        inputBinding('fieldData', this.fieldData),
        outputBinding<AnswerEditResult | undefined>(
          'answerValueChangeEvent',
          result => void this.ownModal.dismiss(result),
        ),
      ],
    });
  }
}
