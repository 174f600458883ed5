import { inject, Injectable } from '@angular/core';
import { catchError, defer, of, Subject, timeout } from 'rxjs';
import { attachmentOf, findPhoto, ownerOfFiles, withServerFiles } from '../engine/answer-files';
import { mergeAnswers } from '../engine/answers';
import { createAuditEntry, withAuditEntry } from '../engine/audit-entry';
import type { Answer, AnswerAttachment, Form, FormInstance } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { isSameInstance } from '../engine/instance-identity';
import { describeOthers, withoutMarks, type WorkOfOthers } from '../engine/form-merge';
import { FormGoneError, FormLockedError } from '../engine/form-gone';
import { FormService } from '../engine/form-service';
import { askingForMissing } from '../engine/requested-actions';
import { NoNewsError, SharedForms } from '../engine/shared-forms';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { replyUnless, workWhileSignedIn } from '../../store/while-signed-in';
import { AttachmentService } from '../../services/attachment-service';
import { FileService } from '../../services/file-service';
import type { WaitingForm } from './form-instance-table';
import { Logger, LogLevel } from '../../services/logger';
import { NetworkService } from '../../services/network-service';
import { Turns } from '../../services/turns';
import { formsToUpload } from './upload-times';
import { WaitingForms } from './waiting-forms';

/**
 * A request that is never answered must not keep the forms behind it waiting for ever. Nobody waits for these, so that a
 * photo may take its time on a slow line, where it would otherwise never go up.
 */
const FILE_LIMIT_MS = 60_000;
const SAVE_LIMIT_MS = 180_000;
const RECORD_LIMIT_MS = 20_000;
/** For a form that goes last, and keeps no other waiting. */
const LATE_RECORD_LIMIT_MS = 60_000;

/** A form that has gone up, with the marks of what was done to it here. */
export interface SentForm {
  instance: FormInstance;
  definition: Form | null;
  whenArrived: number;
  /** What the server had of it. */
  others?: WorkOfOthers;
  /** Under the numbers that its repeats have left to those of colleagues, until the server knows of it. */
  left?: readonly Answer[];
}

/**
 * Sends the forms that wait on this phone, one after the other and each with its files. What has been sent of a form is
 * kept with it at once, so that the next attempt goes on from there, whenever the app was closed or the server lost.
 */
@Injectable({ providedIn: 'root' })
export class OfflineUpload {
  private readonly appActions = inject(AppActions);
  private readonly attachmentService = inject(AttachmentService);
  private readonly fileService = inject(FileService);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly networkService = inject(NetworkService);
  private readonly sharedForms = inject(SharedForms);
  private readonly store = inject(AppStore);
  private readonly waitingForms = inject(WaitingForms);

  readonly sent$ = new Subject<SentForm>();

  /** No form is ever sent by two runs at once. */
  readonly turns = new Turns();

  /** What the user is to know of the forms that others have changed meanwhile. */
  private news: string[] = [];

  /** Sends one form, or all; answers how many no longer wait. */
  upload(wanted?: FormInstance, isQuiet = false): Promise<number> {
    return this.turns.take(() => workWhileSignedIn(this.store, signal => this.uploadAll(signal, isQuiet, wanted)));
  }

  /** Completes a form that has gone up before, without a word; for whoever has the turn. */
  async sendAgain(instance: FormInstance, record: FormInstance, signal: AbortSignal): Promise<void> {
    const saved = await this.post(instance, signal);
    if (!saved) return;
    const answers = mergeAnswers(record.answers ?? [], saved.answers ?? []);
    this.show({ ...saved, localId: instance.localId, isSavedOffline: false, answers });
  }

  private async uploadAll(signal: AbortSignal, isQuiet: boolean, wanted?: FormInstance): Promise<number> {
    await this.waitingForms.load();
    const waiting = formsToUpload(this.store.getState()).filter(form => !wanted || isSameInstance(form, wanted));
    if (!waiting.length) return 0;
    if (!isQuiet) this.appActions.showUpload(true);

    // one that has failed before may fail again, so it holds up no other
    const queue = waiting.toSorted((one, other) => Number(!!one.failedToUpload) - Number(!!other.failedToUpload));
    let count = 0;
    for (const instance of queue) {
      // nothing is gained by failing the rest one by one
      if (signal.aborted || !this.store.getState().networkStatus) break;
      const outcome = await this.uploadForm(instance, signal);
      if (outcome === 'uploaded') count += 1;
      if (outcome === 'once more') queue.push(instance);
    }
    const news = this.news.splice(0);
    if (news.length && !signal.aborted) this.appActions.showAlertMessage(news.join('\n\n'), 'News of your forms');
    return count;
  }

