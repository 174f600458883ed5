import { inject, Injectable } from '@angular/core';
import { catchError, firstValueFrom, type Observable, of, timeout } from 'rxjs';
import type { AnswerAttachment } from '../forms/engine/form';
import type { Resource } from '../library/resource';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import type { Attachment } from './attachment';
import type { UploadedFile } from './file-service';
import { Logger, LogLevel } from './logger';
import { NetworkService } from './network-service';

/** Links uploaded files, and items of the library, to the records that they belong to. */
@Injectable({ providedIn: 'root' })
export class AttachmentService {
  private readonly networkService = inject(NetworkService);
  private readonly store = inject(AppStore);

  retrieveAttachmentDetail(parentTypeId: number, parentId: number): Observable<Attachment[] | null> {
    return this.networkService.get(`${this.url}/attachments?parentTypeId=${parentTypeId}&parentId=${parentId}`);
  }

  /** Records an uploaded file for its answer; fails unless the server answers with the saved record. */
  async saveAttachmentWithPromise(attachment: AnswerAttachment): Promise<AnswerAttachment> {
    const { fileName, name, mimeType, sourceType, formInstanceId, questionId, repeatId, isEquipment } = attachment;
    const { userState, organisationState } = this.store.getState();
    const saved = await firstValueFrom(
      this.networkService.post<Attachment>(`${this.url}/attachments`, {
        parentTypeId: Configuration.ANSWER_PARENT_TYPE_ID,
        fileName,
        name,
        mimeType,
        sourceType,
        organisationId: userState.user?.organisationId,
        organisationGroupId: organisationState?.organisationGroupId,
      }),
    );
    if (!saved?.attachmentId) throw new Error('The server did not save the attachment');
    return { ...saved, formInstanceId: formInstanceId ?? -1, questionId, repeatId, isEquipment };
  }

  async saveMultipleAttachmentsWithPromise(attachments: AnswerAttachment[]): Promise<AnswerAttachment[]> {
    try {
      return await Promise.all(attachments.map(attachment => this.saveAttachmentWithPromise(attachment)));
    } catch (cause) {
      Logger.log(LogLevel.ERROR, 'attachment-service', 'saveMultipleAttachmentsWithPromise', 'failed', cause);
      throw new Error('AttachmentService.saveMultipleAttachmentsWithPromise failed', { cause });
    }
  }

  /** Null when there are no files, or nothing was saved. */
  createAttachmentsFromFiles(
    files: UploadedFile[] | null,
    parentId: number,
    parentTypeId: number,
  ): Observable<Attachment[] | null> {
    if (!files?.length) return of(null);
    const { user } = this.store.getState().userState;
    const attachments = files.map(({ name, filename, filepath, mimetype }) => ({
      attachmentId: -1,
      name: name ?? filename,
      parentTypeId,
      parentId,
      fileName: filepath,
      createdByStaffId: user?.staffId,
      mimeType: mimetype,
      path: `${Configuration.currentServerUrl}/uploads/${filename}`,
      formInstanceId: null,
      questionId: null,
      repeatId: null,
      isEquipment: null,
      sourceType: 'file',
      organisationId: user?.organisationId,
    }));
    return this.networkService.post<Attachment[]>(`${this.url}/attachments/multiple`, attachments).pipe(
      timeout(60_000),
      catchError(error => {
        Logger.log(LogLevel.ERROR, 'attachment-service', 'createAttachmentsFromFiles', 'error', error);
        throw error;
      }),
    );
  }

  deleteAttachment({ attachmentId }: AnswerAttachment, staffId = -1): Observable<Attachment | null> {
    return this.networkService.post(`${this.url}/attachments/delete`, { id: attachmentId, deletedByStaffId: staffId });
  }

  createResourceReferences(
    resources: Pick<Resource, 'resourceId'>[],
    parentId: number,
    parentTypeId: number,
  ): Observable<unknown> {
    const references = resources.map(({ resourceId }) => ({ resourceId, parentTypeId, parentId }));
    return this.networkService.post(`${this.url}/resourceReferences`, references);
  }

  deleteResourceReferences(resourceReferenceIds: number[]): Observable<unknown> {
    const references = resourceReferenceIds.map(resourceReferenceId => ({ resourceReferenceId }));
    return this.networkService.post(`${this.url}/resourceReferences/delete`, references);
  }

  private get url(): string {
    return `${this.networkService.serverUrl}/api`;
  }
}
