import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { firstValueFrom, type Observable, timeout } from 'rxjs';
import type { Attachment } from '../services/attachment';
import { AttachmentService } from '../services/attachment-service';
import { type CapturedImage, FileService, type UploadedFile } from '../services/file-service';
import { Logger, LogLevel } from '../services/logger';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { workWhileSignedIn } from '../store/while-signed-in';
import { AttachmentUtil } from '../ui/attachment-util';
import type { ResourceReference, Task } from './task';
import type { FilesForm } from './task-form';
import { TasksService } from './tasks-service';

const TASK = Configuration.ACTION_PARENT_TYPE_ID;
const REQUEST_TIMEOUT_MS = 60_000;

/**
 * Gives a saved task its files, one request after the other. What fails stays in the form, and trying again goes on
 * from there: each picture goes up once, and after a lost reply the server is asked what it has.
 */
@Injectable({ providedIn: 'root' })
export class TaskFiles {
  private readonly attachmentService = inject(AttachmentService);
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly fileService = inject(FileService);
  private readonly store = inject(AppStore);
  private readonly tasksService = inject(TasksService);

  /** Of which the server may have more than the app has heard. */
  private readonly unsure = new WeakSet<AbstractControl>();

  /** False when something is left to do; the user has been told. Each upload is noted before the next step. */
  save(form: FilesForm, taskId: number, noteUpload?: () => Promise<void>): Promise<boolean> {
    return workWhileSignedIn(this.store, async signal => {
      const attempt = (complaint: string, step: () => Promise<void>) => this.attempt(complaint, step, signal);
      const removed = form.controls.removedAttachments;
      for (const attachment of removed.value) {
        await attempt('There was an error deleting an image.', () => this.deleteAttachment(form, attachment));
      }
      const done = [
        !removed.value.length,
        await attempt('There was an error while uploading the selected images.', () =>
          this.addPictures(form, taskId, signal, noteUpload),
        ),
        await attempt('There was an error deleting resource references.', () => this.deleteReferences(form)),
        await attempt('There was an error adding resource references.', () => this.addReferences(form, taskId, signal)),
      ];
      return done.every(Boolean);
    });
  }

  /** Does without the user what is left to do for a new task; fails when it cannot be done. */
  async finish(form: FilesForm, taskId: number, signal: AbortSignal, noteUpload: () => Promise<void>): Promise<void> {
    await this.addPictures(form, taskId, signal, noteUpload);
    await this.addReferences(form, taskId, signal);
  }

  /** The server may have more of them than the app has heard, as after an earlier run. */
  doubt({ controls }: FilesForm): void {
    this.unsure.add(controls.uploads).add(controls.resourceReferences);
  }

  private async deleteAttachment({ controls }: FilesForm, attachment: Attachment): Promise<void> {
    const { user } = this.store.getState().userState;
    await replyTo(this.attachmentService.deleteAttachment(attachment, user?.staffId ?? undefined));
    controls.removedAttachments.setValue(controls.removedAttachments.value.filter(other => other !== attachment));
  }

  private async addPictures(
    { controls: { uploads, attachments } }: FilesForm,
    taskId: number,
    signal: AbortSignal,
    noteUpload?: () => Promise<void>,
  ): Promise<void> {
    if (!uploads.value.length) return;
    const files: UploadedFile[] = [];
    for (const picture of uploads.value) {
      if (!picture.uploaded) {
        picture.uploaded = await this.upload(picture, signal);
        await noteUpload?.();
      }
      files.push(picture.uploaded);
    }
    const held = (await this.askIfUnsure(uploads, taskId))?.attachments ?? [];
    const known = held.filter(({ fileName }) => files.some(({ filepath }) => filepath === fileName));
    const added = files.filter(({ filepath }) => !known.some(({ fileName }) => filepath === fileName));
    const saved = added.length
      ? await this.add(uploads, this.attachmentService.createAttachmentsFromFiles(added, taskId, TASK), signal)
      : [];
    if (!saved || saved.length < added.length) throw new Error('The server did not save the attachments');
    uploads.setValue([]);
    attachments.setValue([...attachments.value, ...known, ...saved]);
  }

  private async upload(picture: CapturedImage, signal: AbortSignal): Promise<UploadedFile> {
    signal.throwIfAborted();
    const organisationId = this.store.getState().userState.user?.organisationId ?? 0;
    const [file] = (await this.fileService.uploadFilesStandalone([picture], organisationId)) ?? [];
    if (!file) throw new Error('The server did not take the picture');
    return { ...file, name: picture.originalFileName };
  }

  private async deleteReferences({ controls: { removedReferences: removed } }: FilesForm): Promise<void> {
    const ids = removed.value.map(({ resourceReferenceId }) => resourceReferenceId!);
    if (ids.length) await replyTo(this.attachmentService.deleteResourceReferences(ids));
    removed.setValue([]);
  }

  private async addReferences(
    { controls: { resourceReferences } }: FilesForm,
    taskId: number,
    signal: AbortSignal,
  ): Promise<void> {
    const references = resourceReferences.value;
    if (references.every(isSaved)) return;
    const held = (await this.askIfUnsure(resourceReferences, taskId))?.resourceReferences ?? [];
    const added = references.filter(
      reference => !isSaved(reference) && !held.some(({ resourceId }) => resourceId === reference.resourceId),
    );
    if (added.length) {
      await this.add(resourceReferences, this.attachmentService.createResourceReferences(added, taskId, TASK), signal);
    }
    resourceReferences.setValue(references.map(reference => ({ ...reference, parentId: taskId })));
  }

  private async add<Reply>(what: AbstractControl, request$: Observable<Reply>, signal: AbortSignal): Promise<Reply> {
    signal.throwIfAborted();
    this.unsure.add(what);
    const reply = await replyTo(request$);
    this.unsure.delete(what);
    return reply;
  }

  private async askIfUnsure(what: AbstractControl, taskId: number): Promise<Task | undefined> {
    return this.unsure.has(what) ? (await replyTo(this.tasksService.askForTasks(taskId)))[0] : undefined;
  }

  private async attempt(complaint: string, step: () => Promise<void>, signal: AbortSignal): Promise<boolean> {
    try {
      signal.throwIfAborted();
      await step().catch((error: unknown) => {
        // perhaps only the reply was lost: the second try finds what has arrived
        if (error instanceof HttpErrorResponse && !error.status && !signal.aborted) return step();
        throw error;
      });
      return true;
    } catch (error) {
      if (signal.aborted) return false;
      Logger.log(LogLevel.ERROR, 'task-files', 'attempt', complaint, error);
      this.attachmentUtil.showErrorPopup(complaint);
      return false;
    }
  }
}

/** A new one belongs to no task yet. */
const isSaved = ({ parentId }: ResourceReference) => !!parentId;

const replyTo = <Reply>(request$: Observable<Reply>) => firstValueFrom(request$.pipe(timeout(REQUEST_TIMEOUT_MS)));
