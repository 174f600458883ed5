import { inject, Injectable } from '@angular/core';
import { FormActions } from '../forms/engine/form-actions';
import { Overlays } from '../services/overlays';
import { AppStore } from '../store/app-store';

/** Opens the form that a reminder or a message is about. */
@Injectable({ providedIn: 'root' })
export class NotifiedForm {
  private readonly formActions = inject(FormActions);
  private readonly overlays = inject(Overlays);
  private readonly store = inject(AppStore);

  /** With an instance that one, else the form for its time of the day. */
  async open(
    formId: number,
    formInstanceId: number | null | undefined,
    timesOfDay: string | null,
    title: string,
  ): Promise<void> {
    const { currentPage, userState } = this.store.getState();
    const { user } = userState;
    // whoever fills in a form is asked to finish it first, and keeps what is open over it
    if (!user || (currentPage !== 'formPage' && !(await this.overlays.closeAll()))) return;
    if (this.store.getState().userState.user?.userId !== user.userId) return;
    if (formInstanceId) this.formActions.openFormInstanceFromNotification(formInstanceId);
    else this.formActions.openFormFromNotification(formId, timesOfDay, title);
  }
}
