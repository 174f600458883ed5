import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { AwaitedStaff } from '../people/awaited-staff';
import { StaffModel } from '../people/staff-model';
import { Modals } from '../services/modals';
import { UserModel } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import type { Task } from './task';
import { isAssigned, shouldFilterByUserAssignments } from './task-assignment';

/** Leads to a task, for those who may see it. */
@Injectable({ providedIn: 'root' })
export class OpenTask {
  private readonly appActions = inject(AppActions);
  private readonly awaitedStaff = inject(AwaitedStaff);
  private readonly modals = inject(Modals);
  private readonly router = inject(Router);
  private readonly store = inject(AppStore);

  async viewTaskDetails(task: Task): Promise<void> {
    const [isAllowed, staffId] = await this.checkPermissionToOpen(task);
    if (isAllowed) await this.router.navigate(['/taskDetail', task.bulletinId, staffId ?? 0]);
    if (isAllowed === false) {
      this.appActions.showAlertMessage("Sorry, you don't have permission to view this task.", 'Access Denied');
    }
  }

  /** With the staff member who opens the task; null when nobody has said who they are. */
  async checkPermissionToOpen(
    task: Pick<Task, 'assignments'>,
  ): Promise<[isAllowed: boolean | null, staffId: number | null]> {
    const state = this.store.getState();
    const { user, userFeatures } = state.userState;
    const { staffList } = state.staffState;
    if (shouldFilterByUserAssignments(state)) {
      const own = user?.staffId ? staffList?.find(({ staffId }) => staffId === user.staffId) : undefined;
      const isAllowed = userFeatures.fullAccessToTasks || (!!user && isAssigned(task, user, own?.position));
      if (isAllowed || staffList) return [isAllowed, own?.staffId ?? null];
      // it tells in which teams the user is
      this.awaitedStaff.askForPatience();
      return [null, null];
    }
    const staff = await StaffModel.getStaffPinAuthorise(true, this.modals, staffList, user?.staffId);
    if (!staff) return [null, null];
    const isAllowed =
      UserModel.determineFeatureAccess(staff).viewOtherUsersActions || isAssigned(task, staff, staff.position);
    return [isAllowed, isAllowed ? staff.staffId : null];
  }
}
