import { Component, computed, inject } from '@angular/core';
import { EventService } from '../../services/event-service';
import { Configuration } from '../../store/configuration';
import { CardFrameComponent } from './card-frame.component';
import { CommonInlineFooterComponent } from './common-inline-footer.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';
import type { InlineAnswerEdit } from './inline-answer-change';

type Choice = [label: string, value: string];

const YES: Choice = ['YES', 'Yes'];
const NO: Choice = ['NO', 'No'];
const NA: Choice = ['N/A', 'NA'];

/** The choices of each type, and the value that needs a reason. */
const CHOICES: Record<string, { choices: Choice[]; reason?: string }> = {
  [Configuration.YES_NO_ANSWER_TYPE]: { choices: [YES, NO] },
  [Configuration.YES_NO_NA_ANSWER_TYPE]: { choices: [YES, NO, NA] },
  [Configuration.OK_NA_ANSWER_TYPE]: { choices: [['OK', 'OK'], NA] },
  [Configuration.YES_NO_REASON_ANSWER_TYPE]: { choices: [YES, NO], reason: 'No' },
  [Configuration.NO_YES_REASON_ANSWER_TYPE]: { choices: [NO, YES], reason: 'Yes' },
  [Configuration.NA_YES_NO_REASON_ANSWER_TYPE]: { choices: [['NA', 'NA'], YES, NO], reason: 'No' },
  [Configuration.NA_NO_YES_REASON_ANSWER_TYPE]: { choices: [['NA', 'NA'], NO, YES], reason: 'Yes' },
};

/** Takes one of two or three choices; one of them may need a reason, for which the answer popup asks. */
@Component({
  selector: 'app-yes-no-component',
  imports: [CardFrameComponent, CommonInlineFooterComponent, GivenAnswerComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()" (click)="openPopup()">
      @if (displayCorrectAnswer() || !enableInlineAnswers()) {
        <app-given-answer [row]="questionAndAnswer()" [displayCorrectAnswer]="displayCorrectAnswer()" />
      } @else {
        <div class="choices" role="radiogroup" [attr.aria-label]="questionAndAnswer().questionText">
          @for (choice of choices(); track choice[1]) {
            <button
              type="button"
              role="radio"
              [attr.aria-checked]="questionAndAnswer().answer?.answerText === choice[1]"
              (click)="choose($event, choice[1])"
            >
              {{ choice[0] }}
            </button>
          }
        </div>
        @if (!isQuizQuestion()) {
          <app-common-inline-footer
            [answer]="questionAndAnswer().answer"
            [formTypeId]="formTypeId()"
            [hideCameraOnSmallDevices]="!!type().reason && choices().length > 2"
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

  protected readonly type = computed(() => CHOICES[this.questionAndAnswer().answerType]);
  protected readonly choices = computed(() => this.type().choices);

  protected choose(tap: Event, value: string): void {
    tap.stopPropagation();
    this.announce({ value, attachments: [], openInModal: value === this.type().reason });
  }

  protected openPopup(): void {
    this.announce({ openInModal: true });
  }

  private announce(data: InlineAnswerEdit): void {
    this.announcer()(data);
  }

  protected override announcer(): (data: InlineAnswerEdit) => void {
    const question = this.questionAndAnswer();
    return data => this.events.inlineYesNoAnswerValueChangeEvent.emit({ question, updateData: { data } });
  }
}
