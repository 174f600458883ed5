import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { FormOpening } from '../forms/engine/form-opening';
import { FormService, isDeleted } from '../forms/engine/form-service';
import { findById } from '../forms/engine/instance-identity';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import type { Task } from '../tasks/task';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';

/** Opens the form that a corrective action or a task comes from, with the answer that it is about. */
@Injectable({ providedIn: 'root' })
export class OpenFormBehindAction {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly store = inject(AppStore);

  async openFIFromAction(bulletin: Bulletin | null, task: Task | null): Promise<void> {
    const { id, answerId, actionId } = targetOf(bulletin, task);
    if (!id) return;
    this.appActions.showLoading();
    const { currentPage, formState, networkStatus, userState } = this.store.getState();
    const instance = networkStatus
      ? await firstValueFrom(this.formService.retrieveAndSaveFormInstanceDetail(id)).catch(() => null)
      : findById(formState.formInstances ?? [], id);
    const now = this.store.getState();
    if (now.userState.user?.userId !== userState.user?.userId) return;
    // after a long wait, the user may be at another form, or at this one after the first tap of two
    if (now.currentPage !== currentPage) return void this.appActions.hideLoading();
    if (!instance || isDeleted(instance)) {
      this.appActions.hideLoading();
      const reason = instance
        ? 'This form instance seems to no longer be available'
        : 'This form could not be loaded. Please try again.';
      this.appActions.showAlertMessage(networkStatus ? reason : 'Please connect to internet');
      return;
    }
    if (bulletin?.formInstanceId) this.bulletinActions.selectBulletin(bulletin);
    // also without an answer, since the page may not have read those of a former opening
    const answer = answerId ? instance.answers?.find(answer => answer.answerId === answerId) : null;
    // a record of its own: the former page, which may still close, lets go of what it was handed itself
    this.formService.answerToHighlight = answer ? { ...answer } : null;
    this.formService.relatedActionId = answerId ? actionId : null;
    void this.formOpening.open(instance, { isForAction: true, previousPage: 'corrective-actions' });
  }
}

/** The instance, the answer and the task itself, as far as they are known. */
function targetOf(bulletin: Bulletin | null, task: Task | null) {
  const nothing = { id: null, answerId: null, actionId: null };
  if (bulletin?.formInstanceId) {
    return { id: bulletin.formInstanceId, answerId: bulletin.answerId ?? null, actionId: bulletin.bulletinId };
  }
  if (!task) return nothing;
  const actionId = task.bulletinId ?? null;
  switch (task.parentTypeId) {
    case Configuration.ANSWER_PARENT_TYPE_ID:
      return { id: task.formInstanceId, answerId: task.parentId, actionId };
    case Configuration.FORM_INSTANCE_PARENT_TYPE_ID:
      return { id: task.parentId, answerId: null, actionId };
    default:
      return nothing;
  }
}
