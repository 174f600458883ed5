import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { filter, ignoreElements, tap } from 'rxjs';
import { PopUpService } from '../../services/pop-up-service';
import type { ActionOfType } from '../../store/app-action';
import { AppActions } from '../../store/app-actions';
import { actionsOfType } from '../../store/actions-of-type';
import { AppStore, type Epic } from '../../store/app-store';
import type { FormAndInstance, FormInstance } from '../engine/form';
import { describeOthers } from '../engine/form-merge';

type SavedForm = ActionOfType['FORM_DYNAMIC_FORM_SAVED'];

/** What follows once somebody has signed a form: its approval, the offer to fill it in again, or the way back. */
@Injectable({ providedIn: 'root' })
export class SignedFormEpics {
  private readonly appActions = inject(AppActions);
  private readonly navController = inject(NavController);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  /** Whoever answers a question that a colleague has answered meanwhile learns whose answer stands. */
  readonly tellOfOthers: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_SAVED'),
      tap(saved => this.tell(saved)),
      ignoreElements(),
    );

  /** A quiz stays, to show its score. */
  readonly followUpSignedForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT'),
      tap(() => this.appActions.hideLoading()),
      filter(({ sent }) => sent.form.formPurpose !== 'Quiz'),
      tap(saved => {
        const { sent, formInstance } = saved;
        this.tell(saved);
        // the user has read that it reaches nobody
        if (!formInstance.whenDeleted) {
          const message = `${formInstance.formName} has been saved`;
          void this.popUpService.showToast({ message, position: 'top' }, 3000);
        }
        const open = this.store.getState().formState.selectedFormAndInstance;
        // the user may have left it while it was saved, or changed something that is still to be signed
        if (open?.whenOpened === sent.whenOpened && !open?.hasUnsignedChanges) this.leave(sent, formInstance);
      }),
      ignoreElements(),
    );

  private tell({ sent, formInstance, others }: Pick<SavedForm, 'sent' | 'formInstance' | 'others'>): void {
    const { equipmentState, staffState } = this.store.getState();
    const sources = { equipment: equipmentState.equipment, staff: staffState.staffList };
    const news = others && describeOthers(others, sent.form.questions, sources);
    if (news) this.appActions.showAlertMessage(news, formInstance.formName ?? '');
  }

  private leave(sent: FormAndInstance, saved: FormInstance): void {
    const { form } = sent;
    // what follows the end of a form has followed when a colleague came to it
    const isFinishedHere = saved.isComplete && !saved.isCompletedByOthers;
    const needsApproval = form.approvalTemplate?.isActive && isFinishedHere && !form.isDraft && !saved.whenDeleted;
    if (needsApproval && !saved.isSavedOffline) {
      const state = { formInstanceDetail: saved, selectedForm: form };
      void this.navController.navigateForward('workflow-approval-settings', { replaceUrl: true, state });
      return;
    }
    if (needsApproval) {
      this.appActions.showAlertMessage(
        'When you are online, go to your saved forms page, open this form and save it again.',
        'This form requires approval',
      );
    }
    this.openRepeatFormIfAllowed(sent, saved);
  }

  private openRepeatFormIfAllowed({ form, isComplete: wasComplete }: FormAndInstance, saved: FormInstance): void {
    const { previousPage, workflowContainerState } = this.store.getState();
    const container = workflowContainerState.workflowContainers?.find(
      ({ workflowContainerId }) => workflowContainerId === saved.workflowContainerId,
    );
    const isPartOfAnother = !!container && container.initiatingFormInstanceId !== saved.formInstanceId;
    const isFinishedNow = saved.isComplete && !saved.isCompletedByOthers && !saved.whenDeleted && !wasComplete;
    if (form.repeatForm && form.isAdHoc && !saved.pinnedInstance && isFinishedNow && !isPartOfAnother) {
      const { organisationId, formInstanceId } = saved;
      const state = { organisationId, formId: form.formId, formName: form.name, formInstanceId };
      void this.navController.navigateForward('repeat-form', { replaceUrl: true, state });
    } else {
      void this.navController.navigateBack(previousPage || 'home');
    }
  }
}
