import { Component, computed, input } from '@angular/core';
import { RowIconComponent } from '../../ui/row-icon.component';
import { answerTypeOf } from '../engine/answer-types';
import type { QuestionAndAnswer } from '../engine/form';

/** Stands in the place of an answer until one is given: the question's hint, after a sign of how to answer. */
@Component({
  selector: 'app-empty-answer',
  imports: [RowIconComponent],
  template: `
    <row-icon [name]="icon()" />
    <span>{{ row().prompt }}</span>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      align-items: center;
      gap: 10px;
      min-width: 0;
      color: var(--app-muted);
      font-size: 0.9375rem;
      line-height: 1.25;
    }
    row-icon {
      flex: none;
      font-size: 1.375rem;
      opacity: 0.7;
    }
    /* a button beside it says more */
    :host-context(app-given-answer:not(:only-child)) row-icon {
      display: none;
    }
    span {
      display: -webkit-box;
      overflow: hidden;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class EmptyAnswerComponent {
  readonly row = input.required<QuestionAndAnswer>();

  protected readonly icon = computed(() => answerTypeOf(this.row().answerType).icon);
}