  private async uploadForm(waiting: FormInstance, signal: AbortSignal): Promise<Outcome> {
    let form = await this.waitingForms.find(waiting);
    try {
      // its photos are recorded under the numbers of their repeats
      if (form && nextFile(form.instance)) form = (await this.compare(form, signal))?.form;
      let next: FileToSend | undefined;
      while (form && (next = nextFile(form.instance))) {
        const instance = withFile(form.instance, next, await this.sendFile(form.instance, next, signal));
        form = (await this.keep({ ...form, instance })) ?? (await this.waitingForms.find(waiting));
      }
      // the user has signed out meanwhile
      if (!form) return 'waits';

      const compared = await this.compare(form, signal);
      // the server could not tell what it has
      if (!compared || !this.store.getState().networkStatus) return 'waits';
      // saved again meanwhile, perhaps with new files
      if (compared.form.whenAddedTime !== form.whenAddedTime) return 'once more';
      ({ form } = compared);
      return await this.sendForm(compared, signal);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'offline-upload', 'uploadForm', 'unable to upload form instance', error);
      if (!form) return 'waits';
      const { instance } = form;
      if (error instanceof FormLockedError && error.isSent) return this.settle(form, error.record);
      if (error instanceof FormGoneError) {
        this.news.push(error.advice);
        const gone = error.leave(instance);
        if (await this.keep({ ...form, instance: gone })) this.show(gone);
        return 'waits';
      }
      await this.keep({ ...form, instance: { ...instance, failedToUpload: true } });
      if (error instanceof NoNewsError && !instance.failedToUpload) return 'once more';
    }
    return 'waits';
  }

  private async sendForm({ form, record, definition }: ComparedForm, signal: AbortSignal): Promise<Outcome> {
    const { deviceDetails, equipmentState, networkConnectionType, staffState, userState } = this.store.getState();
    const entry = createAuditEntry(form.instance, deviceDetails, networkConnectionType, true);
    // it may wait because a reply was lost
    const asking = askingForMissing(withAuditEntry(form.instance, entry), record, userState.user?.userId);
    const { instance, others } = this.sharedForms.merge(asking, record, definition);
    const saved = await this.post(instance, signal);
    if (!saved) {
      Logger.log(LogLevel.WARN, 'offline-upload', 'sendForm', 'no savedFormInstances were returned from server');
      return 'waits';
    }
    const sources = { equipment: equipmentState.equipment, staff: staffState.staffList };
    const news = others && describeOthers(others, definition?.questions ?? [], sources);
    if (news) this.news.push(`${instance.formName}: ${news}`);
    // the reply may bring only what was sent
    const known = others ? record?.answers : form.instance.answers;
    const outcome = await this.settle(form, { ...saved, answers: mergeAnswers(known ?? [], saved.answers ?? []) });
    const { formInstanceId } = saved;
    const sent = { ...form.instance, formInstanceId, saveHistory: instance.saveHistory };
    if (outcome === 'uploaded') this.sent$.next({ instance: sent, definition, others, whenArrived: Date.now() });
    return outcome;
  }

  /** With what the server has of it; nothing when the form is gone. */
  private async compare(form: WaitingForm, signal: AbortSignal): Promise<ComparedForm | undefined> {
    const { instance } = form;
    const inUse = this.store.getState().formState.availableForms?.find(({ formId }) => formId === instance.formId);
    const limit = instance.failedToUpload ? LATE_RECORD_LIMIT_MS : RECORD_LIMIT_MS;
    const record = await this.sharedForms.read(instance, inUse, signal, limit);
    const definition = inUse ?? (record && (await this.findFormerForm(instance, signal)));
    const placed = this.sharedForms.place(instance, record, definition);
    if (placed.instance === instance) return { form, record, definition };
    const kept = await this.keep({ ...form, instance: placed.instance });
    if (kept) {
      if (placed.moved.length) this.formActions.repeatsMoved(instance, placed.moved);
      return { form: kept, record, definition };
    }
    const newer = await this.waitingForms.find(instance);
    return newer && this.compare(newer, signal);
  }

  private findFormerForm({ formId, organisationId }: FormInstance, signal: AbortSignal): Promise<Form | null> {
    const form$ = this.formService.retrieveFormDetail(formId, organisationId ?? undefined);
    return replyUnless(signal, form$.pipe(catchError(() => of(null))));
  }

  /**
   * Answers the form as it is kept; nothing when it was saved again since, or is gone. A phone without room can still
   * send: the server knows a form that comes again.
   */
  private async keep(form: WaitingForm): Promise<WaitingForm | undefined> {
    try {
      return (await this.waitingForms.replace(form)) ? form : undefined;
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'offline-upload', 'keep', 'update error', error);
      return form;
    }
  }

  /** Answers the file one step further: uploaded, or recorded for its answer. Null for a photo that is gone. */
  private async sendFile(
    instance: FormInstance,
    { answer, file }: FileToSend,
    signal: AbortSignal,
  ): Promise<AnswerAttachment | null> {
    if (file.fileName) return this.saveAttachment(file, signal);
    const imgBlob = file.value && (await findPhoto(file.value));
    if (!imgBlob) {
      Logger.log(LogLevel.ERROR, 'offline-upload', 'sendFile', 'a photo is gone', file.value);
      this.appActions.showToastMessage(`A photo of ${instance.formName} is no longer on this device`);
      return null;
    }
    const uploaded = await replyUnless(
      signal,
      this.fileService.uploadFile(
        {
          ...ownerOfFiles(instance, answer),
          organisationId: instance.organisationId!,
          sourceType: file.sourceType ?? 'camera',
          imgBlob,
        },
        FILE_LIMIT_MS,
      ),
    );
    return { ...file, ...attachmentOf(uploaded!) };
  }

  private saveAttachment(attachment: AnswerAttachment, signal: AbortSignal): Promise<AnswerAttachment> {
    const saved$ = defer(() => this.attachmentService.saveAttachmentWithPromise(attachment));
    return replyUnless(signal, saved$.pipe(timeout(FILE_LIMIT_MS)));
  }

  private async post(instance: FormInstance, signal: AbortSignal): Promise<FormInstance | undefined> {
    const url = `${this.networkService.serverUrl}/api/formInstances/saveAll`;
    const answers = instance.answers?.filter(({ isFromServer }) => !isFromServer);
    const reply$ = this.networkService.post<FormInstance[]>(url, [withoutMarks({ ...instance, answers })]);
    const saved = await replyUnless(signal, reply$.pipe(timeout(SAVE_LIMIT_MS)));
    return saved?.map(withServerFiles).find(({ formInstanceId }) => formInstanceId);
  }

  private async settle(sent: WaitingForm, saved: FormInstance): Promise<Outcome> {
    const { localId, whenCreatedInMobile } = sent.instance;
    if (await this.waitingForms.remove(sent)) {
      this.show({ ...saved, localId, whenCreatedInMobile, isSavedOffline: false });
      return 'uploaded';
    }
    const newer = await this.waitingForms.find(sent.instance);
    if (!newer) return 'waits';
    await this.keep({ ...newer, instance: { ...newer.instance, formInstanceId: saved.formInstanceId } });
    return 'once more';
  }

  /** To the lists: it may be done now, or due again. */
  private show(instance: FormInstance): void {
    const { organisationState, selectedDate, siteState } = this.store.getState();
    const { startOfWeekDay } = organisationState ?? {};
    this.formActions.updateFormInstance(instance, selectedDate, startOfWeekDay, siteState.selectedSite);
  }
}

/** Those that were saved again meanwhile, or whose record did not come, go last. */
type Outcome = 'uploaded' | 'once more' | 'waits';

interface ComparedForm {
  form: WaitingForm;
  record: FormInstance | null;
  definition: Form | null;
}

interface FileToSend {
  answer: Answer;
  file: AnswerAttachment;
}

function nextFile({ answers }: FormInstance): FileToSend | undefined {
  for (const answer of answers ?? []) {
    const file = answer.attachments?.find(({ attachmentId }) => !attachmentId);
    if (file) return { answer, file };
  }
  return undefined;
}

function withFile(instance: FormInstance, { answer, file }: FileToSend, sent: AnswerAttachment | null) {
  const kept = sent && { ...sent, isAddedHere: true };
  const attachments = answer.attachments!.flatMap(held => (held === file ? (kept ?? []) : held));
  return { ...instance, answers: instance.answers!.map(held => (held === answer ? { ...answer, attachments } : held)) };
}
