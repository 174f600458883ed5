import { Component, computed, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup } from '@angular/forms';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import dayjs from 'dayjs';
import { Configuration } from '../../store/configuration';
import { FormListInputComponent } from '../../ui/form-list-input.component';
import { OwnWeekDirective } from '../../ui/own-week.directive';
import { dateTypeRule } from '../engine/date-type-rule';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes a day, and with it what kind of date it is, which may bound the days to choose from. */
@Component({
  selector: 'app-date-answer',
  imports: [AnswerFrameComponent, FormListInputComponent, IonDatetime, OwnWeekDirective],
  template: `
    <app-answer-frame
      [disableSave]="!date() || (!!field.fieldData && !hasChanged())"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <p class="moment" aria-live="polite">{{ date()?.format('ddd, D MMM YY') ?? 'No date selected' }}</p>
      <ion-datetime
        class="calendar"
        locale="en-GB"
        presentation="date"
        size="cover"
        [readonly]="field.readOnly"
        [min]="bounds().lowest?.format('YYYY-MM-DD')"
        [max]="bounds().highest?.format('YYYY-MM-DD') ?? maxYear"
        [value]="date()?.format('YYYY-MM-DD')"
        (ionChange)="pick($event.detail.value)"
      />
      @if (dateTypes.length) {
        <form-list-input
          label="Select Date Type"
          inputId="dateType"
          controlName="unitSymbol"
          [formGroup]="form"
          [options]="dateTypes"
        />
      }
    </app-answer-frame>
  `,
  styleUrl: './moment-answer.scss',
})
export class DateAnswerComponent extends AnswerCommonComponent {
  protected readonly maxYear = Configuration.DATE_PICKER_MAX_YEAR;
  private readonly units = this.field.question.unitsRequired ? this.field.unitValues : [];
  protected readonly dateTypes = this.units.map(({ unitName, unitSymbol }) => ({
    value: unitSymbol,
    label: `${unitSymbol} (${unitName})`,
  }));
  private readonly unitSymbol = new FormControl({ value: this.storedSymbol(), disabled: this.field.readOnly });
  protected readonly form = new FormGroup({ unitSymbol: this.unitSymbol });
  private readonly chosenSymbol = toSignal(this.unitSymbol.valueChanges, { initialValue: this.unitSymbol.value });

  private readonly answerDate = dayjs(Number(this.field.answerDate) || undefined);
  // whoever is some time zones away reads the same day
  private readonly picked = signal(dayjs(Number(this.field.fieldData) || this.answerDate.hour(12)));
  /** The days that the date type allows, seen from the day of the form. */
  protected readonly bounds = computed(() => {
    const { isFutureAllowed, isTodayAllowed, isPastAllowed } = dateTypeRule(this.field.question, this.chosenSymbol());
    // a rule that only a newer app knows bounds nothing
    if (!isFutureAllowed && !isPastAllowed) return { lowest: null, highest: null };
    return {
      lowest: isPastAllowed ? null : this.answerDate.add(isTodayAllowed ? 0 : 1, 'day'),
      highest: isFutureAllowed ? null : this.answerDate.subtract(isTodayAllowed ? 0 : 1, 'day'),
    };
  });
  protected readonly date = computed(() => {
    const { lowest, highest } = this.bounds();
    const date = this.picked();
    return date.isBefore(lowest, 'day') || date.isAfter(highest, 'day') ? null : date;
  });

  constructor() {
    super();
    this.unitSymbol.valueChanges.subscribe(() => this.hasChanged.set(true));
  }

  protected pick(reported: unknown): void {
    const date = dayjs(reported as string);
    if (!reported || !date.isValid()) return;
    this.picked.set(date.hour(12));
    this.hasChanged.set(true);
  }

  protected update(): void {
    const unit = this.units.find(({ unitSymbol }) => unitSymbol === this.chosenSymbol());
    const date = this.date();
    if (date) this.save(date.valueOf(), { unitSymbol: unit?.unitSymbol ?? '', unitName: unit?.unitName ?? '' });
  }

  private storedSymbol(): string {
    const { unitSymbol } = this.field;
    const unit = this.units.find(other => other.unitSymbol === unitSymbol) ?? this.units.at(0);
    return unit?.unitSymbol ?? '';
  }
}
