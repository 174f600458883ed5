import { inject, Injectable } from '@angular/core';
import {
  catchError,
  defer,
  EMPTY,
  exhaustMap,
  filter,
  mergeMap,
  type Observable,
  of,
  switchMap,
  takeWhile,
  timer,
} from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { isEditorOpen } from '../../services/overlays';
import { actionsOfType } from '../../store/actions-of-type';
import { AppStore, type Epic } from '../../store/app-store';
import { workWhileSignedIn } from '../../store/while-signed-in';
import { isUndone } from './answer-merge';
import { setupDisplayValueForAnswers } from './answers';
import type { Answer, FormAndInstance, FormInstance } from './form';
import { FormActions } from './form-actions';
import { instanceOf } from './form-and-instance';
import { FormLockedError } from './form-gone';
import { FormService } from './form-service';
import { markGiven } from './form-signing';
import { FormsBeingSaved } from './forms-being-saved';
import { findInstance } from './instance-identity';
import { findMove } from './others-repeats';
import { rowKey, rowKeyOfAnswer } from './question-rows';
import { SharedForms } from './shared-forms';

const LIMIT = 20_000;
const REGISTER_RENEWED_EVERY = 5 * 60_000;

/** A page that is left open shows what others have answered since. */
@Injectable({ providedIn: 'root' })
export class OpenFormNews {
  private readonly formActions = inject(FormActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly formService = inject(FormService);
  private readonly sharedForms = inject(SharedForms);
  private readonly store = inject(AppStore);

  /**
   * Where the newest entries of a register have not come in time, its page shows them as soon as they are there; and later
   * ones, as a register may stay open on the office's screen all day.
   */
  readonly renewRegister: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_AND_INSTANCE_PROCESSED'),
      switchMap(({ combinedFormAndInstance: { isNewest, isPristinePinnedForm } }) =>
        isPristinePinnedForm
          ? timer(isNewest ? REGISTER_RENEWED_EVERY : 0, REGISTER_RENEWED_EVERY).pipe(
              takeWhile(() => !!this.open()),
              // whoever is answering has not seen what would change beneath
              filter(() => !isEditorOpen()),
              exhaustMap(() => this.load()),
            )
          : EMPTY,
      ),
    );

  load(): Observable<ReturnType<FormActions['openFormRenewed']>> {
    const open = this.open();
    if (!open || !(open.formInstanceId || open.isRegisterCopy)) return EMPTY;
    const answers = open.questionsAndAnswers.flatMap(({ answer }) => answer ?? []);
    const instance = { ...instanceOf(open), answers };
    if (!this.sharedForms.isShared(instance, open.form)) return EMPTY;
    return defer(() =>
      workWhileSignedIn(this.store, signal =>
        this.sharedForms.read(instance, open.form, signal, LIMIT).catch(recordOfLocked),
      ),
    ).pipe(
      mergeMap(record => {
        const now = this.open();
        // a save that is under way brings the news itself
        const isOutdated = now?.whenOpened !== open.whenOpened || !!this.formsBeingSaved.find(open);
        if (!now || !record || isOutdated) return EMPTY;
        if (this.isUndone(now, record)) {
          // its save brings the news, too
          this.formActions.saveDynamicForm(null);
          return EMPTY;
        }
        if (!open.isRegisterCopy) this.formService.listNews(record);
        return of(this.formActions.openFormRenewed(this.withoutOwn(record, now, open)));
      }),
      catchError(error => {
        Logger.log(LogLevel.WARN, 'open-form-news', 'load', 'the form stays as it is shown', error);
        return EMPTY;
      }),
    );
  }

  /** Whether a colleague who saved at the same moment has written over what was entered here. */
  private isUndone(open: FormAndInstance, record: FormInstance): boolean {
    const held = new Map(record.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
    const isGone = open.questionsAndAnswers.some(row => {
      const theirs = held.get(rowKey(row));
      if (!theirs) return row.addedAs && row.answer?.answerId;
      return open.isRegisterCopy && row.answer && !row.isDirty && isUndone(row.answer, theirs);
    });
    const { moved } = this.sharedForms.place(instanceOf(open), record, open.form, open);
    return !open.isSavedOffline && (isGone || !!moved.length);
  }

  /** What has not reached the server stays on top, and so does what was saved while it was asked. */
  private withoutOwn(record: FormInstance, open: FormAndInstance, asked: FormAndInstance): FormInstance {
    const { equipmentState, offlineState, staffState } = this.store.getState();
    const { questionsAndAnswers: rows } = open;
    const waiting = findInstance(offlineState, open)?.answers?.filter(({ isFromServer }) => !isFromServer) ?? [];
    const former = new Map(asked.questionsAndAnswers.map(row => [rowKey(row), row.answer]));
    const changed = rows.filter(row => row.isDirty || row.answer !== former.get(rowKey(row)));
    const own = new Set([...waiting.map(rowKeyOfAnswer), ...changed.map(rowKey)]);
    // a repeat that waits leaves its number to that of a colleague once it is sent
    const { moved } = this.sharedForms.place(instanceOf(open), record, open.form, open);
    const isOwn = (answer: Answer) => own.has(rowKeyOfAnswer(answer)) || !!findMove(answer, moved);
    const answers = (record.answers ?? []).filter(answer => !isOwn(answer));
    const sources = { equipment: equipmentState.equipment, staff: staffState.staffList };
    return { ...record, answers: markGiven(setupDisplayValueForAnswers(answers, rows, sources), open) };
  }

  private open(): FormAndInstance | null {
    return this.store.getState().formState.selectedFormAndInstance;
  }
}

/** What nobody may change any more is still news. */
function recordOfLocked(error: unknown): FormInstance {
  if (error instanceof FormLockedError) return error.record;
  throw error;
}
