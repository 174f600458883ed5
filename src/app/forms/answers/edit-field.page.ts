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
import type { AnswerEditResult } from '../engine/fill-answer';
import type { AnswerCommonComponent } from './answer-common.component';
import type { EditFieldParams } from './edit-field-params';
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

/** The popup around the editors. Saves nothing: it closes with the new value, or with nothing. */
@Component({ selector: 'page-edit-field', template: '<ng-container #editor />' })
export class EditFieldPage implements OnInit {
  private readonly ownModal = inject(IonModalToken);

  readonly questionDetail = input<EditFieldParams['questionDetail']>();
  readonly answerType = input<EditFieldParams['answerType']>();
  readonly questionText = input<EditFieldParams['questionText']>();
  readonly fieldData = input<EditFieldParams['fieldData']>();

  private readonly editor = viewChild.required('editor', { read: ViewContainerRef });

  ngOnInit(): void {
    const type = this.questionDetail()?.answerType ?? this.answerType();
    const editor = editors[type as keyof typeof editors] ?? TextAnswerComponent;
    this.editor().createComponent<AnswerCommonComponent>(editor, {
      bindings: [
        inputBinding('fieldName', () => this.questionDetail()?.questionText ?? this.questionText()),
        inputBinding('fieldData', this.fieldData),
        outputBinding<AnswerEditResult | undefined>(
          'answerValueChangeEvent',
          result => void this.ownModal.dismiss(result),
        ),
      ],
    });
  }
}
