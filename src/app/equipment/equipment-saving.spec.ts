/*
 * Runs the saving of equipment against a small server in memory and checks what is sent, what the
 * server then holds and what the user is told. The fakes built before each test read and write the
 * shared variables, so a test steers the server by assigning `items`, `photos` or `failing`.
 * `edit` opens an item and returns a `save` that uses the same form for each try. A failure is
 * used up by the first call that meets it, which lets the next try succeed.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { defer, of, throwError } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import type { Attachment } from '../services/attachment';
import { AttachmentService } from '../services/attachment-service';
import { type CapturedImage, FileService } from '../services/file-service';
import { PopUpService } from '../services/pop-up-service';
import { TagService } from '../tasks/tag-service';
import type { Tag } from '../tasks/task';
import { AttachmentUtil } from '../ui/attachment-util';
import type { CustomField } from './custom-field';
import type { EntityLimit, Equipment, EquipmentCategory } from './equipment';
import { EquipmentActions } from './equipment-actions';
import { EquipmentEditor } from './equipment-editor';
import { EquipmentSaving } from './equipment-saving';
import { type EquipmentChanges, EquipmentService } from './equipment-service';
import { EquipmentUtil } from './equipment-util';
import { PhotoDelivery } from './photo-delivery';
import { EquipmentTreeBuildingService } from './form/equipment-tree-building-service';

/**
 * The map at the end gives both fields the same parent type. They differ in type because a text
 * goes into `valueText` and a number into `valueNumeric`, the latter with a unit.
 */
const customFields = [
  { customFieldId: 1, label: 'Gas', variableMapping: 'gas', type: 'text' },
  { customFieldId: 2, label: 'Run', variableMapping: 'run', type: 'numeric', unit: 'km|miles', groupingName: 'Use' },
].map(field => ({ parentTypeId: 4, ...field })) as CustomField[];
/**
 * The limit has an id of its own, 70, which belongs to the category and must not be sent as the id
 * of the item's limit.
 */
const chillers = {
  plantCategoryId: 7,
  name: 'Chillers',
  entityLimit: { entityLimitId: 70, upperLimit: 8 } as EntityLimit,
  categoryCustomFields: customFields.map(({ customFieldId }) => ({ customFieldId })),
} as EquipmentCategory;

let saving: EquipmentSaving;
let builder: EquipmentTreeBuildingService;
/** What went to the server, and what users were told. */
let sent: unknown[];
let told: string[];
/** What the server has; it loses its next reply and the one to the look after it, or fails at what is named. */
let items: Equipment[];
let photos: Attachment[];
/**
 * Tests do not set 'look' themselves: the fake server moves on to it after 'reply'.
 */
let failing: 'reply' | 'look' | 'upload' | 'record' | 'deletion' | null;

