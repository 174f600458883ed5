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
import type { AnswerEditResult } from '../engine/fill-answer';
import type { AnswerCommonComponent } from './answer-common.component';
import type { EditFieldParams } from './edit-field-params';
import { UnavailableAnswerComponent } from './unavailable-answer.component';

/** The popup around the editors. Saves nothing: it closes with the new value, or with nothing. */
@Component({
  selector: 'page-edit-field',
  imports: [UnavailableAnswerComponent],
  template: `
    <ng-container #place />
    @if (!editor()) {
      <app-unavailable-answer [answerType]="answerType()" (closeQuestion)="ownModal.dismiss()" />
    }
  `,
})
export class EditFieldPage implements OnInit {
  protected readonly ownModal = inject(IonModalToken);

  readonly editor = input.required<Type<AnswerCommonComponent> | null>();
  readonly answerType = input<EditFieldParams['answerType']>();
  readonly questionDetail = input<EditFieldParams['questionDetail']>();
  readonly questionText = input<EditFieldParams['questionText']>();
  readonly fieldData = input<EditFieldParams['fieldData']>();

  private readonly place = viewChild.required('place', { read: ViewContainerRef });

  ngOnInit(): void {
    const editor = this.editor();
    if (!editor) return;
    this.place().createComponent(editor, {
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
