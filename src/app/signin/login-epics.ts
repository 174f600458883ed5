/*
 * Turns the actions of signing in and out into work for the services, and the results into further
 * actions. A password accepted online is only announced, and the user is then fetched by
 * USER_LOAD_FROM_SERVER; a stored user goes straight to USER_LOADED_FROM_SERVER. `takeUser`
 * decides by the server's answer whether to load, to offer a choice, to try another server or to
 * give up. A loaded user brings on the settings, the push token and the constants, and these the
 * organisation. Failures are mostly caught inside the inner stream, which keeps the outer one
 * listening for later actions.
 */
import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import {
  catchError,
  concatMap,
  EMPTY,
  filter,
  finalize,
  from,
  iif,
  map,
  mergeMap,
  type Observable,
  of,
  retry,
  switchMap,
  takeUntil,
  tap,
  timeout,
  timer,
} from 'rxjs';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { EventService } from '../services/event-service';
import { type CloudUser, IdentityService } from '../services/identity-service';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { LoginCredentials } from '../services/login-credentials';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { Outbox } from '../services/outbox';
import { AnalyticService } from '../notifications/analytic-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import type { Action } from '../store/action';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';
import { DeviceOwner } from './device-owner';
import { LoginActions } from './login-actions';
import { type AccountLocation, isRefused, LoginService, reasonOf } from './login-service';
import { OrganisationActions } from './organisation-actions';
import { tellOtherTabsOfSignOut } from './other-tabs';
import type { User } from './user';

/** Each pause is longer than the one before. */
const TOKEN_PAUSE_MS = 60_000;
/**
 * Counts the tries after the first, so a token is sent at most 11 times. The pauses of 1, 2 and so
 * on up to 10 minutes add up to 55 minutes.
 */
const TOKEN_TRIES = 10;
/** Later settings wait for the save that is under way. */
const SETTINGS_LIMIT = 60_000;

/**
 * Also the answer to a code that is not in the table, to a failure without a code and to a sign-in
 * that ends without a result.
 */
const UNEXPECTED_ERROR =
  "Something went wrong |We couldn't log you in due to an unexpected error, check your network connection and try again";
const WRONG_PASSWORD =
  "Password is incorrect |You have entered your password incorrectly, try again or tap 'Forgot Password'";

/** What to tell the user, by the code of the cloud identity service. */
const loginErrors: Record<string, string | undefined> = {
  'auth/wrong-password': WRONG_PASSWORD,
  // what the service says instead when it is set up not to tell which accounts exist
  'auth/invalid-credential': WRONG_PASSWORD,
  'auth/user-not-found':
    'Email is incorrect |You may have entered the incorrect email, or that user no longer exists. Try again or contact your manager or admin',
  'auth/network-request-failed':
    'Network not found |You are not connected to the internet, check your network and try again',
  'auth/too-many-requests':
    'Account is temporarily disabled |You have tried to enter the incorrect password too many times, either tap ‘Forgot Password’ or try again later',
  'auth/invalid-email':
    "Email is incorrectly formatted |The email address you entered doesn't look quite right, check that the formatting is correct and try again",
  'auth/multi-factor-auth-required':
    '2FA Required |This email account requires Two-Factor Authentication, which is not supported by the mobile client (coming soon). Please login using a different account',
};

/** The identity service knows the account no longer, or lets it in no longer. */
const lostAccountCodes = ['auth/user-not-found', 'auth/user-disabled'];

/** From a typed password to a loaded user, and back. */
@Injectable({ providedIn: 'root' })
export class LoginEpics {
  private readonly analyticService = inject(AnalyticService);
  private readonly appActions = inject(AppActions);
  private readonly deviceOwner = inject(DeviceOwner);
  private readonly eventService = inject(EventService);
  private readonly identityService = inject(IdentityService);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly localSettingsService = inject(LocalSettingsService);
  /**
   * Methods such as `getToken` dispatch by themselves, while `loadUserEpic` and its like only
   * build an action. The epics emit the built ones and call the others for their effect.
   */
  private readonly loginActions = inject(LoginActions);
  private readonly loginCredentials = inject(LoginCredentials);
  private readonly loginService = inject(LoginService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly organisationActions = inject(OrganisationActions);
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);
  private readonly waitingForms = inject(WaitingForms);