beforeEach(() => {
  [sent, told, items, photos, failing] = [[], [], [], [], null];
  // The comma expression clears the failure before it answers true, so one assignment breaks one
  // call.
  const failAt = (what: typeof failing) => failing === what && ((failing = null), true);
  // Status 0 is what Angular's HttpClient reports when no response arrived.
  const noReply = () => throwError(() => new HttpErrorResponse({ status: 0 }));
  const equipmentService = {
    // Thanks to `defer` nothing is recorded or stored until somebody subscribes, as with a real
    // HttpClient request.
    saveEquipmentItem: ({ customFields, ...changes }: EquipmentChanges) =>
      defer(() => {
        sent.push({ customFields, ...changes });
        // A new item comes with plantId 0, matches nothing here and is given id 100 below.
        const held = items.find(({ plantId }) => plantId === changes.plantId);
        // Field 1 gets value id 10 and field 2 gets 20, so a test can tell a stored value from a
        // new one.
        const values = customFields!.map(value => ({ ...value, customFieldValueId: value.customFieldId * 10 }));
        // The creator's id, 9, is that of the signed-in user; `EquipmentSaving` compares the two
        // to recognise its own item after a lost reply.
        const saved = { createdByUserId: 9, ...held, ...changes, plantId: held?.plantId ?? 100 } as Equipment;
        saved.customFields = [...values, ...(held?.customFields ?? [])];
        saved.attachments = [...photos];
        items = [...items.filter(item => item !== held), saved];
        // The item is stored by now, so only the reply is lost. The next call of `askForEquipment`
        // then fails as well.
        return failAt('reply') ? ((failing = 'look'), noReply()) : of(saved);
      }),
    // as when the look after a lost reply fails, too
    changeEquipmentItem: (changes: EquipmentChanges) => equipmentService.saveEquipmentItem(changes),
    // Undefined for an item that is not in `items`; `findCurrent` then goes on with the item as it
    // was opened.
    askForEquipmentItem: (id: number) => of(items.find(({ plantId }) => plantId === id)),
    askForEquipment: () => (failAt('look') ? noReply() : of(items)),
  };
  // Nothing reaches the store through these, so its equipment list stays empty and a lost item has
  // to be found by asking the server.
  const equipmentActions = {
    equipmentSavedOrLoadedDispatch: () => undefined,
    equipmentListLoaded: () => undefined,
  };
  const attachmentService = {
    // The photo is stored before the failure is looked up, so 'record' loses just the reply, and
    // `EquipmentPhotos.add` can still find the photo by its file name.
    createAttachmentsFromFiles: ([{ filepath }]: { filepath: string }[]) => {
      photos = [...photos, { attachmentId: photos.length + 50, fileName: filepath } as Attachment];
      return failAt('record') ? noReply() : of(photos.slice(-1));
    },
    retrieveAttachmentDetail: () => of(photos),
    deleteAttachment: (photo: Attachment) => {
      // Nothing is deleted in this case, and `EquipmentPhotos.delete` throws because the reply has
      // no attachmentId.
      if (failAt('deletion')) return of(null);
      photos = photos.filter(({ attachmentId }) => attachmentId !== photo.attachmentId);
      return of(photo);
    },
  };
  // The path equals the original file name, which lets the tests compare photos by name. Null
  // makes `add` throw before any attachment is created.
  const uploadFilesStandalone = async ([{ originalFileName }]: { originalFileName: string }[]) =>
    failAt('upload') ? null : [{ filepath: originalFileName }];
  // `EquipmentSaving` has to be listed because its decorator does not provide it in root.
  // `EquipmentPhotos` is not replaced, so its real steps run against these fakes.
  TestBed.configureTestingModule({
    providers: [
      EquipmentSaving,
      { provide: EquipmentService, useValue: equipmentService },
      { provide: EquipmentActions, useValue: equipmentActions },
      { provide: EquipmentEditor, useValue: {} },
      { provide: TagService, useValue: { createNewOnes: async (tags: Tag[]) => tags } },
      { provide: AttachmentService, useValue: attachmentService },
      { provide: FileService, useValue: { uploadFilesStandalone } },
      { provide: AttachmentUtil, useValue: { showErrorPopup: (message: string) => told.push(message) } },
      { provide: PopUpService, useValue: { showLoading: async () => '', dismiss: async () => true } },
    ],
  });
  holdState({
    appName: 'Kelvo',
    networkStatus: true,
    customFieldState: { customFields },
    equipmentState: { equipment: [] },
    userState: { user: { userId: 9, staffId: 5, organisationId: 11 } },
  });
  saving = TestBed.inject(EquipmentSaving);
  builder = TestBed.inject(EquipmentTreeBuildingService);
});

/**
 * Sets the item first, since `save` reads it, and works out the form and the shown fields once, so
 * every try shares them.
 */
function edit(item: Equipment, category: EquipmentCategory | null = null) {
  saving.item = item;
  const structure = builder.buildFormStructure();
  const form = builder.initForm(structure, item, true);
  const shown = builder.showHideSectionFields(item, category, structure);
  // `setValue` alone leaves a control pristine, and pristine controls are not sent; a user's
  // typing would mark it dirty.
  const change = (page: keyof typeof form.controls, name: string, value: unknown) => {
    form.controls[page].controls[name].setValue(value);
    form.controls[page].controls[name].markAsDirty();
  };
  return { form, change, save: (page: keyof typeof form.controls) => saving.save(page, form, shown) };
}

