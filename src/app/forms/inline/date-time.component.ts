import { Component, computed, inject, input } from '@angular/core';
import dayjs from 'dayjs';
import { EventService } from '../../services/event-service';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { dayToAnswer, momentNow, storedMoment } from '../engine/automatic-answers';
import { dateTypeRule } from '../engine/date-type-rule';
import { convertEpochToDisplayStr } from '../engine/display-values';
import { createNewAnswer } from '../engine/form-logic';
import { momentOfTime } from '../engine/past-midnight';
import { CardFrameComponent } from './card-frame.component';
import { GivenAnswerComponent } from './given-answer.component';
import { InlineCard } from './inline-card';

/** By the device's weekday, from Sunday. */
export const DAY_COLOURS = ['black', 'blue', 'gold', 'red', 'saddlebrown', 'green', 'orange'];

/** Shows a date or a time, and takes those that are near with one tap. */
@Component({
  selector: 'app-date-time',
  imports: [CardFrameComponent, GivenAnswerComponent],
  template: `
    <app-card-frame [row]="questionAndAnswer()" [active]="active()" [answered]="!!questionAndAnswer().answer">
      @if (questionAndAnswer().answer?.displayValue; as value) {
        <span class="moment">
          @if (isDate() && showColourCodedDate()) {
            <i [style.background]="dayColour()"></i>
          }
          {{ value }}
          @if (isDate() && questionAndAnswer().answer?.unitSymbol; as symbol) {
            <small>({{ symbol }})</small>
          }
          @if (questionAndAnswer().answer?.useSystemTime) {
            <small>(Auto)</small>
          }
        </span>
      } @else {
        <app-given-answer [row]="questionAndAnswer()" />
      }
      @if (enableInlineAnswers() && buttons().length) {
        <div class="quick">
          @for (button of buttons(); track button.label) {
            <button type="button" [class]="'from-' + button.place" (click)="choose($event, button.amount)">
              {{ button.label }}
            </button>
          }
        </div>
      }
    </app-card-frame>
  `,
  styleUrl: './date-time.component.scss',
})
export class DateTimeComponent extends InlineCard {
  private readonly events = inject(EventService);
  private readonly store = inject(AppStore);

  readonly showColourCodedDate = input(false);

  private readonly dateTypeOptions = this.store.selectSignal(state => state.globalConstant?.dateTypeOptions);
  protected readonly isDate = computed(() => this.questionAndAnswer().answerType === Configuration.DATE_ANSWER_TYPE);
  protected readonly dayColour = computed(() => {
    const moment = this.questionAndAnswer().answer?.answerNumeric;
    return moment ? DAY_COLOURS[dayjs(moment).day()] : 'none';
  });
  /** From left to right; the last ones go first where there is no room. */
  protected readonly buttons = computed(() => {
    const { answerType } = this.questionAndAnswer();
    if (answerType === Configuration.TIME_ANSWER_TYPE) {
      return [0, 2, 4, 6].map((amount, place) => ({ amount, place, label: amount ? `+${amount}H` : 'NOW' }));
    }
    if (!this.isDate()) return [];
    const { isFutureAllowed, isTodayAllowed } = dateTypeRule(this.questionAndAnswer(), this.dateType().unitSymbol);
    if (!isFutureAllowed) return [];
    return [0, 1, 2, 3, 4, 5, 6, 7]
      .filter(amount => amount || isTodayAllowed)
      .map(amount => ({ amount, place: amount, label: amount ? `+${amount}d` : 'Today' }));
  });

  /** The answer's own, else the first of the server's list. */
  private readonly dateType = computed(() => {
    const { answer, unitsRequired } = this.questionAndAnswer();
    if (answer?.unitName && answer.unitSymbol) return { unitName: answer.unitName, unitSymbol: answer.unitSymbol };
    const [unitName = '', unitSymbol = ''] = this.dateTypeOptions()?.split(',')[0].split('|') ?? [];
    return unitsRequired ? { unitName, unitSymbol } : { unitName: '', unitSymbol: '' };
  });

  protected choose(tap: Event, amount: number): void {
    tap.stopPropagation();
    const row = this.questionAndAnswer();
    const state = this.store.getState();
    const { selectedFormAndInstance: open } = state.formState;
    const now = momentNow(row.answerType, dayToAnswer(state, open));
    // a time past midnight is an early hour of the same day, unless somebody is to be reminded of it
    const time = now.hour((now.hour() + amount) % 24);
    const moment = this.isDate() ? now.add(amount, 'day') : momentOfTime(time, row, open?.answerDate, now);
    const answerNumeric = storedMoment(row.answerType, moment);
    const question = {
      ...row,
      answer: {
        ...(row.answer ?? createNewAnswer(row)),
        ...(this.isDate() && this.dateType()),
        answerNumeric,
        displayValue: convertEpochToDisplayStr(row.answerType, answerNumeric),
        useSystemTime: false,
      },
    };
    this.events.inlineDateTimeAnswerValueChangeEvent.emit({ question });
  }
}
