import { computed, inject, Injectable, signal } from '@angular/core';
import { catchError, defer, finalize, map, type Observable, of, switchMap } from 'rxjs';
import { explainFailure, isRefusal, Unanswered } from '../services/saving';
import type { Bulletin } from './bulletin';
import { BulletinService } from './bulletin-service';
import { KeptMessages } from './kept-messages';
import { hasArrived, isSameLetter } from './messages';

/** What became of some messages. */
export interface Outcome {
  /** As the server has them. */
  sent: Bulletin[];
  unsent: Bulletin[];
  /** Why, for the user. */
  problem?: string;
}

const FAILURE = 'There was an error saving Messages';
const UNKNOWN = 'It is not known whether your message was sent. Add it again to find out: it will not go out twice.';

/** Sends each message once, however many tries that takes: after a lost reply, the server's list tells what arrived. */
@Injectable({ providedIn: 'root' })
export class MessageSending {
  private readonly bulletinService = inject(BulletinService);
  private readonly keptMessages = inject(KeptMessages);

  private readonly underWay = signal(0);
  readonly isSending = computed(() => this.underWay() > 0);

  /** `former` are those of an earlier try, which may have arrived. */
  send(messages: Bulletin[], former: readonly Bulletin[]): Observable<Outcome> {
    return defer(() => {
      this.underWay.update(count => count + 1);
      return this.sendOnce(messages, former);
    }).pipe(finalize(() => this.underWay.update(count => count - 1)));
  }

  private sendOnce(messages: Bulletin[], former: readonly Bulletin[]): Observable<Outcome> {
    // one that is tried again stays the same record, by which it is found
    const letters = messages.map(message => former.find(other => isSameLetter(message, other)) ?? message);
    const isNew = !letters.some(letter => former.includes(letter));
    const outcome$ = (isNew ? of([]) : this.findArrived(letters)).pipe(
      switchMap(arrived => {
        if (!arrived) return of({ sent: [], unsent: letters, problem: UNKNOWN });
        const left = letters.filter(letter => !hasArrived(letter, arrived));
        if (!left.length) return of({ sent: arrived, unsent: [] });
        return this.post(left).pipe(map(outcome => ({ ...outcome, sent: [...arrived, ...outcome.sent] })));
      }),
    );
    return this.keptMessages.whileSending(letters, outcome$);
  }

  private post(letters: Bulletin[]): Observable<Outcome> {
    return this.bulletinService.saveBulletins(letters).pipe(
      map(saved => {
        if (!saved) throw new Error('the server has not taken them');
        // something else may have answered in the server's place
        if (![saved].flat().some(record => record?.bulletinId)) throw new Unanswered();
        return { sent: saved, unsent: [] };
      }),
      catchError((error: unknown) => {
        const reason = explainFailure(error, '');
        const problem = reason ? `${FAILURE}: ${reason}` : FAILURE;
        const isRefused = isRefusal(error) && !(error instanceof Unanswered);
        return (isRefused ? of([]) : this.findArrived(letters)).pipe(
          map(arrived => ({
            sent: arrived ?? [],
            unsent: letters.filter(letter => !hasArrived(letter, arrived)),
            problem: arrived ? problem : UNKNOWN,
          })),
        );
      }),
    );
  }

  /** Null when the server does not say. */
  private findArrived(letters: Bulletin[]): Observable<Bulletin[] | null> {
    return this.bulletinService
      .askForBulletins()
      .pipe(map(list => list?.filter(record => letters.some(letter => hasArrived(letter, [record]))) ?? null));
  }
}