it('makes one item with all that its category gives it, though the reply was lost and it has another name now', async () => {
  const { form, change, save } = edit(EquipmentUtil.createEquipment(11), chillers);
  builder.inheritValuesFromSelectedCategory(chillers, form);
  change('keyinformation', 'name', 'Fridge');
  failing = 'reply';
  // the second tap comes too soon
  expect(await Promise.all([save('keyinformation'), save('keyinformation')])).toEqual([false, false]);
  // One message for two calls: the second returned false at once because `isSaving` was already
  // set.
  expect(told).toEqual(['The server has not answered. Please try again: nothing will be saved twice.']);
  // `splice(0)` also empties `sent`, so the next check sees later requests only. `toEqual` ignores
  // undefined properties but not others, so this also shows that the category's limit id, 70, is
  // not sent.
  expect(sent.splice(0)).toEqual([
    {
      plantId: 0,
      name: 'Fridge',
      entityLimit: { upperLimit: 8 },
      customFields: [
        expect.objectContaining({ customFieldId: 1, valueText: null }),
        expect.objectContaining({ customFieldId: 2, valueNumeric: null, unit: 'miles' }),
      ],
    },
  ]);

  change('keyinformation', 'name', 'Fridge 2');
  expect(await save('keyinformation')).toBe(true);
  expect(items).toMatchObject([{ plantId: 100, name: 'Fridge 2', entityLimit: { upperLimit: 8 } }]);
  // The change goes to item 100 instead of making another one. No custom fields are sent, as that
  // item already holds a value for both and neither was edited.
  expect(sent.splice(0)).toMatchObject([{ plantId: 100, customFields: [] }]);

  // what the category gave it and nobody has looked at yet
  expect(await save('other')).toBe(true);
  // The limit is missing because the successful save before marked it pristine.
  expect(sent).toEqual([{ plantId: 100, primaryIdName: 'systemId', customFields: [] }]);
});

it('sends what was changed and not what was only looked at, and changes nothing in the store before it is saved', async () => {
  const value = { customFieldValueId: 10, customFieldId: 1, type: 'text', valueText: 'R290' };
  const item = { ...EquipmentUtil.createEquipment(11), plantId: 3, customFields: [value] } as Equipment;
  const { form, change, save } = edit(item);
  change('other', 'gas', 'R600a');
  form.controls.other.controls['serialNumber'].markAsTouched();
  failing = 'reply';
  expect(await save('other')).toBe(false);
  expect(sent).toEqual([{ plantId: 3, customFields: [{ ...value, valueText: 'R600a' }] }]);
  // `readCustomField` fills a copy of the stored value; writing into the value itself would change
  // this item although its save failed.
  expect(item.customFields).toEqual([{ ...value, valueText: 'R290' }]);
});

it('leaves others the tags and readings that they have added since the editor was opened', async () => {
  const [hot, own, theirs] = [1, 2, 3].map(tagId => ({ tagId, name: `Tag ${tagId}` }));
  const unread = { customFieldValueId: null, customFieldId: 2, type: 'numeric', valueNumeric: null };
  const item = {
    ...EquipmentUtil.createEquipment(11),
    plantId: 3,
    tagItems: [hot],
    customFields: [unread],
  } as Equipment;
  // The editor opens with the older state; the server's newer one is set just below.
  const { change, save } = edit(item);
  const read = { ...unread, customFieldValueId: 20, valueNumeric: 120.5 };
  items = [{ ...item, tagItems: [hot, theirs], customFields: [read] } as Equipment];
  change('keyinformation', 'tags', [own]);
  expect(await save('keyinformation')).toBe(true);
  change('other', 'run', 130);
  expect(await save('other')).toBe(true);
  // Opened with tag 1 and edited to tag 2, while the server has 1 and 3: taking out 1 and adding 2
  // leaves 3|2. The reading goes out under id 20, which the colleague's value got, and not as a
  // second value.
  expect(sent).toEqual([
    { plantId: 3, tags: '3|2', customFields: [] },
    { plantId: 3, customFields: [expect.objectContaining({ customFieldValueId: 20, valueNumeric: 130 })] },
  ]);
});

