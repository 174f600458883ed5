import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, type Observable, of, switchMap, timeout, TimeoutError } from 'rxjs';
import { AppStore } from '../store/app-store';
import { Logger, LogLevel } from './logger';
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

interface Terms {
  /** How long the server may take, in milliseconds; as long as it wants when absent. */
  limit?: number;
  /** The failures after which the device's copy answers; others are passed on. */
  copyAfter?: keyof typeof failures;
}

/** Reads what the server has, or the device's copy while there is no news from the server. */
@Injectable({ providedIn: 'root' })
export class ServerOrDevice {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** Null when the device has no copy either. */
  load<Key extends keyof StoredValues>(key: Key, path: string, terms?: Terms): Observable<StoredValues[Key] | null> {
    return this.ask(path, storedShapes[key], terms).pipe(
      switchMap(async reply => reply ?? this.offlineService.get(key)),
    );
  }

  /**
   * For a copy of another form. Null when there is no news: without a network, in a maintenance window, after a failure
   * as the terms have it, and when something else answers in the server's place.
   */
  ask<Reply>(
    path: string,
    shape: Shape<Reply>,
    { limit, copyAfter = 'noReply' }: Terms = {},
  ): Observable<Reply | null> {
    const isOnline = () => this.store.getState().networkStatus;
    return defer(() => {
      if (!isOnline()) return of(null);
      const reply$ = this.networkService.get<unknown>(this.networkService.serverUrl + path);
      return limit ? reply$.pipe(timeout(limit)) : reply$;
    }).pipe(
      switchMap(async reply => (reply === null && !isOnline() ? null : inShape(shape, reply, path))),
      catchError((failure: unknown) => {
        if (!failures[copyAfter](failure)) throw failure;
        Logger.log(LogLevel.WARN, 'server-or-device', 'ask', `no reply to ${path}`, failure);
        return of(null);
      }),
    );
  }
}
