import { inject, Injectable } from '@angular/core';
import { catchError, firstValueFrom, of, timeout } from 'rxjs';
import type { Attachment } from '../services/attachment';
import { AttachmentService } from '../services/attachment-service';
import { type CapturedImage, FileService } from '../services/file-service';
import { Outbox } from '../services/outbox';
import { Configuration } from '../store/configuration';
import type { Equipment } from './equipment';

/** For a slow line. */
const REPLY_LIMIT_MS = 60_000;

type Item = Pick<Equipment, 'plantId' | 'name' | 'organisationId'>;

export interface UnsentPhoto {
  item: Item;
  photo: CapturedImage;
}

/** Gives items their photos. One that does not arrive stays on the phone for its next start. */
@Injectable({ providedIn: 'root' })
export class EquipmentPhotos {
  private readonly attachmentService = inject(AttachmentService);
  private readonly fileService = inject(FileService);
  private readonly outbox = inject(Outbox);

  async add({ plantId, name, organisationId }: Item, photo: CapturedImage, signal: AbortSignal): Promise<Attachment> {
    const parcelId = `photo-${plantId}`;
    const keep = () => this.outbox.keep('photo', parcelId, { item: { plantId, name, organisationId }, photo });
    await this.outbox.keepPictures([photo]);
    await keep();
    if (!photo.uploaded) {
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
    const isUploaded = ({ fileName }: Attachment) => fileName === uploaded.filepath;
    const attachment = created?.[0] ?? (await this.askForPhotos(plantId)).find(isUploaded);
    if (!attachment) throw new Error('The server did not save the attachment');
    await this.outbox.remove(parcelId);
    return attachment;
  }

  /** As the server has them now. */
  async askForPhotos(plantId: number): Promise<Attachment[]> {
    const photos$ = this.attachmentService.retrieveAttachmentDetail(Configuration.EQUIPMENT_PARENT_TYPE_ID, plantId);
    const photos = await firstValueFrom(photos$.pipe(timeout(REPLY_LIMIT_MS)));
    if (!photos) throw new Error('The server says nothing about the photos');
    return photos;
  }
}
