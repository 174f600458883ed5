import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRippleEffect } from '@ionic/angular/ion-ripple-effect';
import { PopUpService } from '../services/pop-up-service';
import { AppStore } from '../store/app-store';
import { type DateRangeKey, type DateRangeSelection, DateRangeService } from './date-range-service';
import { MenuSheet } from './menu-sheet';

/** Shows the period that a list covers, and offers others; the list hands the choice back to it. */
@Component({
  selector: 'app-select-date-range-button',
  imports: [IonIcon, IonRippleEffect],
  template: `
    <button type="button" aria-haspopup="dialog" [class.minimal]="minimal()" (click)="openMenu($event)">
      <ion-icon src="assets/icon/mdi/calendar_month.svg" aria-hidden="true" />
      <span>{{ label() }}</span>
      <ion-icon class="arrow" src="assets/icon/mdi/keyboard_arrow_down.svg" aria-hidden="true" />
      @if (!minimal()) {
        <ion-ripple-effect />
      }
    </button>
  `,
  styleUrl: './date-button.scss',
  styles: `
    button:not(.minimal) {
      min-width: 250px;
    }
    button.minimal > span {
      line-height: 1.25;
      white-space: normal;
    }
  `,
})
export class SelectDateRangeButtonComponent {
  private readonly dateRangeService = inject(DateRangeService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly store = inject(AppStore);

  readonly label = input('Last 7 days');
  readonly selectedRange = input<DateRangeKey>('last7');
  /** Without a frame, for a row that has one. */
  readonly minimal = input(false);
  readonly dateRangeChange = output<DateRangeSelection>();

  async openMenu(tap: Event): Promise<void> {
    tap.stopPropagation();
    const { selectedDate, organisationState } = this.store.getState();
    const items = this.dateRangeService.buildItems(
      selectedDate ?? undefined,
      this.selectedRange(),
      organisationState?.startOfWeekDay,
    );
    const options = { canDismiss: PopUpService.preventSwipeDismiss, handle: false };
    const chosen = await this.menuSheet.choose('Select date range', items, options);
    if (chosen) this.dateRangeChange.emit(chosen.value);
  }
}
