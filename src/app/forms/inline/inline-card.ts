import { computed, Directive, inject, input } from '@angular/core';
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

  protected readonly text = computed(() => this.questionAndAnswer().answer?.answerText ?? undefined);
  protected readonly number = computed(() => this.questionAndAnswer().answer?.answerNumeric ?? undefined);

  /** The tap that made the change does not reach the card below. */
  protected emitAnswer(data: InlineAnswerEdit, tap?: Event): void {
    tap?.stopPropagation();
    this.announcer()(data);
  }

  /** Notes, photos and actions are added to the answer as it is by then. */
  protected async follow(edit: Promise<InlineAnswerEdit | undefined>): Promise<void> {
    const announce = this.announcer();
    const data = await edit;
    if (data) announce(data);
  }

  /** Announces a change to the row that the card shows now, which may be another one by then. */
  protected announcer(): (data: InlineAnswerEdit) => void {
    const question = this.questionAndAnswer();
    return data => this.eventService.inlineDefaultAnswerValueChangeEvent.emit({ question, updateData: { data } });
  }
}
