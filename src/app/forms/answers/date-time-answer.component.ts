import { Component, signal } from '@angular/core';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import dayjs from 'dayjs';
import { Configuration } from '../../store/configuration';
import { OwnWeekDirective } from '../../ui/own-week.directive';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes a day with a time. */
@Component({
  selector: 'app-date-time-answer',
  imports: [AnswerFrameComponent, IonDatetime, OwnWeekDirective],
  template: `
    <app-answer-frame
      [disableSave]="!!field.fieldData && !hasChanged()"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <p class="moment">{{ opening.format('ddd, D MMM YY, hh:mm A') }}</p>
      <ion-datetime
        class="calendar"
        locale="en-GB"
        hourCycle="h12"
        presentation="date-time"
        size="cover"
        [readonly]="field.readOnly"
        [max]="maxYear"
        [value]="pickerStart"
        (ionChange)="pick($event.detail.value)"
      />
    </app-answer-frame>
  `,
  styleUrl: './moment-answer.scss',
})
export class DateTimeAnswerComponent extends AnswerCommonComponent {
  protected readonly maxYear = Configuration.DATE_PICKER_MAX_YEAR;
  protected readonly opening = dayjs(Number(this.field.fieldData) || undefined);
  protected readonly selected = signal(this.opening);
  /** The picker reads the digits and no offset. */
  protected readonly pickerStart = this.opening.format('YYYY-MM-DDTHH:mm:ss');

  protected pick(reported: unknown): void {
    const moment = dayjs(reported as string);
    if (!reported || !moment.isValid()) return;
    this.selected.set(moment);
    this.hasChanged.set(true);
  }

  protected update(): void {
    this.save(this.selected().valueOf());
  }
}
