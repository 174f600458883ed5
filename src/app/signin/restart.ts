import { DOCUMENT, inject, Injectable } from '@angular/core';
import { catchError, defer, EMPTY, filter, firstValueFrom, of, switchMap, take, takeUntil, timeout, timer } from 'rxjs';
import { FormsBeingSaved } from '../forms/engine/forms-being-saved';
import { AnalyticService } from '../notifications/analytic-service';
import { Confirmation } from '../services/confirmation';
import { IdentityService } from '../services/identity-service';
import { KeyValueStore } from '../services/key-value-store';
import { LoginCredentials } from '../services/login-credentials';
import { OfflineServiceProvider } from '../services/offline-service';
import { ServerOrDevice } from '../services/server-or-device';
import { LocalSettingsService } from '../settings/local-settings-service';
import type { AppState } from '../store/app-state';
import { AppStore } from '../store/app-store';
import { whileSignedIn, workWhileSignedIn } from '../store/while-signed-in';
import { DeviceOwner } from './device-owner';
import { LoginActions } from './login-actions';
import { type AccountNews, isRefused, LoginService, reasonOf } from './login-service';

const REPLY_LIMIT = 120_000;
const SAVES_CHECKED_EVERY = 500;
const SIGN_IN_LIMIT = 10_000;
const LATER = 900_000;
const SIGN_IN_AGAIN = 'Please sign in again';
const SIGN_IN_ENDED = 'Your sign-in has ended, as it does when your password is changed.';
const UNKNOWN_ACCOUNT = 'This account is not available for this environment.';

/** What the user can change; the score that each visit to the home page brings is no reason to ask anew. */
const ownChanges = ({ userState: { user } }: AppState) =>
  JSON.stringify([user?.firstName, user?.lastName, user?.avatarPath, user?.mobileSettings]);

/**
 * Opens the app with what the device holds of the account that is signed in. Nobody waits for the identity service, which
 * has a word with its own server first, nor for the organisation's server: what they say takes effect when it arrives.
 */
@Injectable({ providedIn: 'root' })
export class Restart {
  private readonly analyticService = inject(AnalyticService);
  private readonly confirmation = inject(Confirmation);
  private readonly deviceOwner = inject(DeviceOwner);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly identityService = inject(IdentityService);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly loginActions = inject(LoginActions);
  private readonly loginCredentials = inject(LoginCredentials);
  private readonly loginService = inject(LoginService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly window = inject(DOCUMENT).defaultView!;

  /** The account that was opened, until the identity service has said that it is signed in. */
  private opened?: string;

  /** Called by start-up. Where the device holds too little, the servers are waited for. */
  async open(): Promise<void> {
    this.rememberAccounts();
    const refusal = await this.offlineService.getRefusal();
    if (refusal) {
      await this.offlineService.removeRefusal();
      this.store.dispatch(this.loginActions.loadError(refusal));
    }
    const [user, constants, details] = await Promise.all([
      this.offlineService.getUser(),
      this.offlineService.getGlobalConstant(),
      this.offlineService.getStaticOrganisationDetails(),
    ]);
    // last: whoever has begun to sign in meanwhile has taken it away
    const account = await this.offlineService.getSignedInAccount();
    const holdsAll = !!constants && !!user && details?.organisation.organisationId === user.organisationId;
    if (!holdsAll || !account || user.firebaseId !== account) return;
    this.opened = account;
    void this.analyticService.setUserId(user.userId);
    this.loginActions.userLoadedFromServer(user);
    this.hearOfAccount(account);
  }

  /** Whom the identity service knows: told some time after the start, and then at each change. */
  async confirm(account?: string): Promise<void> {
    const { opened } = this;
    this.opened = undefined;
    // somebody who signs in at the sign-in page signs the former account out, and must not lose the page for that
    const isHeld = !!(await this.offlineService.getSignedInAccount());
    if (opened && opened !== account && isHeld)
      await this.leave(account ? undefined : `${SIGN_IN_AGAIN}|${SIGN_IN_ENDED}`);
    else if (!account) await this.loseAccount();
  }

  /** Unless the user has signed out here, their password was changed elsewhere: the server takes nothing more from them. */
  private async loseAccount(): Promise<void> {
    void this.offlineService.removeSignedInAccount();
    // another tab signs out for a moment when somebody signs in there anew
    const nextAccount$ = this.identityService.user$.pipe(filter(Boolean), takeUntil(timer(SIGN_IN_LIMIT)));
    if (await firstValueFrom(nextAccount$, { defaultValue: null })) return;
    const { loginState, organisationState } = this.store.getState();
    if (!loginState.fireBaseUser || !organisationState) return;
    const message = `${SIGN_IN_ENDED} Until you sign in again, nothing reaches the server.`;
    if (await this.confirmation.ask(SIGN_IN_AGAIN, message, 'Sign in', 'Later')) return this.leave();
    // nothing else in the app leads there without giving up what waits on the phone
    setTimeout(() => void this.loseAccount(), LATER);
  }

  private rememberAccounts(): void {
    this.store
      .select(({ loginState, userState }) => {
        const account = loginState.fireBaseUser?.uid;
        return userState.user?.firebaseId === account ? account : undefined;
      })
      .subscribe(account => account && void this.offlineService.saveSignedInAccount(account));
  }

  private hearOfAccount(account: string): void {
    const ask = () =>
      defer(() => this.loginService.findAccount(account)).pipe(
        timeout(REPLY_LIMIT),
        catchError(failure => (isRefused(failure) ? of({ users: [], reason: reasonOf(failure) }) : EMPTY)),
        filter(news => news !== null),
      );
    this.serverOrDevice.canTellWhoAsks$
      .pipe(
        // a reply may not know what the user has changed since it was asked for
        switchMap(canAsk => (canAsk ? this.store.select(ownChanges) : EMPTY)),
        switchMap(ask),
        take(1),
        whileSignedIn(this.store),
      )
      .subscribe(news => void workWhileSignedIn(this.store, signal => this.take(news, signal)));
  }

  private async take(
    { users, move, reason = UNKNOWN_ACCOUNT }: AccountNews & { reason?: string },
    signal: AbortSignal,
  ): Promise<void> {
    const held = this.store.getState().userState.user!;
    const user = users.find(({ userId }) => userId === held.userId);
    // of several organisations, the person chooses another one
    if (!user) return this.leave(users.length > 1 ? undefined : reason, true);
    await move?.();
    const renewed = await this.offlineService.renew('user', user);
    if (renewed.mobileSettings !== held.mobileSettings) await this.localSettingsService.agreeOnSettings(renewed);
    // the user may have signed out or switched meanwhile
    if (signal.aborted) return;
    this.loginActions.userRenewed(renewed, users.length > 1 ? users : null);
  }

  /**
   * To the sign-in page, once what is being saved has been. The app starts anew, so that nothing of what is open goes over
   * to whoever signs in next; what waits on the device stays there. Whoever the organisation
   * has dismissed leaves nothing else of it.
   */
  private async leave(reason?: string, isDismissed = false): Promise<void> {
    // without a network, nobody has refused the account
    if (this.store.getState().networkStatus) await this.loginCredentials.removeLoginCredential();
    while (this.formsBeingSaved.count) await new Promise(resolve => setTimeout(resolve, SAVES_CHECKED_EVERY));
    await this.analyticService.giveUpToken();
    if (isDismissed) this.deviceOwner.removeCopies();
    if (reason) await this.offlineService.saveRefusal(reason);
    await this.offlineService.removeSignedInAccount();
    await this.keyValueStore.flush();
    if (reason) await this.identityService.signOut();
    this.window.location.reload();
  }
}
