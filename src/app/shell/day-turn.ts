import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import { NIGHT_END } from '../forms/engine/past-midnight';
import { isEditorOpen, Overlays } from '../services/overlays';
import { Touches } from '../services/touches';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';

const MINUTE = 60_000;
/** Whoever comes back later wants today's list. */
const LONG_REST = 3 * 60 * MINUTE;

/** Turns the lists to the new day at midnight, and back from a day that somebody has looked at. */
@Injectable({ providedIn: 'root' })
export class DayTurn {
  private readonly appActions = inject(AppActions);
  private readonly navController = inject(NavController);
  private readonly overlays = inject(Overlays);
  private readonly store = inject(AppStore);
  private readonly touches = inject(Touches);

  private choiceEnds = 0;
  private whenFormOpened = 0;

  constructor() {
    this.store
      .select(state => state.selectedDate)
      .subscribe(() => {
        const nightEnd = dayjs().startOf('day').hour(NIGHT_END);
        this.choiceEnds = (nightEnd.isAfter(dayjs()) ? nightEnd : nightEnd.add(1, 'day')).valueOf();
      });
    this.store.select(state => state.formState.formsOpened).subscribe(() => (this.whenFormOpened = Date.now()));
    this.store.select(state => state.formState.isEditingForm).subscribe(() => this.turn());
    this.turnInTime();
  }

  /** Nothing moves under an open form, unless it was forgotten. */
  turn(): void {
    const now = Date.now();
    // the tap that closes the form ends the rest, not what has become of the choice
    if (now - this.touches.last >= LONG_REST) this.choiceEnds = now;
    const { currentDate, formState, selectedDate } = this.store.getState();
    if (formState.isEditingForm) return void this.closeForgottenForm();
    const today = dayjs().format('YYYY-MM-DD');
    const isChosen = selectedDate !== currentDate && now < this.choiceEnds;
    if (currentDate !== today) this.appActions.setCurrentDate(today);
    if (selectedDate !== today && !isChosen) this.appActions.setSelectedDate(today);
  }

  /** Whoever finds an empty form of the day before in the morning would fill it in for that day. */
  private async closeForgottenForm(): Promise<void> {
    if (this.isFormForgotten() && (await this.overlays.closeAll())) {
      void this.navController.navigateBack(this.store.getState().previousPage || 'home');
    }
  }

  private isFormForgotten(): boolean {
    const now = Date.now();
    const nightEnd = dayjs().startOf('day').hour(NIGHT_END).valueOf();
    if (now < nightEnd || this.whenFormOpened >= nightEnd || now - this.touches.last < LONG_REST) return false;
    const { isSigning, selectedFormAndInstance: open } = this.store.getState().formState;
    const isBegun = open?.formInstanceId || open?.isSavedOffline || open?.isRegisterCopy || open?.hasUnsignedChanges;
    return !isBegun && !isSigning && !isEditorOpen();
  }

  /** A device that sleeps keeps no time: it is looked at again and again. */
  private turnInTime(): void {
    this.turn();
    const untilMidnight = dayjs().endOf('day').valueOf() + 1 - Date.now();
    setTimeout(() => this.turnInTime(), Math.min(untilMidnight, MINUTE));
  }
}
