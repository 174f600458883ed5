import { inject, Injectable } from '@angular/core';
import { catchError, firstValueFrom, of, timeout } from 'rxjs';
import type { Attachment } from '../services/attachment';
import { AttachmentService } from '../services/attachment-service';
import { type CapturedImage, FileService } from '../services/file-service';
import { Outbox } from '../services/outbox';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import type { Equipment } from './equipment';

/** For a slow line. */
const REPLY_LIMIT_MS = 60_000;

/** Its photo is the first of its files. */
type Item = Pick<Equipment, 'plantId' | 'name' | 'organisationId' | 'attachments'>;

export interface UnsentPhoto {
  item: Item;
  photo: CapturedImage;
}

const parcelOf = (plantId: number) => `photo-${plantId}`;

/** Gives items their photos. One that does not take its place stays on the phone for its next start. */
@Injectable({ providedIn: 'root' })
export class EquipmentPhotos {
  private readonly attachmentService = inject(AttachmentService);
  private readonly fileService = inject(FileService);
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);

  /** What an earlier try has sent is not sent again. */
  async add(item: Item, photo: CapturedImage, signal: AbortSignal): Promise<Attachment> {
    const { plantId, name, organisationId, attachments } = item;
    const record = { item: { plantId, name, organisationId, attachments }, photo };
    const keep = () => this.outbox.keep('photo', parcelOf(plantId), record);
    const find = async () =>
      (await this.askForPhotos(plantId)).find(({ fileName }) => fileName === photo.uploaded?.filepath);
    await this.outbox.keepPictures([photo]);
    await keep();
    if (photo.uploaded) {
      const found = await find();
      if (found) return found;
    } else {
      [photo.uploaded] = (await this.fileService.uploadFilesStandalone([photo], organisationId)) ?? [];
      // somebody else may have signed in during a long upload
      signal.throwIfAborted();
      if (!photo.uploaded) throw new Error('The server did not take the photo');
      await keep();
    }
    const { uploaded } = photo;
    const created = await firstValueFrom(
      this.attachmentService
        .createAttachmentsFromFiles([uploaded], plantId, Configuration.EQUIPMENT_PARENT_TYPE_ID)
        .pipe(catchError(() => of(null))),
    );
    // perhaps only the reply was lost
    const attachment = created?.[0] ?? (await find());
    if (!attachment) throw new Error('The server did not save the attachment');
    return attachment;
  }

  /** Deletes the photo that it replaces: the first one by now, whoever has taken that. The item's other files stay. */
  async putFirst(added: Attachment, plantId: number, signal: AbortSignal): Promise<true> {
    const [first, ...others] = await this.askForPhotos(plantId);
    signal.throwIfAborted();
    if (others.some(({ attachmentId }) => attachmentId === added.attachmentId)) await this.delete(first);
    await this.outbox.remove(parcelOf(plantId));
    return true;
  }

  async delete(photo: Attachment): Promise<true> {
    const staffId = this.store.getState().userState.user?.staffId ?? undefined;
    const deleted$ = this.attachmentService.deleteAttachment(photo, staffId).pipe(timeout(REPLY_LIMIT_MS));
    if (!(await firstValueFrom(deleted$))?.attachmentId) throw new Error('The server did not delete the attachment');
    return true;
  }

  /** As the server has them now. */
  async askForPhotos(plantId: number): Promise<Attachment[]> {
    const photos$ = this.attachmentService.retrieveAttachmentDetail(Configuration.EQUIPMENT_PARENT_TYPE_ID, plantId);
    const photos = await firstValueFrom(photos$.pipe(timeout(REPLY_LIMIT_MS)));
    if (!photos) throw new Error('The server says nothing about the photos');
    return photos;
  }
}
