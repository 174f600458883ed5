import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { ActionEdit, Bulletin } from '../bulletins/bulletin';
import type { UnsentPhoto } from '../equipment/equipment-photos';
import { AppStore } from '../store/app-store';
import { workWhileSignedIn } from '../store/while-signed-in';
import type { TaskChange } from '../tasks/task-changes';
import type { UnsentTask } from '../tasks/task-saving';
import { type CapturedImage, fetchBlob, FileService } from './file-service';
import { Logger, LogLevel } from './logger';
import { Turns } from './turns';

/** By kind, what a later run of the app needs to go on with a record. */
export interface UnsentRecords {
  action: ActionEdit;
  messages: Bulletin[];
  photo: UnsentPhoto;
  task: UnsentTask;
  taskChange: TaskChange;
}
export type UnsentKind = keyof UnsentRecords;

/** A new record that the server may not have, or not with all of its files, or the change of one that it has. */
export interface Parcel<Kind extends UnsentKind = UnsentKind> {
  id: string;
  kind: Kind;
  userId: number;
  organisationId: number;
  record: UnsentRecords[Kind];
}

const KEY = 'outbox';

/** Keeps new records and changes on the phone until the server has them, in case the app is closed before. A browser keeps none. */
@Injectable({ providedIn: 'root' })
export class Outbox {
  private readonly store = inject(AppStore);

  private readonly turns = new Turns();
  /** As on the disk; null until it is read. */
  private parcels: Parcel[] | null = null;
  /** Those of an earlier run of the app, until somebody sees to them. */
  private left: Parcel[] = [];

  /** The record is on the disk when this ends. Without room there it goes on its way all the same. */
  keep<Kind extends UnsentKind>(kind: Kind, id: string, record: UnsentRecords[Kind]): Promise<void> {
    const { user } = this.store.getState().userState;
    return workWhileSignedIn(this.store, signal =>
      this.change(parcels => {
        // a sign-out leaves nothing behind
        if (!user || signal.aborted) return parcels;
        const { userId, organisationId } = user;
        return [...parcels.filter(parcel => parcel.id !== id), { id, kind, userId, organisationId, record }];
      }),
    );
  }

  /** Once the server has it, or the user has given it up; with a record, unless a newer one has taken its place. */
  remove(id: string, record?: Parcel['record']): Promise<void> {
    const isGone = (parcel: Parcel) => parcel.id === id && (!record || parcel.record === record);
    return this.change(parcels => (parcels.some(isGone) ? parcels.filter(parcel => !isGone(parcel)) : parcels));
  }

  async isEmpty(): Promise<boolean> {
    await this.change(parcels => parcels);
    return !this.parcels?.length;
  }

  /** At sign-out. The next start removes the pictures that nothing holds any more. */
  clear(): Promise<void> {
    return this.change(() => (this.left = []));
  }

  /** What an earlier run of the app has left to the user; only once. */
  async takeLeft(): Promise<Parcel[]> {
    await this.change(parcels => parcels);
    const { left } = this;
    this.left = [];
    const { user } = this.store.getState().userState;
    return left.filter(
      ({ userId, organisationId }) => userId === user?.userId && organisationId === user.organisationId,
    );
  }

  /** As it is now; nothing when it is there no more. */
  find<Kind extends UnsentKind>({ id }: Parcel<Kind>): Parcel<Kind> | undefined {
    return this.parcels?.find(parcel => parcel.id === id) as Parcel<Kind> | undefined;
  }

  /** Copies pictures into the app's own folder: the system clears the one in which a camera leaves them. */
  async keepPictures(pictures: CapturedImage[]): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    try {
      // one after the other, since each is in memory while it is copied
      for (const picture of pictures) {
        if (picture.copy) continue;
        const { CameraUtil } = await import('./camera-util');
        const photo = await fetchBlob(Capacitor.convertFileSrc(picture.content.value));
        picture.copy = (await FileService.savePicture(await CameraUtil.convertBlobToBase64(photo))).filepath;
      }
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'outbox', 'keepPictures', error);
    }
  }

  /** The pictures of an earlier run, as this one can show and send them. */
  async findPictures(pictures: CapturedImage[]): Promise<CapturedImage[]> {
    return Promise.all(
      pictures.map(async picture => {
        if (!picture.copy) return picture;
        const address = await FileService.resolveUri(picture.copy);
        return { ...picture, displayUrl: address, content: { type: 'dataUrl' as const, value: address } };
      }),
    );
  }

  private async change(update: (parcels: Parcel[]) => Parcel[]): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    const { write } = await import('./file-storage');
    await this.turns
      .take(async () => {
        const held = this.parcels ?? (await this.readLeft());
        const parcels = update(held);
        if (parcels === held) return;
        this.parcels = parcels;
        await write(KEY, parcels.length ? [JSON.stringify(parcels)] : []);
      })
      .catch(error => Logger.log(LogLevel.ERROR, 'outbox', 'change', error));
  }

  /**
   * A phone that loses its power may leave an empty file, or a damaged one: what cannot be read counts as empty, and is
   * tried again until something new takes its place.
   */
  private async readLeft(): Promise<Parcel[]> {
    const { read } = await import('./file-storage');
    try {
      const [text] = await read(KEY);
      return (this.left = this.parcels = text ? (JSON.parse(text) as Parcel[]) : []);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'outbox', 'readLeft', error);
      return [];
    }
  }
}
