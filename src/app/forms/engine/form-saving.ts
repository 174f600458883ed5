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
import { WaitingForms } from '../waiting/waiting-forms';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { replyUnless, whileSignedIn, workWhileSignedIn } from '../../store/while-signed-in';
import {
  attachmentOf,
  newFiles,
  ownerOfFiles,
  readPhoto,
  withFiles,
  withFilesOnDevice,
  withoutRemovedFiles,
} from './answer-files';
import { createAuditEntry, withAuditEntry } from './audit-entry';
import { mergeAnswers } from './answers';
import type { Answer, FormAndInstance, FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormsBeingSaved } from './forms-being-saved';
import { withOthersFiles, withoutMarks, type WorkOfOthers } from './form-merge';
import { moveAnswers, type MovedRepeat, withMovedRepeats } from './others-repeats';
import { askingForMissing, asksForActions } from './requested-actions';
import { SharedForms } from './shared-forms';

const SECONDS = 1000;
/** For the records of all new files; somebody waits for them. */
const RECORDS_LIMIT = 20;

/** For what the server has of a form that may have arrived with its actions, though no reply came back. */
const DOUBT_LIMIT = 20;

export interface SaveTerms {
  /** As its page has it. */
  form?: FormAndInstance;
  /** Signed by somebody. */
  withAudit?: boolean;
  longTimeout?: boolean;
}

/** It may bring only its new answers. */
export type SavedInstance = FormInstance & { others?: WorkOfOthers; movedRepeats?: MovedRepeat[] };

