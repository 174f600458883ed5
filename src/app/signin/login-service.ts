import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import {
  catchError,
  defer,
  firstValueFrom,
  from,
  map,
  type Observable,
  of,
  switchMap,
  timeout,
  TimeoutError,
} from 'rxjs';
import { EventService } from '../services/event-service';
import { type CloudUser, IdentityService } from '../services/identity-service';
import { LoginCredentials } from '../services/login-credentials';
import { NetworkService, ServerEnvironment } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { listOf, record, type Shape, text, inShape } from '../services/shape';
import { AppStore } from '../store/app-store';
import type { User } from './user';

const POST_REGISTER_TOKEN_SUFFIX = '/api/users/firebaseMessaging';
const POST_MOBILE_SETTINGS_SUFFIX = '/api/users/mobileSettings';
const REPLY_LIMIT_MSECS = 10_000;
/** When the device has no user to go on with. */
const FIRST_REPLY_LIMIT_MSECS = 30_000;

/** Names the server on which an account lives. */
export interface AccountLocation {
  /** Its second word, after "_", tells the kind of server: "kvo_prod_nz". */
  environment: string;
  domain: string;
}

/** The second word of an account's environment. */
const serverEnvironments: Record<string, ServerEnvironment | undefined> = {
  test: ServerEnvironment.DEV,
  uat: ServerEnvironment.DEMO,
  prod: ServerEnvironment.PROD,
};

export const usersOfAccount = listOf(records.user);
const accountLocation = record<AccountLocation>({ environment: text, domain: text });
const account: Shape<User[] | AccountLocation> = (reply, name) =>
  Array.isArray(reply) ? usersOfAccount(reply, name) : accountLocation(reply, name);

export const accountPath = (firebaseId: string, deviceInfo: string | null) =>
  `/api/users?firebaseId=${firebaseId}&deviceInfo=${deviceInfo ?? ''}&v=4`;

/** What the servers say of an account. */
export interface AccountNews {
  /** One for each organisation; none when no server knows the account. */
  users: User[];
  /** Makes the server that knows it the app's own, when that is another one. */
  move?: () => Promise<void>;
}

/** The server knows who asks, and lets them in no longer. */
export const isRefused = (failure: unknown) =>
  failure instanceof HttpErrorResponse && [401, 403].includes(failure.status);

/** In the server's words, if it has any. */
export function reasonOf(failure: unknown): string | undefined {
  const reason: unknown = failure instanceof HttpErrorResponse && failure.error?.error;
  return reason && typeof reason === 'string' ? reason : undefined;
}

/** Server calls of signing in and of the user's account. */
@Injectable({ providedIn: 'root' })
export class LoginService {
  private readonly eventService = inject(EventService);
  private readonly identityService = inject(IdentityService);
  private readonly loginCredentials = inject(LoginCredentials);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** Online the cloud account; offline the user stored on this device, if the credential kept here fits. */
  loginWithEmail(email: string, password: string): Observable<{ user: CloudUser } | User | null> {
    if (this.mayReachServer()) {
      this.leaveBreadcrumb(
        `loginWithEmail - online, email is ${truthiness(email)}, password is ${truthiness(password)}`,
      );
      return defer(() => this.identityService.signIn(email, password));
    }
    return defer(() => this.loginOffline(email, password));
  }

  /**
   * One user for each organisation of the account; null when neither the server nor the device knows. A server that
   * cannot be reached or keeps the user of this device waiting holds nobody up.
   */
  retrieveUserDetail(firebaseId: string, deviceInfo: string | null): Observable<User[] | AccountLocation | null> {
    return from(this.readStoredUser(firebaseId)).pipe(
      switchMap(stored => {
        if (!this.mayReachServer()) return of(stored);
        const reply$ = this.askFor(firebaseId, deviceInfo).pipe(
          map(answer => (this.store.getState().networkStatus ? answer : stored)),
        );
        return reply$.pipe(
          timeout(stored ? REPLY_LIMIT_MSECS : FIRST_REPLY_LIMIT_MSECS),
          catchError(error => {
            // a wireless network that wants a login of its own answers in the server's place, and with success
            const isNoReply =
              error instanceof TimeoutError || (error instanceof HttpErrorResponse && error.status < 400);
            if (stored && isNoReply) return of(stored);
            throw error;
          }),
        );
      }),
    );
  }