// `held` is what remains after the first try, without the manual. A message also means that the
// photo stays dirty.
it.each([
  { failing: null, held: ['new'], message: [] },
  { failing: 'upload', held: ['old'], message: ['There was an error while uploading the selected image.'] },
  // the server has it
  { failing: 'record', held: ['new'], message: [] },
  { failing: 'deletion', held: ['old', 'new'], message: ['There was an error deleting the selected image.'] },
] as const)('never leaves an item without a photo when it gets another one: $failing fails', async each => {
  const opened = [{ attachmentId: 1, fileName: 'first' } as Attachment];
  const { form, change, save } = edit({ ...EquipmentUtil.createEquipment(11), plantId: 3, attachments: opened });
  const manual = { attachmentId: 3, fileName: 'manual' } as Attachment;
  // a colleague has replaced it since
  photos = [{ attachmentId: 2, fileName: 'old' } as Attachment, manual];
  change('photo', 'attachments', { displayUrl: 'blob:', originalFileName: 'new' });
  failing = each.failing;
  // Reads `photos` anew at each call, because the fakes replace the array instead of changing it.
  const names = () => photos.filter(photo => photo !== manual).map(({ fileName }) => fileName);
  // True even when the photo failed: `attempt` reports that failure and the rest of the page is
  // still saved.
  expect(await save('photo')).toBe(true);
  expect(names()).toEqual(each.held);
  expect(told).toEqual(each.message);
  // one that has not taken its place stays on its page for another try
  expect(form.controls.photo.dirty).toBe(each.message.length > 0);
  // After a failed upload this sends the photo again. After a failed deletion `add` finds the
  // photo that is already there, and only the old one is left to delete.
  expect(await save('photo')).toBe(true);
  expect(names()).toEqual(['new']);
  // Compares by identity, so the manual must be the very object from the start.
  expect(photos).toContain(manual);
  expect(form.controls.photo.dirty).toBe(false);
});

// `replaced` is what the item had when the photo was kept, `held` what the server has when the
// photo is finished. In the fourth row 'later' has taken the place of 'old', so it stays and 'new'
// is not put there.
it.each([
  { replaced: [], held: [], left: ['new'] },
  { replaced: ['old'], held: ['old'], left: ['new'] },
  { replaced: ['old'], held: ['old', 'new'], left: ['new'] },
  { replaced: ['old'], held: ['later'], left: ['later'] },
  // as an older build left it, which did not say what is replaced
  { replaced: undefined, held: ['old'], left: ['old'] },
])('finishes a photo of an earlier run in place of $replaced, where the item has $held by now', async each => {
  // The id comes from the first letter, 111 for 'old' and 110 for 'new', so the same name has the
  // same id in `replaced` and in `held`.
  const filesOf = (names: string[] = []) =>
    names.map(fileName => ({ attachmentId: fileName.charCodeAt(0), fileName }) as Attachment);
  photos = filesOf(each.held);
  const item = { ...EquipmentUtil.createEquipment(11), plantId: 3, attachments: filesOf(each.replaced) };
  // With `uploaded` set, `EquipmentPhotos.add` looks for the file on the server instead of
  // uploading it again.
  const photo = { originalFileName: 'new', uploaded: { filepath: 'new' } } as CapturedImage;
  const parcel = { id: '', kind: 'photo', userId: 9, organisationId: 11, record: { item, photo } } as const;
  expect(await TestBed.inject(PhotoDelivery).finish(parcel, new AbortController().signal)).toBe(true);
  expect(photos.map(({ fileName }) => fileName)).toEqual(each.left);
});
