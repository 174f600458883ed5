/*
 * Turns two requested actions into server calls: making a new user's account and sending a text
 * message. Each epic answers with an action for success or failure, so the store learns how it
 * ended. A new account leads on to the QR code. When an attempt ends without a clear refusal, its
 * address is remembered, and a later refusal for that address is then explained differently.
 */
import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { Confirmation } from '../services/confirmation';
import { Logger, LogLevel } from '../services/logger';
import { OfflineServiceProvider } from '../services/offline-service';
import { isRefusal, reasonOf } from '../services/saving';
import type { NewUser, User } from '../signin/user';
import type { Action } from '../store/action';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';
import { MessagingService } from './messaging-service';
import { StaffActions } from './staff-actions';
import { StaffService } from './staff-service';
import { UserInvitation } from './user-invitation';

/**
 * Handed to the loading message alone; the request itself is not bound by it.
 */
const INVITATION_LIMIT_MSECS = 5000;

/** Gives new users an account, and the way to it. */
@Injectable({ providedIn: 'root' })
export class InvitationEpics {
  private readonly appActions = inject(AppActions);
  private readonly confirmation = inject(Confirmation);
  private readonly messagingService = inject(MessagingService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly staffActions = inject(StaffActions);
  private readonly staffService = inject(StaffService);
  private readonly store = inject(AppStore);
  private readonly userInvitation = inject(UserInvitation);
  /** Addresses whose invitation may have gone out, though the server's answer was lost. */
  private readonly perhapsInvited = new Set<string | null>();

  readonly createNewUser: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_CREATE_NEW_USER'),
      mergeMap(({ newUser }) => {
        // The catchError sits inside the inner stream, so one failure does not end the epic and
        // the next invitation is still heard.
        this.appActions.showLoadingWithMessageAndTime('Creating invitation...', INVITATION_LIMIT_MSECS);
        return this.staffService.createUser(newUser, randomPassword()).pipe(
          map(user => {
            // Thrown so that an empty answer takes the same path as a failed request.
            if (!user) throw new Error('The server took no new user');
            this.appActions.hideLoading();
            return this.welcome(user);
          }),
          catchError((failure: unknown) => this.explainInvitationError(newUser, failure)),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly sendTextMessage: Epic = action$ =>
    action$.pipe(
      actionsOfType('SEND_TEXT_MESSAGE'),
      mergeMap(({ message, mobileNumber }) => {
        const { organisationId } = this.store.getState().organisationState!;
        return this.messagingService.sendTextMessage(message, mobileNumber, organisationId).pipe(
          map(response => {
            // A null response joins the failures below, so the success toast and action are
            // skipped.
            if (response === null) throw new Error('There was an error sending invitation text');
            void this.offlineService.displayToast('Text invitation sent');
            return this.staffActions.textMessageSent(response);
          }),
          catchError(error => {
            void this.offlineService.displayToast('Text invitation count not be sent');
            return of(this.staffActions.textMessageSendError(error.message));
          }),
        );
      }),
    );

  private welcome(user: User): Action {
    // Not awaited: the store hears of the new user while the code is still open.
    void this.userInvitation.openQRModal(user);
    return this.staffActions.newUserCreated(user);
  }

  /**
   * Suppose the first try for an address gets no answer: the address is remembered and the user
   * may try again. If the second try is then refused, the first may have made the account, so the
   * user is asked whether to show the code after all.
   */
  private async explainInvitationError(newUser: NewUser, failure: unknown): Promise<Action> {
    Logger.log(LogLevel.ERROR, 'invitation-epics', 'createNewUser', 'Error creating user', failure);
    const { email, firstName } = newUser;
    const isRefused = isRefusal(failure);
    const message =
      reasonOf(failure) ||
      (isRefused
        ? 'Sorry, a user with that email cannot be created'
        : 'The server did not confirm the invitation. Please try again.');
    // Comes before the question and the alert, so that neither appears while the loading message
    // is still up.
    this.appActions.hideLoading();
    if (!isRefused) {
      this.perhapsInvited.add(email);
    } else if (this.perhapsInvited.has(email)) {
      const explanation = `${message}. It may be the one of your last try, whose answer was lost.`;
      const isInvited = await this.confirmation.ask('ERROR', explanation, `Show the code for ${firstName}`);
      // There is no record from the server in this case, so the code is made from what was typed.
      // Declining needs no further alert, as the question already held the message.
      return isInvited ? this.welcome(newUser as User) : this.staffActions.newUserError(message);
    }
    this.appActions.showAlertMessage(message, 'ERROR');
    return this.staffActions.newUserError(message);
  }
}

/** Nobody ever learns it: the invited person chooses one of their own by e-mail. */
function randomPassword(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(12)), byte => (byte % 36).toString(36)).join('');
}
