import { Component, computed, input, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModal } from '@ionic/angular/ion-modal';
import { IonRippleEffect } from '@ionic/angular/ion-ripple-effect';
import dayjs from 'dayjs';
import { Configuration } from '../store/configuration';
import { OwnWeekDirective } from './own-week.directive';

const today = () => dayjs().format('YYYY-MM-DD');

/** Shows a moment and lets the user choose another; the page keeps the choice. */
@Component({
  selector: 'app-select-date-time-button',
  imports: [IonButton, IonDatetime, IonIcon, IonModal, IonRippleEffect, OwnWeekDirective],
  template: `
    <button type="button" aria-haspopup="dialog" [disabled]="isDisabled()" (click)="selectDate()">
      <ion-icon src="assets/icon/mdi/calendar_clock.svg" aria-hidden="true" />
      <span>{{ label() }}</span>
      <ion-ripple-effect />
    </button>

    <ion-modal
      aria-label="Select date and time"
      class="sheet-modal-height-to-fix-content"
      [isOpen]="isModalOpen()"
      [breakpoints]="[0, 1]"
      [initialBreakpoint]="1"
      handleBehavior="none"
      [backdropDismiss]="false"
      (didDismiss)="isModalOpen.set(false)"
    >
      <ng-template>
        <div class="sheet ion-content-scroll-host">
          <!-- the clear button, which ours replace, makes room for them over the whole width -->
          <ion-datetime
            #picker
            showClearButton
            locale="en-GB"
            hourCycle="h12"
            presentation="date-time"
            size="cover"
            [readonly]="isDisabled()"
            [min]="minDateRange()"
            [max]="maxDateRange()"
            [value]="pickerStart()"
            (ionChange)="onDateChange($event.detail.value)"
          >
            <footer slot="buttons">
              <ion-button expand="block" fill="outline" (click)="picker.cancel(true)">Cancel</ion-button>
              <ion-button expand="block" (click)="picker.confirm(true)">Ok</ion-button>
            </footer>
          </ion-datetime>
        </div>
      </ng-template>
    </ion-modal>
  `,
  styleUrls: ['./date-button.scss', './picker-sheet.scss'],
})
export class SelectDateTimeButtonComponent {
  readonly iso8601DateTime = input(dayjs().format());
  readonly allowPastDates = input(true);
  readonly allowFutureDates = input(true);
  readonly isDisabled = input(false);
  readonly dateTimeChanged = output<string>();

  protected readonly label = computed(() => dayjs(this.iso8601DateTime()).format('ddd, D MMM YY, hh:mm A'));
  /** The picker reads the digits and no offset. */
  protected readonly pickerStart = computed(() => dayjs(this.iso8601DateTime()).format('YYYY-MM-DDTHH:mm:ss'));
  protected readonly minDateRange = computed(() => (this.allowPastDates() ? undefined : today()));
  protected readonly maxDateRange = computed(() =>
    this.allowFutureDates() ? Configuration.DATE_PICKER_MAX_YEAR : today(),
  );
  protected readonly isModalOpen = signal(false);

  protected selectDate(): void {
    this.isModalOpen.set(true);
  }

  protected onDateChange(value: unknown): void {
    // the picker knows minutes only
    if (!dayjs(value as string).isSame(this.iso8601DateTime(), 'minute')) this.dateTimeChanged.emit(value as string);
  }
}
