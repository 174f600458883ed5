import { inject, Injectable } from '@angular/core';
import type { CloudUser } from '../services/identity-service';
import { AppStore } from '../store/app-store';
import type { User } from './user';

/** Every step of signing in and out. */
@Injectable({ providedIn: 'root' })
export class LoginActions {
  private readonly store = inject(AppStore);

  firebaseLogin(email: string, password: string) {
    return this.store.dispatch({ type: 'USER_FIREBASE_LOGIN', email, password } as const);
  }

  firebaseLoggedIn(firebaseUser: CloudUser) {
    return this.store.dispatch(this.firebaseLoggedInFromEpic(firebaseUser));
  }

  firebaseLoggedInFromEpic(firebaseUser: CloudUser) {
    return { type: 'USER_FIREBASE_LOGGED_IN', firebaseUser } as const;
  }

  /** The message: a title, "|" and a text, or a text alone. */
  firebaseLoginError(message: string) {
    return { type: 'USER_FIREBASE_LOGIN_ERROR', message } as const;
  }

  loadUser(fireBaseId: string) {
    return this.store.dispatch(this.loadUserEpic(fireBaseId));
  }

  /** `globalRegistryApplied`: the account's own server has been looked for already. */
  loadUserEpic(fireBaseId: string, globalRegistryApplied = false) {
    return { type: 'USER_LOAD_FROM_SERVER', fireBaseId, globalRegistryApplied } as const;
  }

  multipleUserLoadedFromDB(userList: User[]) {
    return { type: 'USER_MULTIPLE_USER_FROM_DB', userList } as const;
  }

  userLoadedFromServer(user: User) {
    return this.store.dispatch(this.userLoadedFromServerEpic(user));
  }

  userLoadedFromServerEpic(user: User) {
    return { type: 'USER_LOADED_FROM_SERVER', user } as const;
  }

  /** News of the user who is signed in, with the account's other users when there are several. */
  userRenewed(user: User, userList: User[] | null) {
    return this.store.dispatch({ type: 'USER_RENEWED', user, userList } as const);
  }

  loadError(message: string) {
    return { type: 'USER_LOAD_ERROR', message } as const;
  }

  /** Switching to another organisation of the account keeps the cloud sign-in and the choice. */
  logout(switchingOrg = false) {
    return this.store.dispatch({ type: 'USER_LOGOUT', switchingOrg } as const);
  }

  loggedOut() {
    return { type: 'USER_LOGGED_OUT' } as const;
  }

  getToken() {
    return this.store.dispatch({ type: 'USER_GET_TOKEN' } as const);
  }

  getTokenError(message: string) {
    return { type: 'USER_GET_TOKEN_ERROR', message } as const;
  }

  registerToken(userId: number, fcmToken: string) {
    return { type: 'USER_REGISTER_TOKEN', userId, fcmToken } as const;
  }

  tokenRegistered() {
    return { type: 'USER_TOKEN_REGISTERED' } as const;
  }

  registerTokenError(message: string) {
    return { type: 'USER_TOKEN_REGISTER_ERROR', message } as const;
  }

  userSaveMobileSettings(userId: number, organisationId: number, mobileSettings: string) {
    return this.store.dispatch({ type: 'USER_SAVE_MOBILE_SETTINGS', userId, organisationId, mobileSettings } as const);
  }

  userSavedMobileSettings(updatedUser: User) {
    return { type: 'USER_SAVED_MOBILE_SETTINGS', updatedUser } as const;
  }

  userSavedMobileSettingsError(error: string) {
    return { type: 'USER_SAVE_MOBILE_SETTINGS_ERROR', error } as const;
  }
}
