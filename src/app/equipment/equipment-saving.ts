import { inject, Injectable, signal } from '@angular/core';
import type { CapturedImage } from '../services/file-service';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { explainFailure, inTime, LONGEST_SAVE_MS, OneNewRecord, rebaseRecords } from '../services/saving';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import {
  CoreFieldType,
  type CustomFieldType,
  type CustomFieldValue,
  CustomFieldValueHelper,
} from '../store/custom-field-value';
import { replyUnless, workWhileSignedIn } from '../store/while-signed-in';
import { TagService } from '../tasks/tag-service';
import { type Tag, tagIdsOf } from '../tasks/task';
import { AttachmentUtil } from '../ui/attachment-util';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import type { EquipmentFormField, EquipmentFormStructure } from './equipment-core-fields';
import { EquipmentPhotos } from './equipment-photos';
import { type EquipmentChanges, EquipmentService } from './equipment-service';
import { EquipmentUtil } from './equipment-util';
import { type EquipmentPhoto, isCaptured } from './form/equipment-photo.component';
import {
  type EquipmentForm,
  type EquipmentFormGroup,
  type EquipmentFormGroupName,
  EquipmentTreeBuildingService,
} from './form/equipment-tree-building-service';

const EQUIPMENT = Configuration.EQUIPMENT_PARENT_TYPE_ID;
const OFFLINE_MESSAGE = 'You cannot add or edit without a network connection. Please connect to continue.';
/** They are sent in ways of their own. */
const ownWays: EquipmentFormField['type'][] = [CoreFieldType.tags, CoreFieldType.file, CoreFieldType.limits];

/**
 * Saves an item page by page. After a failure everything is still in the form, and trying again makes neither a second
 * item nor a second photo, also when the server had done its part and only the reply was lost.
 */
@Injectable()
export class EquipmentSaving {
  private readonly attachmentUtil = inject(AttachmentUtil);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentPhotos = inject(EquipmentPhotos);
  private readonly equipmentService = inject(EquipmentService);
  private readonly equipmentTreeBuildingService = inject(EquipmentTreeBuildingService);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly tagService = inject(TagService);

  readonly isSaving = signal(false);
  /** Also when it is not known whether the server has them. */
  hasSavedChanges = false;
  /** As the server has it; a new one has no id until its first page is saved. */
  item!: Equipment;
  private readonly newItem = new OneNewRecord<Equipment>({
    idOf: ({ plantId }) => plantId,
    nameOf: ({ name }) => name,
    isOwn: ({ createdByUserId }) => createdByUserId === this.store.getState().userState.user?.userId,
    listKnown: () => this.store.getState().equipmentState.equipment,
    askForAll: () => this.equipmentService.askForEquipment(),
  });

  /** True once the server has what the page holds; why it hasn't, the user has been told. */
  async save(page: EquipmentFormGroupName, form: EquipmentForm, structure: EquipmentFormStructure): Promise<boolean> {
    if (this.isSaving()) return false;
    this.isSaving.set(true);
    this.hasSavedChanges = true;
    const loadingId = await this.popUpService.showLoading(null, LONGEST_SAVE_MS);
    const isSaved = await workWhileSignedIn(this.store, async signal => {
      try {
        if (!this.store.getState().networkStatus) throw new Error(OFFLINE_MESSAGE);
        await this.savePage(page, form, structure, signal);
        return true;
      } catch (error) {
        if (signal.aborted) return false;
        Logger.log(LogLevel.ERROR, 'equipment-saving', 'save', error);
        this.attachmentUtil.showErrorPopup(explainFailure(error, 'Failed to save Equipment item.'));
        return false;
      }
    });
    this.isSaving.set(false);
    void this.popUpService.dismiss(loadingId);
    return isSaved;
  }

  private async savePage(
    page: EquipmentFormGroupName,
    form: EquipmentForm,
    structure: EquipmentFormStructure,
    signal: AbortSignal,
  ): Promise<void> {
    const { keyinformation, photo, other } = form.controls;
    const unsentPhoto = page === 'photo' ? await this.savePhoto(photo, signal) : null;
    const { tags } = keyinformation.controls;
    const hasNewTags = page === 'keyinformation' && tags.dirty;
    // kept, so that another try does not create them again
    if (hasNewTags) tags.setValue(await this.tagService.createNewOnes(tags.value, EQUIPMENT));
    await this.findCurrent(tags, signal);
    const changes = this.readChanges(page, form, structure);
    if (hasNewTags) changes.tags = tagIdsOf(tags.value).join('|');
    const saved$ = changes.plantId
      ? this.equipmentService.changeEquipmentItem(changes)
      : this.newItem.send(keyinformation.value['name'], this.equipmentService.saveEquipmentItem(changes));
    const saved = await replyUnless(signal, saved$.pipe(inTime()));
    if (!saved) throw new Error('Equipment could not be saved');
    this.item = { ...this.item, ...saved };
    this.equipmentActions.equipmentSavedOrLoadedDispatch(this.item);
    if (page === 'photo') photo.controls['attachments'].setValue(unsentPhoto ?? this.item.attachments?.[0] ?? null);
    other.controls['entityLimits'].markAsPristine();
    form.controls[page].markAsPristine();
    form.controls[page].markAsUntouched();
    // it stays on its page for another try
    if (unsentPhoto) photo.controls['attachments'].markAsDirty();
  }

