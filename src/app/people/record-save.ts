import { filter, firstValueFrom, type Observable, startWith, switchMap, take } from 'rxjs';

/** What became of the record that was sent to the server last. */
export type RecordSave = 'saving' | 'saved' | 'failed' | null;

/** Resolves once the server has answered; why it has not taken the record, the user has been told. */
export async function isSaved(save$: Observable<RecordSave>): Promise<boolean> {
  return (await firstValueFrom(save$.pipe(filter(save => save !== 'saving')))) === 'saved';
}

/** What was asked for before a record was saved may not know of it: it is asked for again. */
export const askAgainAfter = <Reply>(saved$: Observable<unknown>, ask: () => Observable<Reply>): Observable<Reply> =>
  saved$.pipe(startWith(null), switchMap(ask), take(1));
