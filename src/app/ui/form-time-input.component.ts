import { Component, computed } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import dayjs, { type Dayjs } from 'dayjs';
import { Configuration } from '../store/configuration';
import { MomentInput } from './moment-input';

/** Keeps a time of day as minutes since midnight. */
@Component({
  selector: 'form-time-input',
  imports: [IonButton, IonDatetime, IonIcon, IonModal],
  templateUrl: './moment-input.html',
  styleUrls: ['./form-field.scss', './moment-input.scss', './picker-sheet.scss'],
})
export class FormTimeInputComponent extends MomentInput {
  protected readonly kind = 'time';
  protected readonly icon = 'assets/icon/mdi/schedule.svg';
  protected readonly pickerFormat = 'YYYY-MM-DDTHH:mm:ss.SSS';
  protected readonly fieldText = computed(() => this.shown()?.format('h:mm A') ?? 'No time selected');
  protected readonly sheetText = this.fieldText;

  /** An empty field starts at the present time. */
  protected override openModal(): void {
    super.openModal(this.read(this.control.value) ?? dayjs());
  }

  protected read(value: number | string | null): Dayjs | null {
    const time = value === null ? null : dayWithoutClockChange.minute(Number(value));
    return time?.isValid() ? time : null;
  }

  protected toControlValue(moment: Dayjs): number {
    return convertTimeToMinutesSinceMidnight(moment);
  }
}

/** On the others, some minutes do not exist. */
const dayWithoutClockChange = dayjs('2000-01-01');

const convertTimeToMinutesSinceMidnight = (moment: Dayjs) =>
  moment.hour() * Configuration.MINUTES_PER_HOUR + moment.minute();
