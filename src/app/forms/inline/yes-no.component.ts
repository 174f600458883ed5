import { Component, computed, inject } from '@angular/core';
import { EventService } from '../../services/event-service';
import { answerTypeOf } from '../engine/answer-types';
import { CardFrameComponent } from './card-frame.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';
import type { InlineAnswerEdit } from './inline-answer-change';

/** Takes one of two or three choices; one of them may need a reason, for which the answer popup asks. */
@Component({
  selector: 'app-yes-no-component',
  imports: [CardFrameComponent, CommonInlineFooterComponent, GivenAnswerComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()">
      @if (displayCorrectAnswer() || !enableInlineAnswers()) {
        <app-given-answer [row]="questionAndAnswer()" [displayCorrectAnswer]="displayCorrectAnswer()" />
      } @else {
        <div class="choices" role="radiogroup" [attr.aria-label]="questionAndAnswer().questionText">
          @for (choice of choices(); track choice) {
            <button
              type="button"
              role="radio"
              [attr.aria-checked]="questionAndAnswer().answer?.answerText === choice"
              (click)="choose($event, choice)"
            >
              {{ labelOf(choice) }}
            </button>
          }
        </div>
        @if (!isQuizQuestion()) {
          <app-common-inline-footer
            [answer]="questionAndAnswer().answer"
            [formTypeId]="formTypeId()"
            [hideCameraOnSmallDevices]="!!type().reasonChoice && choices().length > 2"
            (changed)="follow($event)"
          />
        }
      }
    </app-card-frame>
  `,
  styleUrl: './choices.scss',
})
export class YesNoComponent extends InlineCard {
  private readonly events = inject(EventService);

  protected readonly type = computed(() => answerTypeOf(this.questionAndAnswer().answerType));
  protected readonly choices = computed(() => this.type().choices ?? []);
  protected readonly labelOf = (choice: string) =>
    choice === 'NA' && !this.type().reasonChoice ? 'N/A' : choice.toUpperCase();

  protected choose(tap: Event, value: string): void {
    this.emitAnswer({ value, attachments: [], openInModal: value === this.type().reasonChoice }, tap);
  }

  protected override announcer(): (data: InlineAnswerEdit) => void {
    const question = this.questionAndAnswer();
    return data => this.events.inlineYesNoAnswerValueChangeEvent.emit({ question, updateData: { data } });
  }
}
