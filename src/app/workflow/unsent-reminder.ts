import { inject, Injectable } from '@angular/core';
import { concatMap, debounceTime, filter, ignoreElements, merge, take } from 'rxjs';
import { signedOn } from '../forms/engine/audit-entry';
import type { FormInstance } from '../forms/engine/form';
import { FormService, isDeleted } from '../forms/engine/form-service';
import { OpenSavedForm } from '../forms/screens/open-saved-form';
import { canUpload } from '../forms/waiting/upload-times';
import { NOT_ON_THE_LIST, StaffModel } from '../people/staff-model';
import { Confirmation } from '../services/confirmation';
import { Logger, LogLevel } from '../services/logger';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { replyUnless, workWhileSignedIn } from '../store/while-signed-in';
import { SignedForms, type SignedForm } from './signed-forms';
import { isUnsentIn } from './workflow-container';
import { WorkflowService } from './workflow-service';
import { WorkflowUtil } from './workflow-util';

/** The lists of the first page go before. */
const HEAD_START_MS = 3000;

/**
 * Tells who has signed a form that nobody was asked to approve it: it was signed without a network, or the app was closed
 * over that question.
 */
@Injectable({ providedIn: 'root' })
export class UnsentReminder {
  private readonly confirmation = inject(Confirmation);
  private readonly formService = inject(FormService);
  private readonly openSavedForm = inject(OpenSavedForm);
  private readonly signedForms = inject(SignedForms);
  private readonly store = inject(AppStore);
  private readonly workflowService = inject(WorkflowService);

  /** Once in each run of the app. */
  private readonly told = new Set<number>();

  readonly remind: Epic = action$ =>
    merge(
      this.store.select(canUpload).pipe(debounceTime(HEAD_START_MS), filter(Boolean), take(1)),
      action$.pipe(
        actionsOfType('OFFLINE_UPLOADED'),
        filter(({ numOfList }) => numOfList > 0),
      ),
    ).pipe(
      concatMap(() => this.remindOfAll()),
      ignoreElements(),
    );

  private async remindOfAll(): Promise<void> {
    await workWhileSignedIn(this.store, async signal => {
      for (const form of await this.signedForms.findUnsent()) await this.remindOf(form, signal);
    }).catch(error => Logger.log(LogLevel.WARN, 'unsent-reminder', 'remindOfAll', 'given up', error));
  }

  private async remindOf(signed: SignedForm, signal: AbortSignal): Promise<void> {
    const { formInstanceId, workflowContainerId: id } = signed;
    if (!formInstanceId || !id || this.told.has(formInstanceId)) return;
    // nobody is disturbed over a form, least of all over this one
    await replyUnless(signal, this.store.select(canUpload).pipe(filter(Boolean)));
    const container = await replyUnless(signal, this.workflowService.askForWorkflowContainer(id));
    if (!container || !isUnsentIn(container, signed) || this.isOnShow(id)) return;
    const form = await replyUnless(signal, this.formService.retrieveAndSaveFormInstanceDetail(formInstanceId));
    const signer = form && !isDeleted(form) && this.signerToTell(form);
    if (!signer) return;
    this.told.add(formInstanceId);
    const label = WorkflowUtil.makeWorkflowLabel(container.numberPrefix, container.workflowNumber);
    const whatHappened = `${signer} signed “${container.workflowName}” (${label}), but nobody has been asked to approve it.`;
    const message = `${whatHappened} To send it, open it and save it again.`;
    const isWanted = await this.confirmation.ask('Not sent for approval', message, 'Open', 'Later');
    signal.throwIfAborted();
    if (isWanted) await this.openSavedForm.openForm(form, this.store.getState().currentPage ?? 'home');
  }

  /** The user, or whoever signed by PIN on this device. */
  private signerToTell(instance: FormInstance): string | undefined {
    const { deviceDetails, staffState, userState } = this.store.getState();
    const { lastModifiedByStaffId: staffId } = instance;
    if (staffId && staffId === userState.user?.staffId) return 'You';
    if (!deviceDetails || signedOn(instance) !== deviceDetails.deviceId) return undefined;
    return StaffModel.displayName(staffState.staffList?.find(staff => staff.staffId === staffId)) || NOT_ON_THE_LIST;
  }

  private isOnShow(workflowContainerId: number): boolean {
    const { currentPage, workflowContainerState } = this.store.getState();
    const { loadingWorkflowContainer, selectedWorkflowContainerId } = workflowContainerState;
    const isOpen = loadingWorkflowContainer || currentPage === 'workflow-container';
    return isOpen && selectedWorkflowContainerId === workflowContainerId;
  }
}
