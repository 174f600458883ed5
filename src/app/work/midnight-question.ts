import { inject, Injectable } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import dayjs from 'dayjs';
import type { FormAndInstance, ScheduledForms } from '../forms/engine/form';
import { mergeInstances } from '../forms/engine/instance-identity';
import { dayJustEnded } from '../forms/engine/past-midnight';
import { getAnswerDateRange, isClosedOn, minutesOfDay, scheduledFormsOn } from '../forms/engine/scheduled-forms';
import { OfflineServiceProvider } from '../services/offline-service';
import { Touches } from '../services/touches';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';

const NOON = 12 * 60;

/** What the user chose for a form that may be meant for the day that has just ended. */
export const DateMismatchChoice = { COMPLETE_FOR_YESTERDAY: 0, LOAD_TODAY: 1, CANCEL: 2, NO_MISMATCH: 3 } as const;
export type DateMismatchChoice = (typeof DateMismatchChoice)[keyof typeof DateMismatchChoice];

/** Asks past midnight whether a form is for the day that has just ended or for the new one. */
@Injectable({ providedIn: 'root' })
export class MidnightQuestion {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly appActions = inject(AppActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);
  private readonly touches = inject(Touches);

  /** When the user last turned to the new day. */
  private whenLeft = 0;

  /** For a free place in a list; the list turns to the day that is chosen. A form opens only for the first and the last choice. */
  async handleNonHistoryModeDateMismatch(
    place: FormAndInstance,
    period: keyof ScheduledForms,
  ): Promise<DateMismatchChoice> {
    const day = dayJustEnded();
    const { currentDate, selectedDate } = this.store.getState();
    if (!day || selectedDate !== currentDate || this.whenLeft >= this.touches.since) {
      return DateMismatchChoice.NO_MISMATCH;
    }
    if (!(await this.isLeftFrom(day, place, period))) return DateMismatchChoice.NO_MISMATCH;
    const choice = await this.showDateMismatchWarning(day);
    if (choice === DateMismatchChoice.COMPLETE_FOR_YESTERDAY) this.appActions.setSelectedDate(day);
    if (choice === DateMismatchChoice.LOAD_TODAY) this.whenLeft = Date.now();
    return choice;
  }

  /**
   * Whether the form was due by then, from noon on or at any time, and nobody has finished it as far as this device knows.
   * A week or a month may go on.
   */
  private async isLeftFrom(
    day: string,
    { form, isPreStartForm }: FormAndInstance,
    period: keyof ScheduledForms,
  ): Promise<boolean> {
    const state = this.store.getState();
    const startOfWeekDay = state.organisationState?.startOfWeekDay;
    const [ended, present] = [day, null].map(date => getAnswerDateRange(date, startOfWeekDay));
    if (ended[`${period}End`] === present[`${period}End`]) return false;
    if (isPreStartForm || minutesOfDay(form.timesOfDay) < NOON || isClosedOn(day, state.organisationState))
      return false;
    // after a restart, the app itself knows only of today
    const kept = (await this.offlineService.getInstances()) ?? [];
    const instances = mergeInstances(kept, state.formState.formInstances ?? []);
    return scheduledFormsOn(day, instances, state)[period].some(
      place =>
        place.form.initialFormId === form.initialFormId &&
        place.form.timesOfDay === form.timesOfDay &&
        !place.isPreStartForm &&
        !place.isComplete,
    );
  }

  private async showDateMismatchWarning(day: string): Promise<DateMismatchChoice> {
    const [ended, today] = [dayjs(day), dayjs()].map(day => day.format('ddd DD MMM'));
    const sheet = await this.actionSheetController.create({
      header: `Wow, you've gone past midnight! \nDo you want to complete the form for ${ended} or View ${today} tasks`,
      buttons: [
        { text: `Complete form for ${ended}`, data: DateMismatchChoice.COMPLETE_FOR_YESTERDAY },
        { text: `View ${today} Tasks`, data: DateMismatchChoice.LOAD_TODAY },
        { text: 'Cancel', role: 'cancel', data: DateMismatchChoice.CANCEL },
      ],
    });
    await sheet.present();
    const { data } = await sheet.onDidDismiss<DateMismatchChoice>();
    return data ?? DateMismatchChoice.CANCEL;
  }
}