  /**
   * What the servers say of an account that is open already. Another server is only looked at: the app stays with its own
   * until it moves. Nothing while there is no news.
   */
  async findAccount(firebaseId: string): Promise<AccountNews | null> {
    const { deviceInfo } = this.store.getState();
    const answer = await firstValueFrom(this.askFor(firebaseId, deviceInfo));
    if (!answer) return null;
    if (Array.isArray(answer) && answer.length) return { users: answer };
    const own = await this.networkService.ownServerUrl();
    const [url, move] = Array.isArray(answer)
      ? [own, () => this.networkService.resetServer()]
      : [answer.domain, () => this.moveTo(answer)];
    if (!url || url === this.networkService.serverUrl || !this.networkService.mayFollow(url)) return { users: [] };
    const other = await this.networkService.lookAt(url, () => firstValueFrom(this.askFor(firebaseId, deviceInfo, url)));
    if (!other) return null;
    return Array.isArray(other) ? { users: other, move } : { users: [] };
  }

  /** To the server on which an account lives. */
  moveTo({ environment, domain }: AccountLocation): Promise<void> {
    return this.networkService.setServer(serverEnvironments[environment.split('_')[1]], domain);
  }

  registerToken(userId: number, token: string): Observable<unknown> {
    return this.networkService.post(this.networkService.serverUrl + POST_REGISTER_TOKEN_SUFFIX, {
      id: userId,
      firebaseMessagingToken: token,
    });
  }

  updateMobileSettings(userId: number, organisationId: number, mobileSettings: string): Observable<User | null> {
    return this.networkService.post<User>(this.networkService.serverUrl + POST_MOBILE_SETTINGS_SUFFIX, {
      userId,
      organisationId,
      mobileSettings,
    });
  }

  private async loginOffline(email: string, password: string): Promise<User | null> {
    if (!(await this.loginCredentials.isKnown(email, password))) {
      this.leaveBreadcrumb('loginWithEmail - offline, no credential matches email');
      throw new Error('Cannot login - you do not have a network connection and any stored user information');
    }
    this.leaveBreadcrumb('loginWithEmail - offline, credential matches email');
    const user = await this.offlineService.getUser();
    // the credential is newer than the stored user when a sign-in ended before its user had loaded
    const isSomebodyElse = !!user?.email && user.email.toLowerCase() !== email.toLowerCase();
    return isSomebodyElse ? null : user;
  }

  /** Null for a reply that cannot be used, as in a maintenance window. */
  private askFor(firebaseId: string, deviceInfo: string | null, serverUrl = this.networkService.serverUrl) {
    return this.networkService
      .get<unknown>(serverUrl + accountPath(firebaseId, deviceInfo))
      .pipe(switchMap(reply => inShape(account, reply, 'account')));
  }

  private async readStoredUser(firebaseId: string): Promise<User[] | null> {
    const user = await this.offlineService.getUser();
    return user?.firebaseId === firebaseId ? [user] : null;
  }

  /** A maintenance window counts as offline, but may have ended since the last reply. */
  private mayReachServer(): boolean {
    const { inMaintenanceWindow, networkConnectionType, networkStatus } = this.store.getState();
    return networkStatus || (inMaintenanceWindow && networkConnectionType !== 'none');
  }

  private leaveBreadcrumb(text: string): void {
    this.eventService.logErrorLocallyEvent.emit(new Error(text));
  }
}

function truthiness(value: unknown): string {
  return value ? 'truthy' : 'falsy';
}
