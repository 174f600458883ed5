import { computed, inject, Injectable, signal } from '@angular/core';
import { AppActions } from '../../store/app-actions';
import { TaskEditors } from '../../tasks/task-editors';
import { PictureModals } from '../../ui/picture-modals';
import { type AttachmentDisplayItem, setupAttachment } from '../engine/answer-files';
import type { AnswerAttachment, BulletinCreation, TempAttachment } from '../engine/form';
import { AddPhotos, newTempId } from './add-photos';
import { EDITED_FIELD } from './edited-field';
import { EditNote } from './edit-note';
import { UNSAVED_ACTION } from './unsaved-action';

/** What people add to a value while its editor is open: photos and other files, a note, a corrective action. */
@Injectable()
export class AnswerAdditions {
  private readonly addPhotos = inject(AddPhotos);
  private readonly appActions = inject(AppActions);
  private readonly editNote = inject(EditNote);
  private readonly field = inject(EDITED_FIELD);
  private readonly pictureModals = inject(PictureModals);
  private readonly taskEditors = inject(TaskEditors);

  readonly photoArray = signal(setupAttachment(this.field.attachments));
  readonly fileToUpload = signal<TempAttachment[]>([]);
  readonly attachmentToDelete = signal<AnswerAttachment[]>([]);
  readonly notes = signal(this.field.notes ?? '');
  readonly bulletinCreation = signal<BulletinCreation | null>(null);
  /** Something is there to be saved. */
  readonly hasChanged = signal(false);
  /** A note, a file or an action was added. */
  readonly hasNew = computed(() => {
    const hasNewNote = !!this.notes() && this.notes() !== this.field.notes;
    return hasNewNote || !!this.fileToUpload().length || !!this.bulletinCreation();
  });

  async presentPictureActionSheet(): Promise<void> {
    this.add(await this.addPhotos.choose());
  }

  async viewImage(item: AttachmentDisplayItem): Promise<void> {
    if (await this.pictureModals.view(item.value, item.name, this.field.readOnly)) this.deleteAttachment(item);
  }

  /** The marked-up photo takes the place of the one that was there. */
  async editPhoto(item: AttachmentDisplayItem): Promise<void> {
    const edit = await this.pictureModals.edit(item.value);
    if (!edit) return;
    this.deleteAttachment(item);
    const sourceType = 'sourceType' in item.file ? item.file.sourceType : undefined;
    this.add([{ value: edit.newImg, sourceType, tempId: newTempId() }]);
  }

  deleteAttachment({ file }: AttachmentDisplayItem): void {
    this.photoArray.update(items => items.filter(item => item.file !== file));
    if (this.fileToUpload().includes(file)) this.fileToUpload.update(files => files.filter(other => other !== file));
    else this.attachmentToDelete.update(files => [...files, file]);
    this.hasChanged.set(true);
  }

  updateNotes(notes: string): void {
    this.notes.set(notes);
    this.hasChanged.set(true);
  }

  async openNoteEdit(): Promise<void> {
    const notes = (await this.editNote.edit(this.notes(), this.field.formTypeId, { isOnAnswer: true }))?.notes;
    if (notes) this.updateNotes(notes);
  }

  async presentActionModal(): Promise<void> {
    if (this.field.hasUnsavedBulletin) return void this.appActions.showAlertMessage(...UNSAVED_ACTION);
    const creation = await this.taskEditors.editCorrectiveAction(this.bulletinCreation(), this.notes());
    if (!creation) return;
    this.bulletinCreation.set(creation);
    this.hasChanged.set(true);
  }

  private add(files: TempAttachment[]): void {
    if (!files.length) return;
    this.fileToUpload.update(former => [...former, ...files]);
    this.photoArray.update(items => [...items, ...setupAttachment(files)]);
    this.hasChanged.set(true);
  }
}
