import { booleanAttribute, Component, computed, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import dayjs, { type Dayjs } from 'dayjs';
import { MomentInput } from './moment-input';
import { OwnWeekDirective } from './own-week.directive';

/** Keeps a day as the epoch milliseconds of its start on this device's clock. */
@Component({
  selector: 'form-date-input',
  imports: [IonButton, IonDatetime, IonIcon, IonModal, OwnWeekDirective],
  templateUrl: './moment-input.html',
  styleUrls: ['./form-field.scss', './moment-input.scss', './picker-sheet.scss'],
})
export class FormDateInputComponent extends MomentInput {
  /** Keeps the noon of the day: whoever is some time zones away reads the same one. */
  readonly atNoon = input(false, { transform: booleanAttribute });

  protected readonly kind = 'date';
  protected readonly icon = 'assets/icon/mdi/calendar_month.svg';
  protected readonly pickerFormat = 'YYYY-MM-DD';
  protected readonly fieldText = computed(() => this.shown()?.format('DD MMMM YYYY') ?? 'No date selected');
  protected readonly sheetText = computed(() => this.shown()?.format('ddd, D MMMM YYYY') ?? 'No date selected');

  protected read(value: number | string | null): Dayjs | null {
    const day = value ? dayjs(value) : null;
    return day?.isValid() ? day.startOf('day') : null;
  }

  protected toControlValue(moment: Dayjs): number {
    return moment
      .startOf('day')
      .hour(this.atNoon() ? 12 : 0)
      .valueOf();
  }
}
