/*
 * Finishes or hands back an equipment photo that was still waiting in the outbox. One path sends
 * it without the user: it compares the photos now on the item, uploads the picture, puts it first
 * and updates the list in the store. The other path opens the equipment editor with the photo
 * filled in and then clears the parcel. Both work from the parcel's record, which holds the item
 * as it was when the photo was taken up.
 */
import { inject, Injectable } from '@angular/core';
import { findEquipment } from '../forms/engine/display-values';
import { Outbox, type Parcel } from '../services/outbox';
import { AppStore } from '../store/app-store';
import type { Delivery } from '../shell/deliveries';
import { EquipmentActions } from './equipment-actions';
import { EquipmentEditor } from './equipment-editor';
import { EquipmentPhotos, type UnsentPhoto } from './equipment-photos';

const PHOTO_PAGE = 1;

/** Sees to the photo of an item that was on its way when the app was closed. */
@Injectable({ providedIn: 'root' })
export class PhotoDelivery implements Delivery<'photo'> {
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentEditor = inject(EquipmentEditor);
  private readonly equipmentPhotos = inject(EquipmentPhotos);
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);

  async finish({ record: { item, photo } }: Parcel<'photo'>, signal: AbortSignal): Promise<boolean> {
    // The item in the parcel may be out of date, so its first attachment is compared with a fresh
    // answer. If the record has attachment 7 and the first is now 9, there is nothing left to
    // send; if it is still 7, or there are no photos, the upload goes ahead.
    const [first] = await this.equipmentPhotos.askForPhotos(item.plantId);
    // it may have taken its place, or somebody has taken another one since
    if (first && first.attachmentId !== item.attachments?.[0]?.attachmentId) return true;
    const [found] = await this.outbox.findPictures([photo]);
    const attachment = await this.equipmentPhotos.add(item, found, signal);
    // This needs the attachment that add returns, so the two calls cannot be swapped or run side
    // by side.
    await this.equipmentPhotos.putFirst(attachment, item.plantId, signal);
    // Read after the uploads, so that changes made to the list in the meantime are kept. When no
    // list is loaded, withPhoto is undefined and the store is left alone.
    const { equipment } = this.store.getState().equipmentState;
    const withPhoto = equipment?.map(held =>
      held.plantId === item.plantId ? { ...held, attachments: [attachment] } : held,
    );
    if (withPhoto) this.equipmentActions.equipmentListLoaded(withPhoto);
    return true;
  }

  nameOf({ item }: UnsentPhoto): string {
    return `the photo of "${item.name}"`;
  }

  async offer(parcel: Parcel<'photo'>, isWanted: boolean): Promise<void> {
    const { item, photo } = parcel.record;
    const held = findEquipment(this.store.getState().equipmentState.equipment, item.plantId);
    // An item that is no longer in the loaded list cannot be opened, so its parcel stays in the
    // outbox.
    if (!isWanted || !held) return;
    // The item from the store is opened, not the older copy in the parcel.
    const wasOpen = await this.equipmentEditor.openEquipmentPage(held, null, PHOTO_PAGE, true, { photo });
    // unless another try has failed, it is given up
    if (wasOpen && this.outbox.find(parcel) === parcel) await this.outbox.remove(parcel.id);
  }
}
