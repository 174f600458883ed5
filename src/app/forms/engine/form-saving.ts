import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { TranslateService } from '@ngx-translate/core';
import { defer, map, type Observable, timeout, TimeoutError } from 'rxjs';
import { AttachmentService } from '../../services/attachment-service';
import { EventService } from '../../services/event-service';
import { FileService } from '../../services/file-service';
import { Logger, LogLevel } from '../../services/logger';
import { NetworkService } from '../../services/network-service';
import { PopUpService } from '../../services/pop-up-service';
import { isRefusal } from '../../services/saving';
import { OfflineUpload } from '../waiting/offline-upload';
import { asWaiting, WaitingForms } from '../waiting/waiting-forms';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { replyUnless, whileSignedIn, workWhileSignedIn } from '../../store/while-signed-in';
import {
  attachmentOf,
  copiesOnDevice,
  newFiles,
  ownerOfFiles,
  readPhoto,
  removePictures,
  withFiles,
  withoutRemovedFiles,
  withServerFiles,
} from './answer-files';
import { createAuditEntry, withAuditEntry } from './audit-entry';
import { mergeAnswers } from './answers';
import type { Answer, FormAndInstance, FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormsBeingSaved } from './forms-being-saved';
import { FormGoneError, FormLockedError } from './form-gone';
import { withoutMarks, type WorkOfOthers } from './form-merge';
import { type MovedRepeat, withMovedRepeats } from './others-repeats';
import { askingForMissing, asksForActions } from './requested-actions';
import { SharedForms } from './shared-forms';

const SECONDS = 1000;
/** For the records of all new files; somebody waits for them. */
const RECORDS_LIMIT = 20;

export interface SaveTerms {
  /** As its page has it. */
  form?: FormAndInstance;
  /** Signed by somebody. */
  withAudit?: boolean;
  longTimeout?: boolean;
  /** Whoever saves so many tells the user what became of them. */
  isOneOfMany?: boolean;
  /** What the server has of it, where whoever saves has just asked; null when it did not say. */
  record?: FormInstance | null;
}

/** It may bring only its new answers. */
export type SavedInstance = FormInstance & {
  others?: WorkOfOthers;
  /** As its page had it, with the numbers that its repeats took. */
  sent?: FormAndInstance;
};

