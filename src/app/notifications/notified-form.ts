import { inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import dayjs from 'dayjs';
import { FormActions } from '../forms/engine/form-actions';
import { Overlays, topOverlay } from '../services/overlays';
import { PopUpService } from '../services/pop-up-service';
import { Touches } from '../services/touches';
import type { User } from '../signin/user';
import { AppStore } from '../store/app-store';

/** Whoever has touched nothing for so long is not typing. */
const TYPING_PAUSE = 60_000;

/** Opens the form that a reminder or a message is about. */
@Injectable({ providedIn: 'root' })
export class NotifiedForm {
  private readonly alertController = inject(AlertController);
  private readonly formActions = inject(FormActions);
  private readonly overlays = inject(Overlays);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly touches = inject(Touches);

  /** Tells the user first, on the day on which it is due. */
  async presentAlert(
    message: string,
    due: number,
    formId: number,
    formInstanceId: number | null | undefined,
    timesOfDay: string | null,
    header: string,
  ): Promise<void> {
    const { user } = this.store.getState().userState;
    // the next digits of a reading would land on the buttons
    while (this.isAnswering()) await new Promise(resolve => setTimeout(resolve, 500));
    const endOfDay = dayjs(due).endOf('day');
    if (!user || !this.isSignedIn(user) || endOfDay.isBefore(dayjs())) return;
    const alert = await this.alertController.create({
      header,
      message,
      buttons: ['Close', { text: 'Open Form', role: 'open' }],
    });
    await alert.present();
    // on a tablet that is never closed, those of a whole weekend would lie on top of each other
    const end = setTimeout(() => void alert.dismiss(), endOfDay.diff());
    const { role } = await alert.onDidDismiss();
    clearTimeout(end);
    if (role === 'open') await this.open(formId, formInstanceId, timesOfDay, header, due);
  }

  /** With an instance that one, else the form for its time of the day on which it is due; without one, for today. */
  async open(
    formId: number,
    formInstanceId: number | null | undefined,
    timesOfDay: string | null,
    title: string,
    due?: number,
  ): Promise<void> {
    const { user } = this.store.getState().userState;
    await this.popUpService.photosHaveCome;
    // whoever fills in a form is asked to finish it first, and keeps what is open over it
    const isFillingIn = this.store.getState().currentPage === 'formPage';
    if (!user || (!isFillingIn && !(await this.overlays.closeAll()))) return;
    if (!this.isSignedIn(user)) return;
    if (formInstanceId) this.formActions.openFormInstanceFromNotification(formInstanceId);
    else this.formActions.openFormFromNotification(formId, timesOfDay, title, due);
  }

  private isAnswering(): boolean {
    const { isEditingForm } = this.store.getState().formState;
    const isTyping = !!isEditingForm && !!topOverlay()?.matches('ion-modal');
    return isTyping && Date.now() - this.touches.last < TYPING_PAUSE;
  }

  private isSignedIn({ userId }: User): boolean {
    return this.store.getState().userState.user?.userId === userId;
  }
}
