import { inject, Injectable } from '@angular/core';
import type { NewUser, User } from '../signin/user';
import { AppStore } from '../store/app-store';
import type { Staff } from './staff';

@Injectable({ providedIn: 'root' })
export class StaffActions {
  private readonly store = inject(AppStore);

  loadStaffList(orgId: number) {
    return this.store.dispatch({ type: 'STAFF_LIST_LOAD', orgId } as const);
  }

  /** A copy is what the device holds: the server has not said who is on the list now. */
  staffListLoaded(staffList: Staff[], isCopy = false) {
    return { type: 'STAFF_LIST_LOADED', staffList, isCopy } as const;
  }

  staffListLoadError(message: string) {
    return { type: 'STAFF_LIST_LOAD_ERROR', message } as const;
  }

  /** With the person as they were before the changes. */
  addModifyStaff(modifiedStaff: Staff, opened: Staff) {
    return this.store.dispatch({ type: 'STAFF_ADD', modifiedStaff, opened } as const);
  }

  /** Without a record when the server did not answer with one. */
  staffAdded(selectedStaff: Staff | null) {
    return { type: 'STAFF_ADDED', selectedStaff } as const;
  }

  loadStaffDetail(staff: Staff) {
    return this.store.dispatch({ type: 'STAFF_LOAD_DETAIL', staff } as const);
  }

  staffDetailLoaded(staff: Staff | null) {
    return { type: 'STAFF_DETAIL_LOADED', staff } as const;
  }

  createUser(newUser: NewUser) {
    return this.store.dispatch({ type: 'USER_CREATE_NEW_USER', newUser } as const);
  }

  newUserCreated(user: User) {
    return { type: 'USER_NEW_USER_CREATED', user } as const;
  }

  newUserError(message: string) {
    return { type: 'USER_NEW_USER_ERROR', message } as const;
  }

  sendTextMessage(message: string, mobileNumber: string) {
    return this.store.dispatch({ type: 'SEND_TEXT_MESSAGE', message, mobileNumber } as const);
  }

  textMessageSent(response: unknown) {
    return { type: 'TEXT_MESSAGE_SENT', response } as const;
  }

  textMessageSendError(message: string) {
    return { type: 'SEND_TEXT_MESSAGE_ERROR', message } as const;
  }
}
