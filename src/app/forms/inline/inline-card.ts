import { Directive, inject, input } from '@angular/core';
import { EventService } from '../../services/event-service';
import type { QuestionAndAnswer } from '../engine/form';
import type { InlineAnswerEdit } from './inline-answer-change';

/**
 * What the cards of the question list have in common. A card shows its row and keeps nothing of its own, since it is
 * taken for other rows while the list scrolls; what the user changes on it, it announces, and the form page saves it.
 */
@Directive()
export abstract class InlineCard {
  private readonly eventService = inject(EventService);

  readonly questionAndAnswer = input.required<QuestionAndAnswer>();
  readonly active = input(false);
  /** Answers can be given on the card; else it only shows them. */
  readonly enableInlineAnswers = input(false);
  /** A quiz in review: the correct answers are shown. */
  readonly displayCorrectAnswer = input(false);
  readonly isQuizQuestion = input(false);
  readonly formTypeId = input<number | null>();

  /** The change keeps the row's card from taking the tap that made it. */
  protected emitAnswer(data: InlineAnswerEdit, tap?: Event): void {
    tap?.stopPropagation();
    this.eventService.inlineDefaultAnswerValueChangeEvent.emit({
      question: this.questionAndAnswer(),
      updateData: { data },
    });
  }
}