/** What the phone keeps of a form while it is sent. */
interface SafetyCopy {
  name: string;
  instance: FormInstance;
  /** Made for it alone. */
  photos: string[];
}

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
  saveFormInstance(instance: FormInstance, longTimeout = false): Observable<FormInstance> {
    return this.formsBeingSaved
      .inTurn(instance, () => this.send(instance, { longTimeout }))
      .pipe(
        map(({ others: _others, movedRepeats: _moved, ...saved }) => saved),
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
    // a form that waits on the device goes up as a whole: its older answers would overwrite these
    if (!networkStatus || instance.isSavedOffline || this.waitingForms.has(instance)) {
      return this.saveOffline(instance, signal);
    }
    this.formActions.editingInOnlineMode();
    instance = withAuditEntry(instance, createAuditEntry(instance, deviceDetails, networkConnectionType, false));
    let copy = await this.keepCopy(instance, signal);
    let movedRepeats: MovedRepeat[] = [];
    let hasSentFiles = false;
    try {
      const held = await this.readRecord(instance, terms, signal);
      movedRepeats = this.moveRepeats(instance, held, terms.form);
      const answers = moveAnswers(instance.answers ?? [], movedRepeats);
      const prepared =
        held?.answers && this.isShared(instance, terms) ? withOthersFiles(answers, held.answers) : answers;
      if (movedRepeats.length || prepared.some((answer, index) => answer !== answers[index])) {
        instance = { ...instance, answers: prepared };
        copy = await this.keepCopy(instance, signal, copy);
      }
      const uploaded = await this.uploadFiles(instance, signal);
      if (uploaded !== instance) {
        instance = uploaded;
        copy = await this.keepCopy(instance, signal, copy);
        hasSentFiles = true;
      }
      return { ...(await this.post(instance, held, terms, signal)), movedRepeats };
    } catch (error) {
      signal.throwIfAborted();
      Logger.log(LogLevel.WARN, 'form-saving', 'save', reasonOf(error), error);
      if (error instanceof HttpErrorResponse) this.eventService.throwErrorEvent.emit(error);
      // files that were sent are known by their records, even where the phone had no room for those
      const kept = await this.saveOffline((!hasSentFiles && copy?.instance) || instance, signal);
      return { ...kept, movedRepeats };
    } finally {
      if (copy) await this.removeCopy(copy);
    }
  }

  /** What was done here, laid over what the server has; answers the form as it is there now. */
  private async post(
    instance: FormInstance,
    held: FormInstance | null,
    terms: SaveTerms,
    signal: AbortSignal,
  ): Promise<SavedInstance> {
    const { localId } = instance;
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
      ...saved,
      // a reply need not repeat that the action on the form has been made
      createBulletin: false,
      localId,
      isSavedOffline: false,
      blueNoteDirty,
      hasActionInAnswers,
      hasBlueNoteInAnswers,
      notesBefore: undefined,
      isCompletedByOthers: isCompletedByOthers || (!isInDoubt && !form?.isComplete && !!held?.isComplete),
    };
    if (!others) return merged;
    merged.answers = mergeAnswers(held!.answers ?? [], saved.answers ?? []);
    this.sharedForms.update(merged);
    return { ...merged, others };
  }

  /** Before anything of them is sent, so that the page, its next saves and the server agree on their numbers. */
  private moveRepeats(instance: FormInstance, held: FormInstance | null, form?: FormAndInstance): MovedRepeat[] {
    if (!held || !form || !this.isShared(instance, { form })) return [];
    const answers = form.questionsAndAnswers.flatMap(({ answer }) => answer ?? []);
    const moved = this.sharedForms.findMovedRepeats({ ...instance, answers }, held, form.form);
    if (moved.length) {
      this.formActions.repeatsMoved(instance, moved);
      this.formsBeingSaved.change(instance, open => withMovedRepeats(open, moved));
    }
    return moved;
  }

  private isShared(instance: FormInstance, { form }: SaveTerms): boolean {
    return this.sharedForms.isShared(instance, form?.form);
  }

  /** Null for a form that the server does not have yet, and where nobody else can have changed it. */
  private async readRecord(
    instance: FormInstance,
    terms: SaveTerms,
    signal: AbortSignal,
  ): Promise<FormInstance | null> {
    const isInDoubt = this.inDoubt.has(instance.localId);
    if (isInDoubt && asksForActions(instance)) return this.sharedForms.read(instance, signal, DOUBT_LIMIT * SECONDS);
    if (!this.isShared(instance, terms) || (!instance.formInstanceId && !isInDoubt)) return null;
    // a note would replace what others have written
    return terms.withAudit || instance.notesBefore
      ? this.sharedForms.read(instance, signal)
      : this.sharedForms.readNowAndThen(instance, signal);
  }

  /**
   * Keeps the form on the phone while it is sent, in case the app is closed meanwhile, in place of its former copy. A
   * phone without room can still send.
   */
  private async keepCopy(
    instance: FormInstance,
    signal: AbortSignal,
    former?: SafetyCopy,
  ): Promise<SafetyCopy | undefined> {
    if (!Capacitor.isNativePlatform()) return undefined;
    try {
      const onDevice = await withFilesOnDevice(asWaiting(instance), signal);
      const name = await this.waitingForms.keepCopy(onDevice, signal);
      if (former) await this.removeCopy(former, former.photos);
      const given = pathsOf(instance);
      return { name, instance: onDevice, photos: pathsOf(onDevice).filter(path => !given.includes(path)) };
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'form-saving', 'keepCopy', error);
      return former;
    }
  }

  private async removeCopy({ name }: SafetyCopy, photos: string[] = []): Promise<void> {
    try {
      await this.waitingForms.removeCopy(name);
      for (const path of photos) await FileService.removePicture(path);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'form-saving', 'removeCopy', error);
    }
  }

  private async uploadFiles(instance: FormInstance, signal: AbortSignal): Promise<FormInstance> {
    const answers = instance.answers ?? [];
    const files = answers.flatMap(answer => newFiles(answer).map(file => ({ answer, file })));
    if (!files.length) return instance;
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

  private async saveOffline(instance: FormInstance, signal: AbortSignal): Promise<FormInstance> {
    if (!Capacitor.isNativePlatform()) {
      const message = 'Sorry, we cannot save this Form at the moment as we cannot detect a network connection';
      alert(message);
      throw new Error(message);
    }
    try {
      const sent = await withFilesOnDevice(asWaiting(instance), signal);
      const kept = await this.waitingForms.save(sent, signal);
      if (!this.store.getState().networkStatus) {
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

const asWaiting = (instance: FormInstance): FormInstance => ({
  ...instance,
  isModifiedInOfflineMode: true,
  isSavedOffline: true,
  answerDate: instance.answerDate || String(Date.now()),
});

const pathsOf = ({ answers }: FormInstance) =>
  (answers ?? []).flatMap(answer => newFiles(answer).flatMap(({ value }) => value ?? []));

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
