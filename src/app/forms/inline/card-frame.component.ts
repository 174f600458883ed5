import { Component, computed, input } from '@angular/core';
import type { QuestionAndAnswer } from '../engine/form';
import { isAnswered } from '../engine/form-and-instance';
import { CommonInlineHeaderComponent } from './common-inline-header.component';

/** The frame of every card in the question list: of one height, with the question above and the answer in one row below. */
@Component({
  selector: 'app-card-frame',
  imports: [CommonInlineHeaderComponent],
  template: `
    <app-common-inline-header
      [questionText]="questionText() ?? row().questionText"
      [isMandatory]="!!row().isMandatory"
      [answer]="row().answer"
    />
    <div class="row">
      <ng-content />
      <!-- its place is free before whoever answers is known: what stands beside it must not move under a thumb -->
      @if (row().answer; as answer) {
        <span class="chip" [class.empty]="!answer.staffInitials">{{ answer.staffInitials }}</span>
      }
    </div>
  `,
  styleUrl: './card-frame.component.scss',
  host: {
    '[class.active]': 'active()',
    '[class.highlight]': 'highlight()',
    '[class.mandatory]': 'row().isMandatory && !isDone()',
    '[class.done]': 'isDone()',
    '[class.answered]': 'isAnswered()',
  },
})
export class CardFrameComponent {
  readonly row = input.required<QuestionAndAnswer>();
  readonly active = input(false);
  readonly highlight = input(false);
  /** In place of the row's own. */
  readonly questionText = input<string>();
  /** Where a card has its own test of whether the question is answered. */
  readonly answered = input<boolean>();

  protected readonly isDone = computed(() => isAnswered(this.row()));
  protected readonly isAnswered = computed(() => this.isDone() && (this.answered() ?? hasDisplayValue(this.row())));
}

/** Something to show: also 0, but no empty text. */
export const hasDisplayValue = ({ answer }: QuestionAndAnswer): boolean =>
  !!answer?.displayValue || answer?.displayValue === 0;
