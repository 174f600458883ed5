import { inject, Injectable } from '@angular/core';
import { StaffModel } from '../people/staff-model';
import { Modals } from '../services/modals';
import { UserModel } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { OpenTask } from '../tasks/open-task';
import { findTask } from '../tasks/task';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import type { ActionChange } from './create-bulletin-action.component';
import { OpenFormBehindAction } from './open-form-behind-action';

/** Leads from a corrective action to its task and to the form that it comes from. */
@Injectable({ providedIn: 'root' })
export class OpenAction {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly modals = inject(Modals);
  private readonly openFormBehindAction = inject(OpenFormBehindAction);
  private readonly openTask = inject(OpenTask);
  private readonly store = inject(AppStore);

  async openAction(action: Bulletin): Promise<void> {
    const { bulletinId } = action;
    if (!bulletinId) {
      this.appActions.showAlertMessage('Cannot open unsaved tasks. Please save the form first.', 'Cannot Open Task');
      return;
    }
    const task = findTask(this.store.getState().tasksState.tasksList, bulletinId);
    const [isAllowed, staffId] = await this.openTask.checkPermissionToOpen(task ?? action);
    if (isAllowed === false) this.refuse();
    if (!isAllowed) return;
    const load = async () => (await import('../tasks/task-details.component')).TaskDetailsComponent;
    await this.modals.open('Task Details', load, { bulletinId, staffId, isModal: true });
  }

  /** Lets the user say how an action stands. One that is known only from its form is shown as it is. */
  async editAction(action: Bulletin, isDummyAction = !action.bulletinId): Promise<void> {
    const load = async () => (await import('./create-bulletin-action.component')).CreateBulletinActionComponent;
    const { unsavedActions } = this.store.getState().bulletinState;
    const unsaved = unsavedActions.find(({ opened }) => !!action.bulletinId && opened.bulletinId === action.bulletinId);
    const { opened, edited } = unsaved ?? { opened: action, edited: action };
    const props = { bulletin: edited, opened: unsaved?.opened, isDummyAction, showLinkToAttachedFI: true };
    const { data: change } = await this.modals.open<ActionChange>('Corrective Action', load, props);
    if (change) this.bulletinActions.updateBulletin({ opened, edited: { ...opened, ...change } });
  }

  async openForm(action: Bulletin): Promise<void> {
    if (action.formInstanceId && (await this.mayOpenForm(action)))
      await this.openFormBehindAction.openFIFromAction(action, null);
  }

  /** In a kitchen that shares its tablet, whoever opens it says who they are. */
  private async mayOpenForm({ staffId }: Bulletin): Promise<boolean> {
    const state = this.store.getState();
    if (editionOf(state) === 'kelvo' || !staffId) return true;
    const { user } = state.userState;
    const staff = await StaffModel.getStaffPinAuthorise(true, this.modals, state.staffState.staffList, user?.staffId);
    if (!staff) return false;
    const isAllowed = UserModel.determineFeatureAccess(staff).viewOtherUsersActions || staff.staffId === staffId;
    if (!isAllowed) this.refuse();
    return isAllowed;
  }

  private refuse(): void {
    this.appActions.showAlertMessage("Sorry, you don't have access to view the page.", 'Access Denied');
  }
}