  /** Others may have changed the item since its editor opened, and an earlier try may have made it. */
  private async findCurrent(tags: EquipmentFormGroup['controls'][string], signal: AbortSignal): Promise<void> {
    const { plantId, tagItems } = this.item;
    const current$ = plantId ? this.equipmentService.askForEquipmentItem(plantId) : this.newItem.find();
    const current = await replyUnless(signal, current$);
    if (!current) return;
    this.item = current;
    const edited = tags.value as Tag[];
    tags.setValue(rebaseRecords({ opened: tagItems, edited, current: current.tagItems }, ({ tagId }) => tagId));
  }

  /** What the user has changed on the page, and each custom field that the item has yet to get. */
  private readChanges(
    page: EquipmentFormGroupName,
    { controls }: EquipmentForm,
    { sections }: EquipmentFormStructure,
  ): EquipmentChanges {
    const changes: EquipmentChanges = { plantId: this.item.plantId };
    const customFields: CustomFieldValue[] = [];
    for (const { id, fields } of sections) {
      const groupName = this.equipmentTreeBuildingService.getFormSectionName(id);
      const group = controls[groupName];
      for (const field of fields) {
        if (field.customFieldId) customFields.push(...this.readCustomField(field, group));
        else if (groupName === page && !ownWays.includes(field.type)) {
          EquipmentUtil.insertIfValueIsDirty(changes, group, field.formControlName, field.variableMapping);
        }
      }
    }
    const { entityLimits } = controls.other.controls;
    if (entityLimits.dirty && (entityLimits.value || this.item.plantId)) {
      changes.entityLimit = entityLimits.value && {
        ...entityLimits.value,
        entityLimitId: this.item.entityLimit?.entityLimitId,
      };
    }
    return { ...changes, customFields };
  }

  private readCustomField(
    { customFieldId, formControlName, type }: EquipmentFormField,
    { controls }: EquipmentFormGroup,
  ): CustomFieldValue[] {
    const control = controls[formControlName];
    const unitControl = controls[`${formControlName}_unit`] as (typeof controls)[string] | undefined;
    const held = (this.item.customFields ?? []).filter(value => value.customFieldId === customFieldId);
    if (held.length && !control.dirty && !unitControl?.dirty) return [];
    const stored = held.find(({ customFieldValueId }) => customFieldValueId);
    const value = stored
      ? { ...stored }
      : CustomFieldValueHelper.createCustomFieldValue(customFieldId!, type as CustomFieldType);
    CustomFieldValueHelper.populateCustomFieldValue(value, control.value, unitControl?.value);
    return [value];
  }

  /**
   * The old photo goes once the new one is there. When one of the two steps fails, this answers the new one, for another
   * try.
   */
  private async savePhoto({ controls }: EquipmentFormGroup, signal: AbortSignal): Promise<CapturedImage | null> {
    const chosen = controls['attachments'].value as EquipmentPhoto;
    const deletionFailed = 'There was an error deleting the selected image.';
    if (!chosen) {
      const [old, ...attachments] = this.item.attachments ?? [];
      const deleted = old && (await this.attempt(deletionFailed, signal, () => this.equipmentPhotos.delete(old)));
      if (deleted) this.item = { ...this.item, attachments };
      return null;
    }
    if (!isCaptured(chosen)) return null;
    const added = await this.attempt('There was an error while uploading the selected image.', signal, () =>
      this.equipmentPhotos.add(this.item, chosen, signal),
    );
    const putFirst = () => this.equipmentPhotos.putFirst(added!, this.item.plantId, signal);
    return added && (await this.attempt(deletionFailed, signal, putFirst)) ? null : chosen;
  }

  /** Null when it failed, as the user has been told. */
  private async attempt<Done>(complaint: string, signal: AbortSignal, step: () => Promise<Done>): Promise<Done | null> {
    try {
      signal.throwIfAborted();
      return await step();
    } catch (error) {
      signal.throwIfAborted();
      Logger.log(LogLevel.ERROR, 'equipment-saving', 'savePhoto', complaint, error);
      this.attachmentUtil.showErrorPopup(complaint);
      return null;
    }
  }
}
