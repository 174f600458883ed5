import { Component, computed } from '@angular/core';
import { isNumericQuestion } from '../engine/form-logic';
import { CardFrameComponent } from './card-frame.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';

/** Shows the answer to a question that is answered in the popup. */
@Component({
  selector: 'app-default-answer',
  imports: [CardFrameComponent, GivenAnswerComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()">
      <app-given-answer
        [row]="questionAndAnswer()"
        [displayCorrectAnswer]="displayCorrectAnswer()"
        [showsText]="!isNumeric()"
      >
        @if (isNumeric()) {
          <b>{{ questionAndAnswer().answer?.displayValue }}</b> {{ questionAndAnswer().answer?.unitSymbol }}
        }
      </app-given-answer>
    </app-card-frame>
  `,
  styles: `
    b {
      font-size: 1.625rem;
      font-weight: 650;
      letter-spacing: -0.01em;
      line-height: 2rem;
      font-variant-numeric: tabular-nums;
    }
  `,
})
export class DefaultAnswerComponent extends InlineCard {
  protected readonly isNumeric = computed(() => isNumericQuestion(this.questionAndAnswer().answerType));
}
