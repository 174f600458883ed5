import { inject, Injectable } from '@angular/core';
import { defer, finalize, ignoreElements, type Observable, skip, switchMap, tap } from 'rxjs';
import { Outbox } from '../services/outbox';
import { AppStore, type Epic } from '../store/app-store';
import type { Bulletin } from './bulletin';

/** Keeps messages on the phone until the server has them or the user has given them up. */
@Injectable({ providedIn: 'root' })
export class KeptMessages {
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);

  /** What an earlier run of the app has left lies beside it. */
  private readonly parcelId = `messages-${Date.now()}`;
  private underWay: readonly Bulletin[] = [];

  /** Before they are sent, they are on the disk. */
  whileSending<Outcome>(letters: Bulletin[], outcome$: Observable<Outcome>): Observable<Outcome> {
    return defer(() => {
      this.underWay = [...this.underWay, ...letters];
      return this.write();
    }).pipe(
      switchMap(() => outcome$),
      finalize(() => {
        this.underWay = this.underWay.filter(letter => !letters.includes(letter));
        // by then the state has what was not sent
        queueMicrotask(() => void this.write());
      }),
    );
  }

  readonly followUnsent: Epic = () =>
    this.store
      .select(state => state.bulletinState.unsentMessages)
      .pipe(
        skip(1),
        tap(() => void this.write()),
        ignoreElements(),
      );

  private write(): Promise<void> {
    const letters = [...this.underWay, ...this.store.getState().bulletinState.unsentMessages];
    return letters.length ? this.outbox.keep('messages', this.parcelId, letters) : this.outbox.remove(this.parcelId);
  }
}
