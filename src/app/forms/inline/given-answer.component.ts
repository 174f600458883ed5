import { Component, computed, input } from '@angular/core';
import { RowIconComponent } from '../../ui/row-icon.component';
import type { QuestionAndAnswer } from '../engine/form';
import { hasDisplayValue } from './card-frame.component';
import { EmptyAnswerComponent } from './empty-answer.component';
import { isAnsweredRight, rightAnswerOf } from './right-answer';

/** The answer as people read it, in a quiz beside the correct one; before it is given, the question's hint. */
@Component({
  selector: 'app-given-answer',
  imports: [EmptyAnswerComponent, RowIconComponent],
  template: `
    @if (isGiven()) {
      <span class="value" [class.wrong]="isMarked() && !isRight()">
        <ng-content />{{ showsText() ? text() : '' }}
      </span>
    } @else {
      <app-empty-answer [row]="row()" />
    }
    @if (isMarked()) {
      @if (isRight()) {
        <row-icon class="right" name="check_circle-fill" role="img" aria-hidden="false" aria-label="Correct" />
      } @else {
        <row-icon class="wrong" name="cancel-fill" role="img" aria-hidden="false" aria-label="Wrong" />
        <span class="correct"
          >Correct Answer:<b>{{ rightAnswer() }}</b></span
        >
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: 1 1 5.5rem;
      align-items: center;
      gap: 10px;
      min-width: 0;
    }
    .value {
      display: -webkit-box;
      overflow: hidden;
      line-height: 1.25;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    .wrong {
      color: var(--app-mandatory);
    }
    .right {
      color: var(--app-answered);
    }
    row-icon {
      flex: none;
      font-size: 1.625rem;
    }
    .correct {
      display: flex;
      flex-direction: column;
      color: var(--app-muted);
      font-size: 0.8125rem;
      line-height: 1rem;
    }
    b {
      color: var(--ion-text-color);
      font-size: 1rem;
      font-weight: 600;
      line-height: 1.25rem;
    }
  `,
})
export class GivenAnswerComponent {
  readonly row = input.required<QuestionAndAnswer>();
  readonly displayCorrectAnswer = input(false);
  /** Off where the card draws the answer itself. */
  readonly showsText = input(true);

  protected readonly isGiven = computed(() => hasDisplayValue(this.row()));
  protected readonly text = computed(() => {
    const { displayValue } = this.row().answer ?? {};
    return Array.isArray(displayValue) ? displayValue.join(', ') : displayValue;
  });
  protected readonly rightAnswer = computed(() => rightAnswerOf(this.row()));
  protected readonly isMarked = computed(() => this.displayCorrectAnswer() && !!this.rightAnswer());
  protected readonly isRight = computed(() => isAnsweredRight(this.row()));
}
