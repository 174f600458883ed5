import { inject, Injectable } from '@angular/core';
import { catchError, defer, EMPTY, mergeMap, type Observable, of } from 'rxjs';
import { Logger, LogLevel } from '../../services/logger';
import { AppStore } from '../../store/app-store';
import { workWhileSignedIn } from '../../store/while-signed-in';
import { setupDisplayValueForAnswers } from './answers';
import type { FormAndInstance, FormInstance } from './form';
import { FormActions } from './form-actions';
import { instanceOf } from './form-and-instance';
import { FormService } from './form-service';
import { markGiven } from './form-signing';
import { FormsBeingSaved } from './forms-being-saved';
import { findInstance } from './instance-identity';
import { rowKey, rowKeyOfAnswer } from './question-rows';
import { SharedForms } from './shared-forms';

const LIMIT = 20_000;

/** A page that is left open shows what others have answered since. */
@Injectable({ providedIn: 'root' })
export class OpenFormNews {
  private readonly formActions = inject(FormActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly formService = inject(FormService);
  private readonly sharedForms = inject(SharedForms);
  private readonly store = inject(AppStore);

  load(): Observable<ReturnType<FormActions['openFormRenewed']>> {
    const open = this.open();
    if (!open || !(open.formInstanceId || open.isRegisterCopy)) return EMPTY;
    const answers = open.questionsAndAnswers.flatMap(({ answer }) => answer ?? []);
    const instance = { ...instanceOf(open), answers };
    if (!this.sharedForms.isShared(instance, open.form)) return EMPTY;
    return defer(() =>
      workWhileSignedIn(this.store, signal => this.sharedForms.read(instance, open.form, signal, LIMIT)),
    ).pipe(
      mergeMap(record => {
        const now = this.open();
        // a save that is under way brings the news itself
        const isOutdated = now?.whenOpened !== open.whenOpened || !!this.formsBeingSaved.find(open);
        if (!now || !record || isOutdated) return EMPTY;
        if (!open.isRegisterCopy) this.formService.listNews(record);
        return of(this.formActions.openFormRenewed(this.withoutUnsent(record, now)));
      }),
      catchError(error => {
        Logger.log(LogLevel.WARN, 'open-form-news', 'load', 'the form stays as it is shown', error);
        return EMPTY;
      }),
    );
  }

  /** What has not reached the server stays on top. */
  private withoutUnsent(record: FormInstance, open: FormAndInstance): FormInstance {
    const { equipmentState, offlineState, staffState } = this.store.getState();
    const { questionsAndAnswers: rows } = open;
    const waiting = findInstance(offlineState, open)?.answers?.filter(({ isFromServer }) => !isFromServer) ?? [];
    const unsent = new Set([...waiting.map(rowKeyOfAnswer), ...rows.filter(({ isDirty }) => isDirty).map(rowKey)]);
    const answers = (record.answers ?? []).filter(answer => !unsent.has(rowKeyOfAnswer(answer)));
    const sources = { equipment: equipmentState.equipment, staff: staffState.staffList };
    return { ...record, answers: markGiven(setupDisplayValueForAnswers(answers, rows, sources), open) };
  }

  private open(): FormAndInstance | null {
    return this.store.getState().formState.selectedFormAndInstance;
  }
}
