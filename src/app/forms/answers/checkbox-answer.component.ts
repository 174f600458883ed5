import { Component, signal } from '@angular/core';
import { TickBoxComponent } from '../inline/tick-box.component';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes a tick, which is the whole answer. */
@Component({
  selector: 'app-checkbox-answer',
  imports: [AnswerFrameComponent, TickBoxComponent],
  template: `
    <app-answer-frame [disableSave]="false" (closeQuestion)="dismiss()" (saveChanges)="update()">
      <app-tick-box
        [isTicked]="isChecked()"
        [text]="field.question.prompt || field.questionText"
        [label]="field.questionText"
        (toggled)="toggle()"
      />
    </app-answer-frame>
  `,
  styles: `
    app-tick-box {
      --lines: none;

      flex: none;
      padding: 12px 16px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
  `,
})
export class CheckboxAnswerComponent extends AnswerCommonComponent {
  protected readonly isChecked = signal(!!Number(this.field.fieldData));

  protected toggle(): void {
    if (this.field.readOnly) return;
    this.isChecked.update(isChecked => !isChecked);
    this.update();
  }

  protected update(): void {
    this.save(Number(this.isChecked()));
  }
}