  /** Online the identity service then reports the account, upon which start-up asks for its user. */
  readonly loginToFirebase: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_FIREBASE_LOGIN'),
      mergeMap(({ email, password }) =>
        this.loginService.loginWithEmail(email, password).pipe(
          mergeMap((signedIn): Action[] => {
            this.leaveBreadcrumb(`USER_FIREBASE_LOGIN - start, user is ${signedIn ? 'truthy' : 'falsy'}`);
            // No load follows from here, so the loading sign has to be taken away at once.
            if (!signedIn) {
              this.appActions.hideLoading();
              return [this.loginActions.firebaseLoginError(UNEXPECTED_ERROR)];
            }
            // Kept for a later sign-in without a network. It is not awaited, so storage does not
            // hold up the sign-in.
            void this.loginCredentials.saveLoginCredential(email, password);
            // A cloud result carries its account in `user`. Without that field the result is
            // itself the app's user, and there is nothing left to fetch.
            if ('user' in signedIn) {
              this.leaveBreadcrumb('USER_FIREBASE_LOGIN - firebaseLoggedIn coming up');
              return this.goOnOnline(signedIn.user);
            }
            this.leaveBreadcrumb('USER_FIREBASE_LOGIN - userLoadedFromServer coming up');
            return [this.loginActions.userLoadedFromServerEpic(signedIn)];
          }),
          catchError(failure => {
            Logger.log(LogLevel.ERROR, 'login-epics', 'loginToFirebase', 'ERROR logging in:', failure);
            // A wrong password says nothing against the account, so it leaves the stored
            // credential alone; an account that is unknown or disabled must not get in without a
            // network either.
            if (lostAccountCodes.includes(failure?.code)) void this.loginCredentials.removeLoginCredentialOf(email);
            this.appActions.hideLoading();
            return of(this.loginActions.firebaseLoginError(this.setLoginErrorMsg(failure)));
          }),
        ),
      ),
    );

  readonly loadUser: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_LOAD_FROM_SERVER'),
      // the account of whoever was here before may still be loading
      switchMap(({ fireBaseId, globalRegistryApplied }) => {
        this.appActions.showLoading();
        this.leaveBreadcrumb(`USER_LOAD_FROM_SERVER - start, ${globalRegistryApplied}`);
        // `takeUntil` and `catchError` sit on the inner stream: a sign-out or a failure ends this
        // load, while the epic stays ready for the next USER_LOAD_FROM_SERVER.
        return this.loginService.retrieveUserDetail(fireBaseId, this.store.getState().deviceInfo).pipe(
          // whoever signs in next must not end up as the user who was still loading
          takeUntil(action$.pipe(actionsOfType('USER_FIREBASE_LOGIN', 'USER_LOGOUT'))),
          mergeMap(answer => this.takeUser(answer, fireBaseId, globalRegistryApplied)),
          catchError(failure => this.reportLoadFailure(failure)),
        );
      }),
    );

  readonly loggedIn: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_LOADED_FROM_SERVER'),
      mergeMap(async ({ user }) => {
        this.leaveBreadcrumb('USER_LOADED_FROM_SERVER');
        // A user who signs in without a network arrives here without having passed `loadUser`,
        // which shows the loading sign otherwise.
        this.appActions.showLoading();
        // Awaited, so the token and the constants, and with them the organisation, are asked for
        // only once the settings of device and user agree.
        await this.localSettingsService.agreeOnSettings(user);
        this.loginActions.getToken();
        void this.analyticService.waitAndSetupPushNotifications();
        void this.analyticService.initialiseAnalytics();
        return this.appActions.loadGlobalConstant(user.organisationId);
      }),
    );

  /** The organisation is asked for beside the constants, without which it does not open. */
  readonly globalConstantsLoaded: Epic = action$ =>
    action$.pipe(
      actionsOfType('LOAD_GLOBAL_CONSTANT'),
      filter(({ forMaintenanceWindow }) => !forMaintenanceWindow),
      map(({ organisationId }) => this.organisationActions.loadOrganisationInfo(organisationId)),
    );

  readonly getToken: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_GET_TOKEN'),
      mergeMap(() => {
        // Read before the token is asked for, so the token is registered for whoever was signed in
        // then. Without a token or a user, nothing is sent and the action that follows simply ends
        // the matter.
        const userId = this.store.getState().userState.user?.userId;
        return from(this.analyticService.getToken()).pipe(
          map(token =>
            token && userId ? this.loginActions.registerToken(userId, token) : this.loginActions.tokenRegistered(),
          ),
          catchError(failure =>
            of(this.loginActions.getTokenError(messageOf(failure, 'There was an error getting token'))),
          ),
          whileSignedIn(this.store),
        );
      }),
    );

  /**
   * `whileSignedIn` comes last, so signing out ends not only a request but also a pause in which
   * `retry` is waiting.
   */
  readonly registerToken: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_REGISTER_TOKEN'),
      mergeMap(({ userId, fcmToken }) =>
        this.loginService.registerToken(userId, fcmToken).pipe(
          // without it, no message reaches the phone until its next start
          retry({ count: TOKEN_TRIES, delay: (_, failures) => timer(failures * TOKEN_PAUSE_MS) }),
          map(() => this.loginActions.tokenRegistered()),
          catchError(failure =>
            of(this.loginActions.registerTokenError(messageOf(failure, 'There was an error registering token'))),
          ),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** The reducers have emptied the state already; this empties the device. */
  readonly logout: Epic = action$ =>
    action$.pipe(
      actionsOfType('USER_LOGOUT'),
      mergeMap(({ switchingOrg }) => {
        // before all the rest: an app that is closed meanwhile must not open the account again
        void this.offlineService.removeSignedInAccount();
        // Taken before the other removals, because `leave` waits for this promise before it shows
        // the login page. The second flush, further down, covers what is removed in between.
        const accountRemoved = this.keyValueStore.flush();
        this.deviceOwner.removeCopies();
        this.waitingForms
          .clear()
          .catch(error => Logger.log(LogLevel.ERROR, 'login-epics', 'logout', 'forms remain on the device', error));
        void this.outbox.clear();
        // The app may have been open since an earlier day. Both dates are set, so that the next
        // user starts on today and not on the day last looked at.
        const today = dayjs().format('YYYY-MM-DD');
        this.appActions.setCurrentDate(today);
        this.appActions.setSelectedDate(today);
        void this.keyValueStore.flush();
        // A switch of organisation ends here: no cloud sign-out, no login page and no word to
        // other tabs.
        return switchingOrg ? of(this.loginActions.loggedOut()) : this.leave(accountRemoved);
      }),
    );

  /** One after the other: on a slow line, a change could arrive after the one that undoes it. */
  readonly saveUserMobileSettings: Epic = action$ => {
    // Counts the saves that are waiting or under way. With two queued it is 2 when the first reply
    // comes, so nothing is marked as sent; `finalize` makes it 1, and the second reply is
    // remembered. `finalize` also runs after a failure, a timeout or a skipped save, so the count
    // cannot stick. Each save has its full time limit, which starts with its turn and not with its
    // place in the queue.
    let unfinished = 0;
    return action$.pipe(
      actionsOfType('USER_SAVE_MOBILE_SETTINGS'),
      tap(() => (unfinished += 1)),
      concatMap(({ userId, organisationId, mobileSettings }) =>
        // nobody else sends them for whoever has signed out meanwhile
        iif(
          () => this.store.getState().userState.user?.userId === userId,
          this.loginService.updateMobileSettings(userId, organisationId, mobileSettings),
          EMPTY,
        ).pipe(
          timeout(SETTINGS_LIMIT),
          mergeMap(async updatedUser => {
            // Goes to `catchError` below, so an empty reply counts as a failed save and the
            // settings stay marked as unsent.
            if (!updatedUser) throw new Error('There was an error updating mobile settings');
            // the next save, which may fail, has later changes
            if (unfinished === 1) await this.rememberSettingsSent(updatedUser);
            return this.loginActions.userSavedMobileSettings(updatedUser);
          }),
          catchError(failure =>
            of(
              this.loginActions.userSavedMobileSettingsError(
                messageOf(failure, 'There was an error updating mobile settings'),
              ),
            ),
          ),
          finalize(() => (unfinished -= 1)),
        ),
      ),
    );
  };

  /** A title, "|" and a text. */
  setLoginErrorMsg(failure: { code?: string } | null): string {
    // A missing failure or code is looked up as an empty string, which has no entry, and so ends
    // in the fallback.
    return loginErrors[failure?.code ?? ''] ?? UNEXPECTED_ERROR;
  }

  /**
   * The announcement comes first in either case. If the state holds a user whose `firebaseId` is
   * 'maya', the account's `uid` is 'maya' and there is no organisation, a load follows it; for
   * another account start-up asks for the user.
   */
  private goOnOnline(account: CloudUser): Action[] {
    const { organisationState, userState } = this.store.getState();
    const loggedIn = this.loginActions.firebaseLoggedInFromEpic(account);
    // start-up does not ask again for the user who is there, though the last sign-in may have found no organisation
    const isStranded = userState.user?.firebaseId === account.uid && !organisationState;
    return isStranded ? [loggedIn, this.loginActions.loadUserEpic(account.uid)] : [loggedIn];
  }

  /** Loads the account's user, or looks for the server that knows it: once where the answer points, or at home. */
  private async takeUser(
    answer: User[] | AccountLocation | null,
    fireBaseId: string,
    globalRegistryApplied: boolean,
  ): Promise<Action> {
    // Only the shape of the answer is logged, not its content. An empty list is truthy: it gives
    // "truthy array of length 0" and counts below as an answer, which null does not.
    const kind = Array.isArray(answer) ? `array of length ${answer.length}` : answer === null ? 'null' : typeof answer;
    this.leaveBreadcrumb(`USER_LOAD_FROM_SERVER - details retrieved, user is a ${answer ? 'truthy' : 'falsy'} ${kind}`);

    if (Array.isArray(answer) && answer.length === 1) {
      const [user] = answer;
      // Must come before the user is announced: `loggedIn` works with the settings on the device,
      // which have to belong to this user by then.
      if (!(await this.deviceOwner.become(user))) {
        // what the device still holds is somebody else's, or of an organisation that they have left
        await this.loginCredentials.removeLoginCredential();
        await this.identityService.signOut();
        // The stream needs an action from this promise, and announcing the user would open the
        // account on a device that is not theirs.
        return this.appActions.noOp();
      }
      void this.analyticService.setUserId(user.userId);
      return this.loginActions.userLoadedFromServerEpic(user);
    }
    if (Array.isArray(answer) && answer.length > 1) {
      const held = await this.offlineService.getUser();
      // True when the stored user is of this account but missing from the answer: with user 1
      // stored, users 2 and 3 give true, users 1 and 2 give false. A stored user of another
      // account gives false, and their credential stays.
      const hasLeft = held?.firebaseId === fireBaseId && !answer.some(({ userId }) => userId === held.userId);
      if (hasLeft) await this.loginCredentials.removeLoginCredential();
      // which one is a question
      this.appActions.hideLoading();
      return this.loginActions.multipleUserLoadedFromDB(answer);
    }
    // The flag allows one further attempt. Without it, two servers that do not know the account
    // would send the app round in a circle.
    if (answer && !globalRegistryApplied) {
      if (Array.isArray(answer)) {
        Logger.log(LogLevel.INFO, 'login-epics', 'loadUser', '[Global Registry] Resetting server and retrying...');
        // Awaited, because the load that follows has to go to the server set here.
        await this.networkService.resetServer();
        return this.loginActions.loadUserEpic(fireBaseId, true);
      }
      // A location that is incomplete or may not be followed falls through to the refusal below,
      // with the server unchanged until then.
      if (answer.environment && answer.domain && this.networkService.mayFollow(answer.domain)) {
        const message = '[Global Registry] Changing server and retrying...';
        Logger.log(LogLevel.INFO, 'login-epics', 'loadUser', message, answer);
        await this.loginService.moveTo(answer);
        return this.loginActions.loadUserEpic(fireBaseId, true);
      }
    }
    this.appActions.hideLoading();
    // Comes before the credential is removed: an account not found during maintenance keeps its
    // password for signing in without a network.
    if (this.store.getState().inMaintenanceWindow) {
      return this.loginActions.loadError("Can't log in, as system maintenance is currently ongoing");
    }
    // a reply that cannot be used refuses nobody
    if (answer) await this.loginCredentials.removeLoginCredential();
    // The account may have been looked for on another server. The next sign-in, perhaps by
    // somebody else, has to start at home again.
    await this.networkService.resetServer();
    return this.loginActions.loadError('This account is not available for this environment.');
  }

  private async reportLoadFailure(failure: unknown): Promise<Action> {
    this.appActions.hideLoading();
    Logger.log(LogLevel.ERROR, 'login-epics', 'loadUser', 'Unable to load user info from server:', failure);
    if (this.store.getState().inMaintenanceWindow) {
      return this.loginActions.loadError('System maintenance is currently ongoing, please try again later');
    }
    // A refusal such as status 403 takes away the sign-in without a network as well. Status 500 or
    // a lost connection decides nothing about the account and leaves the password in place.
    if (isRefused(failure)) await this.loginCredentials.removeLoginCredential();
    await this.networkService.resetServer();
    return this.loginActions.loadError(reasonOf(failure) ?? 'Network error, please check your connection');
  }

  /** A start without a network takes the settings from the stored user. */
  private async rememberSettingsSent({ userId, mobileSettings }: User): Promise<void> {
    await this.localSettingsService.markSent();
    const stored = await this.offlineService.getUser();
    // Somebody else may be stored by the time the reply comes. Only `mobileSettings` is replaced,
    // so the other fields of the stored user stay as they are.
    if (stored?.userId === userId) {
      await this.offlineService.saveUser({ ...stored, mobileSettings });
    }
  }

  private leave(accountRemoved: Promise<void>): Observable<Action> {
    this.loginCredentials.forgetPassword();
    // Runs beside the cloud sign-out and does not wait for it, so a slow or failing identity
    // service does not keep the user from the login page.
    void accountRemoved.then(() => this.navController.navigateBack('login'));
    // Other tabs hear of the sign-out once it has succeeded. A failure in one step skips those
    // after it and comes out as USER_GET_TOKEN_ERROR in place of USER_LOGGED_OUT.
    const signOut = async () => {
      await this.identityService.signOut();
      tellOtherTabsOfSignOut();
      await this.analyticService.unRegister();
    };
    return from(signOut()).pipe(
      map(() => this.loginActions.loggedOut()),
      catchError(failure =>
        of(this.loginActions.getTokenError(messageOf(failure, 'There was an error getting token'))),
      ),
    );
  }

  private leaveBreadcrumb(text: string): void {
    // An Error carries the text although nothing has failed. The callers pass steps and shapes, no
    // names or addresses.
    this.eventService.logErrorLocallyEvent.emit(new Error(text));
  }
}

/**
 * An empty message counts as none: `new Error()` has the message "" and gives `otherwise`, as null
 * does.
 */
function messageOf(failure: { message?: string } | null, otherwise: string): string {
  return failure?.message || otherwise;
}
