import { inject, Injectable } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import dayjs from 'dayjs';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';

/** What the user chose for a form whose day has ended while the app stayed open. */
export const DateMismatchChoice = { COMPLETE_FOR_YESTERDAY: 0, LOAD_TODAY: 1, CANCEL: 2, NO_MISMATCH: 3 } as const;
export type DateMismatchChoice = (typeof DateMismatchChoice)[keyof typeof DateMismatchChoice];

/** Asks past midnight whether a form is for the day on show or for the new one. */
@Injectable({ providedIn: 'root' })
export class MidnightQuestion {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly appActions = inject(AppActions);
  private readonly store = inject(AppStore);

  /** A form opens only for the first and the last choice, and then for the selected day. */
  async handleNonHistoryModeDateMismatch(): Promise<DateMismatchChoice> {
    const { currentDate, selectedDate } = this.store.getState();
    const today = dayjs().format('YYYY-MM-DD');
    if (!selectedDate || selectedDate !== currentDate || selectedDate === today) return DateMismatchChoice.NO_MISMATCH;
    const choice = await this.showDateMismatchWarning();
    if (choice !== DateMismatchChoice.CANCEL) {
      this.appActions.setSelectedDate(choice === DateMismatchChoice.LOAD_TODAY ? today : selectedDate);
      this.appActions.setCurrentDate(today);
    }
    return choice;
  }

  private async showDateMismatchWarning(): Promise<DateMismatchChoice> {
    const [selected, today] = [dayjs(this.store.getState().selectedDate), dayjs()].map(day => day.format('ddd DD MMM'));
    const sheet = await this.actionSheetController.create({
      header: `Wow, you've gone past midnight! \nDo you want to complete the form for ${selected} or View ${today} tasks`,
      buttons: [
        { text: `Complete form for ${selected}`, data: DateMismatchChoice.COMPLETE_FOR_YESTERDAY },
        { text: `View ${today} Tasks`, data: DateMismatchChoice.LOAD_TODAY },
        { text: 'Cancel', role: 'cancel', data: DateMismatchChoice.CANCEL },
      ],
    });
    await sheet.present();
    const { data } = await sheet.onDidDismiss<DateMismatchChoice>();
    return data ?? DateMismatchChoice.CANCEL;
  }
}
