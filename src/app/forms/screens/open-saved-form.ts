import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import { Modals } from '../../services/modals';
import { UserModel } from '../../signin/user';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { WorkflowActions } from '../../workflow/workflow-actions';
import type { Answer, FormInstance } from '../engine/form';
import { isPrivate } from '../engine/form-logic';
import { FormOpening } from '../engine/form-opening';
import { FormService, isDeleted } from '../engine/form-service';

const SAVED_FORMS = 'saved-form-instance-list';

/** Opens a filled-in form of a list, or the workflow that holds it. */
@Injectable({ providedIn: 'root' })
export class OpenSavedForm {
  private readonly appActions = inject(AppActions);
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly modals = inject(Modals);
  private readonly router = inject(Router);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);

  private isAsking = false;

  async open(listed: FormInstance, previousPage = SAVED_FORMS): Promise<void> {
    const instance = listed.workflowContainerId ? listed : await this.renew(listed);
    if (!instance?.workflowContainerId) return this.fillIn(instance, previousPage);
    this.appActions.setPreviousPage(previousPage);
    this.workflowActions.retrieveAndSelectWorkflowContainer(
      instance.workflowContainerId,
      instance.formInstanceId ?? undefined,
      instance.formId,
      true,
    );
  }

  /** The form itself, also where a workflow holds it. */
  async openForm(listed: FormInstance, previousPage: string): Promise<void> {
    await this.fillIn(await this.renew(listed), previousPage);
  }

  /** For whoever may see the form, of which the page may show one answer alone. */
  async show(listed: FormInstance, previousPage: string, answer?: Answer | null): Promise<void> {
    const instance = await this.renew(listed);
    if (!instance) return;
    // a record of its own, told apart from what the former form page was handed
    this.formService.selectedRepeatedAnswer = answer ? { ...answer } : null;
    await this.openAs(instance, previousPage);
  }

  private async fillIn(instance: FormInstance | undefined, previousPage: string): Promise<void> {
    if (instance && (await this.mayOpen(instance))) await this.openAs(instance, previousPage);
  }

  private async openAs(instance: FormInstance, previousPage: string): Promise<void> {
    this.appActions.showLoading();
    await this.formOpening.open(instance, {
      // a long list has brought none
      forceFormInstanceLoad: !instance.answers && !instance.isSavedOffline,
      previousPage,
      navigation: { state: { showDuplicationButton: previousPage === SAVED_FORMS } },
    });
  }

  /**
   * As the server has it now: others may have finished it since it was listed. Nothing when it is gone, or the user has
   * gone on meanwhile.
   */
  private async renew(listed: FormInstance): Promise<FormInstance | undefined> {
    if (this.isAsking) return undefined;
    if (!this.store.getState().networkStatus || !listed.formInstanceId || listed.isSavedOffline) return listed;
    this.isAsking = true;
    const { url } = this.router;
    this.appActions.showLoading();
    const latest$ = this.formService.retrieveAndSaveFormInstanceDetail(listed.formInstanceId);
    const latest = await firstValueFrom(latest$).catch(() => null);
    this.isAsking = false;
    this.appActions.hideLoading();
    if (this.router.url !== url) return undefined;
    if (!latest || !isDeleted(latest)) return latest ?? listed;
    this.appActions.showAlertMessage('This form instance seems to no longer be available');
    return undefined;
  }

  async mayOpen(
    instance: Pick<Partial<FormInstance>, 'createdByStaffId' | 'formCategory' | 'isComplete' | 'lastModifiedByStaffId'>,
  ): Promise<boolean> {
    return this.maySee(
      instance.formCategory,
      staff => isTheirs(instance, staff) || UserModel.determineFeatureAccess(staff).viewOtherUsersSavedForms,
    );
  }

  /** The same for a report, which shows what all have written. */
  mayOpenReport(formCategory: string | null | undefined, signer?: Staff | null): Promise<boolean> {
    return this.maySee(formCategory, staff => UserModel.determineFeatureAccess(staff).viewIncidentFormInstance, signer);
  }

  /** Asks who wants to see forms of a private category, unless somebody has just signed; whoever may not is told so. */
  private async maySee(
    formCategory: string | null | undefined,
    isAllowed: (staff: Staff) => boolean,
    signer?: Staff | null,
  ): Promise<boolean> {
    if (!isPrivate({ formCategory })) return true;
    const state = this.store.getState();
    const staff =
      signer ??
      (await StaffModel.getStaffPinAuthorise(
        editionOf(state) === 'ostrel',
        this.modals,
        state.staffState.staffList,
        state.userState.user?.staffId,
      ));
    if (!staff) return false;
    if (isAllowed(staff)) return true;
    this.appActions.showAlertMessage("Sorry, you don't have access to view the page.", 'Access Denied');
    return false;
  }
}

/** A finished form belongs to whoever signed it last; one to go on with also to who began it, or to all until that is known. */
function isTheirs(
  { createdByStaffId, isComplete, lastModifiedByStaffId }: Partial<FormInstance>,
  { staffId }: Staff,
): boolean {
  if (isComplete) return (lastModifiedByStaffId || createdByStaffId) === staffId;
  return !createdByStaffId || [createdByStaffId, lastModifiedByStaffId].includes(staffId);
}
