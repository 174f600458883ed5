import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Filesystem } from '@capacitor/filesystem';
import {
  catchError,
  defer,
  firstValueFrom,
  from,
  map,
  mergeMap,
  type Observable,
  of,
  switchMap,
  timeout,
  toArray,
} from 'rxjs';
import type { AttachmentSourceType } from './attachment';
import type { PreparedFile } from './camera-util';
import { DEVICE_FOLDER, listFiles } from './device-files';
import { throwUnlessMissing } from './file-storage';
import { KeyValueStore } from './key-value-store';
import { Logger, LogLevel } from './logger';
import { NetworkService } from './network-service';

/** A file that the server has taken; an attachment record then links it to its owner. */
export interface UploadedFile {
  /** Under which the server gives it out. */
  filepath: string;
  filename: string;
  mimetype: string;
  /** The picture's own, which the server does not keep. */
  name?: string;
}

/** Which answer a file belongs to. */
interface AnswerFile {
  /** The instance's `localId` before its first save. */
  formInstanceId: number;
  /** For an answer about a category of equipment, the item's id. */
  questionId: number;
  repeatId: number;
  isEquipment: boolean;
  sourceType: AttachmentSourceType;
}

export interface UploadEntry extends AnswerFile {
  organisationId: number;
  /** Chosen in a browser; it goes up under its own name. */
  file?: PreparedFile;
  /** What a photo on the device holds. */
  imgBlob?: Blob;
}

export interface UploadResult extends AnswerFile {
  /** The server's `filepath`. */
  filename: string;
  name: string;
  mimeType: string;
}

/** Shown now, and uploaded when the record that it belongs to is saved. */
export interface CapturedImage {
  displayUrl: string;
  /** A path on the device, or an address that the page itself can read. */
  content: { type: 'uri' | 'dataUrl'; value: string };
  sourceType: AttachmentSourceType;
  originalFileName?: string;
  /** Where the app keeps a copy until the server has the picture and the record that it belongs to. */
  copy?: string;
  /** Once the server has it. */
  uploaded?: UploadedFile;
}

export interface PictureRecord {
  filepath: string;
  /** Shows it in the page. */
  webviewPath: string;
}

const UPLOADS_AT_ONCE = 4;
const UPLOAD_TIMEOUT_MS = 12_000;
/** For a large file on a slow line. */
const LONG_UPLOAD_TIMEOUT_MS = 120_000;

/** Moves files between the device and the server. */
@Injectable({ providedIn: 'root' })
export class FileService {
  private static lastPictureTime = 0;

  private readonly keyValueStore = inject(KeyValueStore);
  private readonly networkService = inject(NetworkService);

  /** Writes a picture, given as a data URL, into the app's folder; a browser has none and keeps it in the record. */
  static async savePicture(picture: string): Promise<PictureRecord> {
    if (!Capacitor.isNativePlatform()) {
      return { filepath: `${Date.now()}.jpeg`, webviewPath: picture };
    }
    // several may be saved within a millisecond, and since the last start the clock may have been set back
    const latest = FileService.lastPictureTime || (await findLatestPicture());
    FileService.lastPictureTime = Math.max(Date.now(), latest + 1, FileService.lastPictureTime + 1);
    const path = `${FileService.lastPictureTime}.jpeg`;
    const { uri } = await Filesystem.writeFile({ path, directory: DEVICE_FOLDER, data: picture });
    return { filepath: uri, webviewPath: Capacitor.convertFileSrc(uri) };
  }

  /** The names of the saved pictures, which tell when each was saved. */
  static async listPictures(): Promise<string[]> {
    return (await listFiles('')).filter(name => /^\d+\.jpeg$/.test(name));
  }

  /** An address by which the page can load a saved picture. */
  static async resolveUri(filepath: string): Promise<string> {
    const { uri } = await Filesystem.getUri(placeOfPicture(filepath));
    return Capacitor.convertFileSrc(uri);
  }

  static async removePicture(filepath: string): Promise<void> {
    await Filesystem.deleteFile(placeOfPicture(filepath));
  }

  /** Whether a picture is in the app's folder no more, nor where it was taken; fails while the device cannot tell. */
  static async isGone(filepath: string): Promise<boolean> {
    try {
      await Filesystem.stat(placeOfPicture(filepath));
      return false;
    } catch (error) {
      throwUnlessMissing(error);
    }
    return Filesystem.stat({ path: filepath }).then(
      () => false,
      () => true,
    );
  }

