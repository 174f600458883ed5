import { filter, firstValueFrom, type Observable } from 'rxjs';

/** What became of the record that was sent to the server last. */
export type RecordSave = 'saving' | 'saved' | 'failed' | null;

/**
 * Resolves once the server has answered; why it has not taken the record, the user has been told.
 * False, too, when the stream ends before, as when the user has left the page.
 */
export async function isSaved(save$: Observable<RecordSave>): Promise<boolean> {
  return (await firstValueFrom(save$.pipe(filter(save => save !== 'saving')), { defaultValue: null })) === 'saved';
}
