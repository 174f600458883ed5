import { inject, Injectable } from '@angular/core';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import { Modals } from '../../services/modals';
import { UserModel } from '../../signin/user';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { WorkflowActions } from '../../workflow/workflow-actions';
import type { FormInstance } from '../engine/form';
import { FormOpening } from '../engine/form-opening';

/** Open only to who wrote them, and to those who may see what others saved. */
export const PRIVATE_CATEGORIES = ['Incidents', 'Troubleshooting', 'Training', 'Check In'];

/** Opens a filled-in form of a list, or the workflow that holds it. */
@Injectable({ providedIn: 'root' })
export class OpenSavedForm {
  private readonly appActions = inject(AppActions);
  private readonly formOpening = inject(FormOpening);
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);

  async open(instance: FormInstance, previousPage = 'saved-form-instance-list'): Promise<void> {
    if (!instance.workflowContainerId) {
      return this.openForm(instance, previousPage, { showDuplicationButton: true });
    }
    this.appActions.setPreviousPage(previousPage);
    this.workflowActions.retrieveAndSelectWorkflowContainer(
      instance.workflowContainerId,
      instance.formInstanceId ?? undefined,
      instance.formId,
      true,
    );
  }

  /** The form itself, also where a workflow holds it. */
  async openForm(
    instance: FormInstance,
    previousPage: string,
    state?: { showDuplicationButton: boolean },
  ): Promise<void> {
    if (await this.mayOpen(instance)) await this.show(instance, previousPage, state);
  }

  /** For whoever may see the form. */
  async show(instance: FormInstance, previousPage: string, state?: { showDuplicationButton: boolean }): Promise<void> {
    this.appActions.showLoading();
    await this.formOpening.open(instance, {
      // a long list has brought none
      forceFormInstanceLoad: !instance.answers && !instance.isSavedOffline,
      previousPage,
      navigation: { state },
    });
  }

  async mayOpen(
    instance: Pick<Partial<FormInstance>, 'createdByStaffId' | 'formCategory' | 'isComplete' | 'lastModifiedByStaffId'>,
  ): Promise<boolean> {
    return this.maySee(
      instance.formCategory,
      staff => isTheirs(instance, staff) || UserModel.determineFeatureAccess(staff).viewOtherUsersSavedForms,
    );
  }

  /** Asks who wants to see forms of a private category; whoever may not is told so. */
  async maySee(formCategory: string | null | undefined, isAllowed: (staff: Staff) => boolean): Promise<boolean> {
    if (!PRIVATE_CATEGORIES.some(category => formCategory?.includes(category))) return true;
    const state = this.store.getState();
    const staff = await StaffModel.getStaffPinAuthorise(
      editionOf(state) === 'ostrel',
      this.modals,
      state.staffState.staffList,
      state.userState.user?.staffId,
    );
    if (!staff) return false;
    if (isAllowed(staff)) return true;
    this.appActions.showAlertMessage("Sorry, you don't have access to view the page.", 'Access Denied');
    return false;
  }
}

/** A finished form belongs to whoever signed it last; one to go on with also to who began it, or to nobody yet. */
function isTheirs(
  { createdByStaffId, isComplete, lastModifiedByStaffId }: Partial<FormInstance>,
  { staffId }: Staff,
): boolean {
  if (isComplete) return (lastModifiedByStaffId || createdByStaffId) === staffId;
  const people = [createdByStaffId, lastModifiedByStaffId].filter(Boolean);
  return !people.length || people.includes(staffId);
}