  /** What a saved picture holds. */
  static async readBlob(filepath: string): Promise<Blob> {
    return fetchBlob(await FileService.resolveUri(filepath));
  }

  /** Results in the order of the entries; fails when one of them does. */
  uploadFiles(entries: UploadEntry[]): Observable<(UploadResult | null)[]> {
    return from(entries).pipe(
      // all at once would time out together on a slow line
      mergeMap((entry, index) => this.uploadFile(entry).pipe(map(result => ({ index, result }))), UPLOADS_AT_ONCE),
      toArray(),
      map(results => results.sort((one, other) => one.index - other.index).map(({ result }) => result)),
    );
  }

  /** Null when the entry holds nothing to send. A photo must be through within the limit. */
  uploadFile(
    { file, imgBlob, organisationId, ...answerFile }: UploadEntry,
    limit = UPLOAD_TIMEOUT_MS,
  ): Observable<UploadResult | null> {
    let upload$: Observable<UploadedFile>;
    if (file) {
      // it may be a long video, which takes its time
      upload$ = this.upload(file, file.name, file.name.slice(0, -4), organisationId);
    } else if (imgBlob) {
      upload$ = this.upload(imgBlob, 'attachment.jpg', 'attachment', organisationId).pipe(timeout(limit));
    } else {
      Logger.log(LogLevel.ERROR, 'file-service', 'uploadFile', 'no Blob to upload');
      return of(null);
    }
    return upload$.pipe(
      map(({ filepath, filename, mimetype }) => ({
        ...answerFile,
        filename: filepath,
        name: filename,
        mimeType: mimetype,
      })),
      catchError(error => {
        Logger.log(LogLevel.ERROR, 'file-service', 'uploadFile', 'failed', error);
        throw error;
      }),
    );
  }

  /** All in one request; null when it failed. */
  async uploadFilesStandalone(images: CapturedImage[], organisationId: number): Promise<UploadedFile[] | null> {
    if (!images.length) return [];
    try {
      const form = new FormData();
      for (const { content, originalFileName } of images) {
        const address = content.type === 'uri' ? Capacitor.convertFileSrc(content.value) : content.value;
        form.append('file', await fetchBlob(address), originalFileName ?? `upload_${Date.now()}.jpg`);
      }
      const reply$ = this.networkService.postFiles<UploadedFile[]>(this.url({ organisationId }), form);
      return await firstValueFrom(reply$.pipe(timeout(LONG_UPLOAD_TIMEOUT_MS)));
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'file-service', 'uploadFilesStandalone', 'failed to upload files to server', error);
      return null;
    }
  }

  /** The picture is a data URL. */
  uploadAvatarPhoto(picture: string, userId: number, organisationId: number): Observable<{ path: string }> {
    const name = `avatar${userId}`;
    return defer(() => fetchBlob(picture)).pipe(
      switchMap(blob => this.upload(blob, `${name}.jpg`, name, organisationId)),
      timeout(UPLOAD_TIMEOUT_MS),
      map(({ filepath }) => ({ path: filepath })),
    );
  }

  /** Keeps the user's own picture on this device. */
  storePicture(picture: PictureRecord): void {
    void this.keyValueStore.set('photos', picture);
  }

  async loadSavedPicturePath(): Promise<PictureRecord | null> {
    const picture = await this.keyValueStore.get<PictureRecord>('photos');
    return picture && Capacitor.isNativePlatform()
      ? { ...picture, webviewPath: await FileService.resolveUri(picture.filepath) }
      : picture;
  }

  private upload(file: Blob, name: string, fileName: string, organisationId: number): Observable<UploadedFile> {
    return this.networkService.postFile<UploadedFile[]>(this.url({ fileName, organisationId }), name, file).pipe(
      map(files => {
        if (!files?.[0]?.filepath) throw new Error('The server did not take the file');
        return files[0];
      }),
    );
  }

  private url(query: Record<string, string | number>): string {
    const pairs = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
    return `${this.networkService.serverUrl}/api/upload?${pairs.join('&')}`;
  }
}

/** An update of the app may have moved its folder since the path was kept. */
const placeOfPicture = (filepath: string) => ({
  path: filepath.slice(filepath.lastIndexOf('/') + 1),
  directory: DEVICE_FOLDER,
});

async function findLatestPicture(): Promise<number> {
  return Math.max(0, ...(await FileService.listPictures()).map(name => parseInt(name)));
}

export async function fetchBlob(address: string): Promise<Blob> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(response.status === 404 ? 'File not found' : 'bad status');
  return response.blob();
}
