import { Component, signal } from '@angular/core';
import dayjs from 'dayjs';
import { momentOfTime } from '../engine/past-midnight';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { ClockTimePickerComponent, type TimeOfDay } from './clock-time-picker.component';

/** Takes a time of the present day. */
@Component({
  selector: 'app-time-answer',
  imports: [AnswerFrameComponent, ClockTimePickerComponent],
  template: `
    <app-answer-frame
      [disableSave]="!!field.fieldData && !hasChanged()"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      @if (field.readOnly) {
        <p class="moment">{{ selected().format('h:mm A') }}</p>
      } @else {
        <app-clock-time-picker [time]="start" (timeChanged)="choose($event)" />
      }
    </app-answer-frame>
  `,
  styleUrl: './moment-answer.scss',
})
export class TimeAnswerComponent extends AnswerCommonComponent {
  protected readonly selected = signal(dayjs(Number(this.field.fieldData) || undefined));
  protected readonly start = { hour: this.selected().hour(), minute: this.selected().minute() };

  protected choose({ hour, minute }: TimeOfDay): void {
    const { answerDate, question } = this.field;
    this.selected.set(momentOfTime(dayjs().hour(hour).minute(minute), question, answerDate));
    this.hasChanged.set(true);
  }

  protected update(): void {
    this.save(this.selected().valueOf());
  }
}