/** Saves forms on the server, or on this phone while the server cannot take them. */
@Injectable({ providedIn: 'root' })
export class FormSaving {
  private readonly appActions = inject(AppActions);
  private readonly attachmentService = inject(AttachmentService);
  private readonly eventService = inject(EventService);
  private readonly fileService = inject(FileService);
  private readonly formActions = inject(FormActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly networkService = inject(NetworkService);
  private readonly offlineUpload = inject(OfflineUpload);
  private readonly popUpService = inject(PopUpService);
  private readonly sharedForms = inject(SharedForms);
  private readonly store = inject(AppStore);
  private readonly translate = inject(TranslateService);
  private readonly waitingForms = inject(WaitingForms);

  /** By their local ids, forms of which the server may have taken more than its replies have said. */
  private readonly inDoubt = new Set<number>();

  /**
   * Emits the instance once, as it was saved; it may bring only its new answers. Fails when neither the server nor the
   * device took it, which the user has then been told.
   */
  saveFormInstance(instance: FormInstance, terms: SaveTerms = {}): Observable<FormInstance> {
    return this.formsBeingSaved
      .inTurn(instance, () => this.send(instance, terms))
      .pipe(
        map(({ others: _others, sent: _sent, ...saved }) => saved),
        whileSignedIn(this.store),
      );
  }

  /**
   * The same for whoever has the form's turn. A save ends with the stay of the user who began it: the next one would
   * send it as their own.
   */
  send(instance: FormInstance, terms: SaveTerms): Observable<SavedInstance> {
    return defer(() => workWhileSignedIn(this.store, signal => this.save(instance, terms, signal))).pipe(
      whileSignedIn(this.store),
    );
  }

  private async save(changed: FormInstance, terms: SaveTerms, signal: AbortSignal): Promise<SavedInstance> {
    signal.throwIfAborted();
    const { deviceDetails, networkConnectionType, networkStatus } = this.store.getState();
    let instance = withoutRemovedFiles(changed);
    let sent = terms.form;
    // a form that waits on the device goes up as a whole: its older answers would overwrite these
    if (!networkStatus || instance.isSavedOffline || this.waitingForms.has(instance)) {
      return { ...(await this.saveOffline(instance, terms, signal)), sent };
    }
    this.formActions.editingInOnlineMode();
    instance = withAuditEntry(instance, createAuditEntry(instance, deviceDetails, networkConnectionType, false));
    await this.formsBeingSaved.keep(instance);
    const compare = async () => {
      const record = await this.readRecord(instance, terms, signal);
      const placed = this.sharedForms.place(instance, record, sent?.form, sent);
      sent = sent && withMovedRepeats(sent, placed.moved);
      this.move(instance, placed.moved);
      if (placed.instance !== instance) {
        instance = placed.instance;
        await this.formsBeingSaved.keep(instance);
      }
      return record;
    };
    try {
      let record = await compare();
      if (hasNewFiles(instance)) {
        const copies = copiesOnDevice(instance);
        instance = await this.uploadFiles(instance, signal);
        if (await this.formsBeingSaved.keep(instance)) await removePictures(copies);
        // that took its time
        record = await compare();
      }
      const saved = await this.post(instance, record, terms, signal).catch(async error => {
        // a phone keeps the form for later, and a browser would tell of a failure where only the reply was lost
        if (Capacitor.isNativePlatform() || isRefusal(error)) throw error;
        record = await compare();
        return this.post(instance, record, terms, signal);
      });
      // a repeat that was added meanwhile may have the number of a colleague's, which the reply has brought
      const open = this.formsBeingSaved.find(instance);
      if (open) this.move(instance, this.sharedForms.place(instance, saved, open.form, open).moved);
      if (instance.isRegisterCopy) {
        // a colleague who saved at the same moment has not seen it, and theirs may be the newest register now
        this.offlineUpload.sent$.next({
          instance: { ...instance, formInstanceId: saved.formInstanceId },
          definition: sent?.form ?? null,
          others: saved.others,
          whenArrived: Date.now(),
        });
      }
      // whichever clock is behind: a colleague's correction must not seem to be older
      const whenTaken = Math.min(saved.whenLastModified ?? Infinity, Date.now());
      return { ...saved, sent: sent && { ...sent, whenTaken } };
    } catch (error) {
      signal.throwIfAborted();
      if (error instanceof FormLockedError && error.isSent) {
        return { ...error.record, localId: instance.localId, isCompletedByOthers: true, sent };
      }
      Logger.log(LogLevel.WARN, 'form-saving', 'save', reasonOf(error), error);
      if (error instanceof HttpErrorResponse) this.eventService.throwErrorEvent.emit(error);
      return { ...(await this.saveOffline(instance, terms, signal, error)), sent };
    }
  }

  private move(instance: FormInstance, moved: MovedRepeat[]): void {
    if (!moved.length) return;
    this.formActions.repeatsMoved(instance, moved);
    this.formsBeingSaved.change(instance, open => withMovedRepeats(open, moved));
  }

  /** What was done here, laid over what the server has; answers the form as it is there now. */
  private async post(
    instance: FormInstance,
    held: FormInstance | null,
    terms: SaveTerms,
    signal: AbortSignal,
  ): Promise<SavedInstance> {
    const { localId, whenCreatedInMobile } = instance;
    const { form, withAudit } = terms;
    const isInDoubt = this.inDoubt.has(localId);
    const { user } = this.store.getState().userState;
    const asking = isInDoubt ? askingForMissing(instance, held, user?.userId) : instance;
    const { instance: request, others } = this.sharedForms.merge(asking, held, form?.form);
    const url = `${this.networkService.serverUrl}/api/formInstances${withAudit ? '?withAudit=true' : ''}`;
    const reply$ = this.networkService.post<FormInstance>(url, withoutMarks(request));
    this.inDoubt.add(localId);
    const saved = await replyUnless(signal, reply$.pipe(timeout(limitOf(request, terms) * SECONDS)));
    if (!saved?.formInstanceId) throw new Error('The server did not save the form');
    this.inDoubt.delete(localId);
    const { blueNoteDirty, hasActionInAnswers, hasBlueNoteInAnswers, isCompletedByOthers } = request;
    const merged: FormInstance = {
      ...withServerFiles(saved),
      // a reply need not repeat that the action on the form has been made
      createBulletin: false,
      // the server has one that has joined a colleague's under theirs
      localId,
      whenCreatedInMobile: whenCreatedInMobile ?? saved.whenCreatedInMobile,
      isSavedOffline: false,
      blueNoteDirty,
      hasActionInAnswers,
      hasBlueNoteInAnswers,
      notesBefore: undefined,
      isCompletedByOthers: isCompletedByOthers || (!isInDoubt && !form?.isComplete && !!held?.isComplete),
    };
    if (!others) return merged;
    return { ...merged, answers: mergeAnswers(held!.answers ?? [], saved.answers ?? []), others };
  }

  /**
   * Null where the form goes out as it is: the server does not have it yet, or nobody else fills it in. It is waited for
   * as long as for the save itself.
   */
  private async readRecord(
    instance: FormInstance,
    terms: SaveTerms,
    signal: AbortSignal,
  ): Promise<FormInstance | null> {
    if (terms.record !== undefined) return terms.record;
    const isInDoubt = this.inDoubt.has(instance.localId);
    const form = terms.form?.form;
    const isToBeRead = this.sharedForms.isShared(instance, form)
      ? this.sharedForms.mayHaveRecord(instance) || isInDoubt
      : isInDoubt && asksForActions(instance);
    return isToBeRead ? this.sharedForms.read(instance, form, signal, limitOf(instance, terms) * SECONDS) : null;
  }

  private async uploadFiles(instance: FormInstance, signal: AbortSignal): Promise<FormInstance> {
    const answers = instance.answers ?? [];
    const files = answers.flatMap(answer => newFiles(answer).map(file => ({ answer, file })));
    void this.popUpService.showLoading('Saving photos...', 20 * SECONDS, 1.5 * SECONDS, true);
    try {
      const entries = files
        .filter(({ file }) => !file.fileName)
        .map(async ({ answer, file: { value, file, sourceType } }) => ({
          ...ownerOfFiles(instance, answer),
          organisationId: instance.organisationId!,
          sourceType: sourceType ?? 'file',
          ...(file ? { file } : { imgBlob: await readPhoto(value!) }),
        }));
      const uploaded = await replyUnless(signal, this.fileService.uploadFiles(await Promise.all(entries)));
      const records$ = defer(() =>
        this.attachmentService.saveMultipleAttachmentsWithPromise(
          files.map(({ file }) => (file.fileName ? file : attachmentOf(uploaded.shift()!))),
        ),
      );
      const records = await replyUnless(signal, records$.pipe(timeout(RECORDS_LIMIT * SECONDS)));
      const filesOf = (answer: Answer) =>
        records.flatMap((file, index) => (files[index].answer === answer ? { ...file, isAddedHere: true } : []));
      return {
        ...instance,
        answers: answers.map(answer => (newFiles(answer).length ? withFiles(answer, filesOf(answer)) : answer)),
      };
    } finally {
      void this.popUpService.dismissCurrentLoading();
    }
  }

  private async saveOffline(
    instance: FormInstance,
    { isOneOfMany }: SaveTerms,
    signal: AbortSignal,
    reason?: unknown,
  ): Promise<FormInstance> {
    const isGone = reason instanceof FormGoneError;
    if (!Capacitor.isNativePlatform()) {
      const message = isGone
        ? `${reason.message}, so it cannot be saved.`
        : 'Sorry, we cannot save this Form at the moment as we cannot detect a network connection';
      if (!isOneOfMany) alert(message);
      throw isGone ? reason : new Error(message);
    }
    try {
      const sent = await asWaiting(isGone ? reason.leave(instance) : instance, signal);
      const kept = await this.waitingForms.save(sent, signal, this.formsBeingSaved.find(instance));
      if (isGone) this.appActions.showAlertMessage(reason.advice, instance.formName ?? '');
      else if (!this.store.getState().networkStatus) {
        this.appActions.showToastMessage(this.translate.instant('networkService.offlineFormSaveMsg'));
      }
      this.formActions.editingInOfflineMode();
      // the answers that were kept before are none of the caller's
      return { ...kept, answers: sent.answers };
    } catch (error) {
      signal.throwIfAborted();
      Logger.log(LogLevel.ERROR, 'form-saving', 'saveOffline', error);
      this.appActions.showAlertMessage(
        'We could not save this on your device. Please free some space and save it again.',
      );
      throw error;
    }
  }
}

const hasNewFiles = ({ answers }: FormInstance) => !!answers?.some(answer => newFiles(answer).length);

/** In seconds; a long form takes the server longer. */
function limitOf({ answers }: FormInstance, { form, longTimeout, withAudit }: SaveTerms): number {
  if (!withAudit) return longTimeout ? 20 : 10;
  if (form?.form.formPurpose === 'Quiz') return 30;
  const count = answers?.length ?? 0;
  return count > 50 ? 50 : count > 40 ? 40 : count > 30 ? 30 : count > 20 ? 25 : 15;
}

function reasonOf(error: unknown): string {
  if (error instanceof TimeoutError) return 'timed out, saving offline';
  return error instanceof HttpErrorResponse
    ? 'connected but internet is not working, saving offline'
    : 'saving offline';
}
