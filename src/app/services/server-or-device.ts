import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import {
  catchError,
  concat,
  defer,
  EMPTY,
  filter,
  map,
  type Observable,
  of,
  switchMap,
  take,
  timeout,
  TimeoutError,
} from 'rxjs';
import { AppStore } from '../store/app-store';
import { Logger, LogLevel } from './logger';
import type { FormerReply } from './long-list-interceptor';
import { NetworkService } from './network-service';
import { OfflineServiceProvider } from './offline-service';
import { type Shape, inShape } from './shape';
import { storedShapes, type StoredValues } from './stored-values';

const failures = {
  none: () => false,
  /** The server refuses or cannot be reached. */
  error: (failure: unknown) => failure instanceof HttpErrorResponse,
  noReply: (failure: unknown) => failure instanceof HttpErrorResponse || failure instanceof TimeoutError,
  any: () => true,
};

export interface Terms<Reply> {
  /** How long the server may take, in milliseconds; as long as it wants when absent. */
  limit?: number;
  /** The failures after which the device's copy answers; others are passed on. */
  copyAfter?: keyof typeof failures;
  /** What is there of the last reply, which may still be the same. */
  former?: FormerReply;
  /** One that others share, in place of a request of its own. */
  request$?: Observable<Reply | null>;
}

interface Followed<Key extends keyof StoredValues> extends Terms<StoredValues[Key]> {
  /** The app shows it already: the device's copy would tell nothing. */
  isShown?: boolean;
  /** Makes of a reply what the app shows, and the device keeps. */
  prepare?: (reply: StoredValues[Key]) => StoredValues[Key] | Promise<StoredValues[Key]>;
}

interface Kept<Reply, Value> extends Terms<Reply> {
  isShown?: boolean;
  /** Null while the device has nothing to show. */
  read: () => Promise<Value | null>;
  /** Keeps a reply, and makes of it what the app shows. */
  keep: (reply: Reply) => Value | Promise<Value>;
}

export interface Known<Value> {
  value: Value;
  /** The device's copy: the server has not said what it has now. */
  isCopy: boolean;
}

/** So long the server may take when nobody waits for it. */
const LATE_LIMIT = 120_000;

/** Reads what the server has, or the device's copy while there is no news from the server. */
@Injectable({ providedIn: 'root' })
export class ServerOrDevice {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** The server wants to know the account and its organisation. */
  readonly canTellWhoAsks$ = this.store.select(
    ({ loginState, networkStatus, organisationState }) =>
      networkStatus && !!organisationState && !!loginState.fireBaseUser,
  );

  /**
   * For what the app opens with: first what the device holds, whatever the line, then what the server says. News is kept
   * on the device; a reply without any brings the same value once more. Null when neither has it.
   */
  follow<Key extends keyof StoredValues>(
    key: Key,
    path: string,
    { prepare = reply => reply, ...terms }: Followed<Key> = {},
  ): Observable<Known<StoredValues[Key] | null>> {
    return this.followKept(path, storedShapes[key], {
      ...terms,
      read: () => this.offlineService.get(key),
      keep: async reply => this.offlineService.renew(key, await prepare(reply)),
    });
  }

  /** The same for what the device keeps in another form than the server sends. */
  followKept<Reply, Value>(
    path: string,
    shape: Shape<Reply>,
    { isShown, read, keep, ...terms }: Kept<Reply, Value>,
  ): Observable<Known<Value | null>> {
    const renew = async (reply: Reply) => ({ value: await keep(reply), isCopy: false });
    const readCopy = async () => ({ value: await read(), isCopy: true });
    const answer$ = this.ask(path, shape, { limit: LATE_LIMIT, ...terms }).pipe(
      switchMap(reply => (reply === null ? readCopy() : renew(reply))),
    );
    if (isShown) return answer$;
    return defer(readCopy).pipe(
      switchMap(copy => {
        // where there was nothing, there may be something by now
        const isEmpty = copy.value === null || (Array.isArray(copy.value) && !copy.value.length);
        return isEmpty ? answer$ : concat(of(copy), this.news(path, shape, terms.request$).pipe(switchMap(renew)));
      }),
    );
  }

  /**
   * What the server says of something that the app shows from the device already. Nobody waits, and a failure says
   * nothing: when the network was lost, the server is asked again once it can be reached.
   */
  news<Reply>(path: string, shape: Shape<Reply>, request$?: Observable<Reply | null>): Observable<Reply> {
    return this.canTellWhoAsks$.pipe(
      switchMap(canAsk => (canAsk ? this.ask(path, shape, { limit: LATE_LIMIT, copyAfter: 'any', request$ }) : EMPTY)),
      filter(reply => reply !== null),
      map(reply => reply!),
      take(1),
    );
  }

  /**
   * One answer, the server's. Null when there is no news: without a network, in a maintenance window, after a failure
   * as the terms have it, and when something else answers in the server's place.
   */
  ask<Reply>(
    path: string,
    shape: Shape<Reply>,
    { limit, copyAfter = 'noReply', former, request$ = this.request(path, shape, former) }: Terms<Reply> = {},
  ): Observable<Reply | null> {
    return (limit ? request$.pipe(timeout(limit)) : request$).pipe(
      catchError((failure: unknown) => {
        if (!failures[copyAfter](failure)) throw failure;
        Logger.log(LogLevel.WARN, 'server-or-device', 'ask', `no reply to ${path}`, failure);
        return of(null);
      }),
    );
  }

  private request<Reply>(path: string, shape: Shape<Reply>, former?: FormerReply): Observable<Reply | null> {
    const isOnline = () => this.store.getState().networkStatus;
    return defer(() =>
      isOnline() ? this.networkService.get<unknown>(this.networkService.serverUrl + path, former) : of(null),
    ).pipe(switchMap(async reply => (reply === null && !isOnline() ? null : inShape(shape, reply, path))));
  }
}
