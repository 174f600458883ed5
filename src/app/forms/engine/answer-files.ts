import { Capacitor } from '@capacitor/core';
import { uploadAddress } from '../../services/attachment';
import { fetchBlob, FileService, type UploadResult } from '../../services/file-service';
import { Logger, LogLevel } from '../../services/logger';
import { isSameFile } from './answer-merge';
import { isEquipmentAnswer } from './answers';
import type { Answer, AnswerAttachment, FormInstance, TempAttachment } from './form';

/** One with a `fileName` is on the server, but not recorded for its answer. */
type NewFile = TempAttachment & AnswerAttachment;

const isRecorded = ({ attachmentId }: AnswerAttachment) => !!attachmentId;

/** A file of an answer as screens show it. */
export interface AttachmentDisplayItem {
  /** Where the page finds it. */
  value: string;
  name?: string | null;
  nonPicture: boolean;
  file: AnswerAttachment | TempAttachment;
}

const PICTURES = ['jpg', 'jpeg', 'png', 'jfif'];

export const setupAttachment = (
  files: readonly (AnswerAttachment | TempAttachment | string)[] | null | undefined,
): AttachmentDisplayItem[] =>
  (files ?? []).flatMap(file => displayItem(typeof file === 'string' ? { value: file } : file));

function displayItem(file: NewFile | null): AttachmentDisplayItem[] {
  const { fileName, name, value, file: chosen } = file ?? {};
  if (!file) return [];
  if (fileName) {
    const nonPicture = !PICTURES.some(ending => fileName.toLowerCase().includes(ending));
    return [{ value: uploadAddress(fileName), name: name || fileName, nonPicture, file }];
  }
  if (chosen) {
    return [{ value: chosen.objectUrl, name: chosen.name, nonPicture: !chosen.type.startsWith('image/'), file }];
  }
  return value ? [{ value: Capacitor.convertFileSrc(value), name, nonPicture: false, file }] : [];
}

/** The files of an answer that the server has not recorded for it. */
export function newFiles({ attachments, tempAttachments, duplicatedAttachmentsToSave }: Answer): NewFile[] {
  const waiting = (attachments ?? []).filter(file => !isRecorded(file));
  const added = (tempAttachments ?? []).map(file => (typeof file === 'string' ? { value: file } : file));
  return [...waiting, ...added, ...(duplicatedAttachmentsToSave ?? [])];
}

/**
 * A record as the server sends it, with the files that the server has. Whatever else it names would be taken for a new
 * photo of this device, and whoever saved the answer would upload it: the staff list, say.
 */
export function withServerFiles<Sent extends Pick<FormInstance, 'answers'>>(sent: Sent): Sent {
  for (const answer of sent.answers ?? []) {
    const { attachments } = answer;
    if (attachments?.some(file => !file?.fileName)) answer.attachments = attachments.filter(file => file?.fileName);
    for (const field of ['tempAttachments', 'duplicatedAttachmentsToSave', 'attachmentToDelete'] as const) {
      if (field in answer) delete answer[field];
    }
  }
  return sent;
}

/** What new files have become: an editor that was opened before still shows them as they were chosen. */
const keptFiles = new WeakMap<NewFile, AnswerAttachment>();

/** The answer with its new files as they are kept now, in the same order. */
export function withFiles(answer: Answer, files: AnswerAttachment[]): Answer {
  newFiles(answer).forEach((file, place) => keptFiles.set(file, files[place]));
  return {
    ...answer,
    attachments: [...(answer.attachments ?? []).filter(isRecorded), ...files],
    tempAttachments: [],
    duplicatedAttachmentsToSave: [],
  };
}

/** The answer as the server knows it by its files: one about a category of equipment goes by the item. */
export function ownerOfFiles({ formInstanceId, localId }: FormInstance, answer: Answer) {
  const isEquipment = isEquipmentAnswer(answer);
  return {
    formInstanceId: formInstanceId || localId,
    questionId: isEquipment ? Number(answer.answerText) : answer.questionId,
    repeatId: answer.repeatId,
    isEquipment,
  };
}

/** The record that links an uploaded file to its answer. */
export function attachmentOf({ filename, ...file }: UploadResult): AnswerAttachment {
  return { ...file, fileName: filename };
}

/** What a photo on the device holds. */
export async function readPhoto(path: string): Promise<Blob> {
  const photo = await fetchBlob(Capacitor.convertFileSrc(path)).catch(() => FileService.readBlob(path));
  return photo.type ? photo : new Blob([photo], { type: 'image/jpeg' });
}

/** The same, or null for a photo that is gone; one that only cannot be read now fails. */
export async function findPhoto(path: string): Promise<Blob | null> {
  try {
    return await readPhoto(path);
  } catch (error) {
    if (await FileService.isGone(path)) return null;
    throw error;
  }
}

/** Once the server has the photos. What cannot be removed now goes at the next start. */
export async function removePictures(paths: readonly string[]): Promise<void> {
  for (const path of paths) {
    await FileService.removePicture(path).catch(error =>
      Logger.log(LogLevel.ERROR, 'answer-files', 'removePictures', path, error),
    );
  }
}

/** Where the device keeps the new files of an instance, apart from where they were chosen. */
export const copiesOnDevice = ({ answers }: FormInstance): string[] =>
  (answers ?? []).flatMap(answer =>
    newFiles(answer).flatMap(file => {
      const copy = keptFiles.get(file)?.value;
      return copy && copy !== file.value ? copy : [];
    }),
  );

/** The instance with its new files in the app's own folder: the system clears the one in which a camera leaves them. */
export async function withFilesOnDevice(instance: FormInstance, signal: AbortSignal): Promise<FormInstance> {
  const answers: Answer[] = [];
  for (const answer of instance.answers ?? []) {
    const files: AnswerAttachment[] = [];
    for (const file of newFiles(answer)) {
      const isKept = !!file.fileName || answer.attachments?.includes(file);
      signal.throwIfAborted();
      // one after the other, since each is in memory while it is copied
      files.push(isKept ? file : (keptFiles.get(file) ?? (await copyToDevice(file, ownerOfFiles(instance, answer)))));
    }
    answers.push(files.length ? withFiles(answer, files) : answer);
  }
  return { ...instance, answers };
}

async function copyToDevice({ value, file, sourceType }: NewFile, owner: AnswerAttachment): Promise<AnswerAttachment> {
  const photo = file ?? (await readPhoto(value!).catch(() => null));
  if (!photo) {
    // the upload tries once more, and tells the user when it is gone
    Logger.log(LogLevel.ERROR, 'answer-files', 'copyToDevice', 'error reading file', value);
    return { ...owner, value, sourceType };
  }
  // only phones come here, and the sign-in page can do without the camera
  const { CameraUtil } = await import('../../services/camera-util');
  const { filepath } = await FileService.savePicture(await CameraUtil.convertBlobToBase64(photo));
  return { ...owner, value: filepath, sourceType };
}

/** The instance without the files that the user has removed from its answers. */
export const withoutRemovedFiles = (instance: FormInstance): FormInstance => ({
  ...instance,
  answers: instance.answers?.map(withoutRemoved),
});

export function withoutRemoved(answer: Answer): Answer {
  const { attachments, tempAttachments, attachmentToDelete } = answer;
  if (!attachmentToDelete?.length) return answer;
  const removed = [...attachmentToDelete, ...attachmentToDelete.flatMap(file => keptFiles.get(file) ?? [])];
  const isKept = (file: NewFile) => !removed.some(other => isSameFile(file, other));
  return {
    ...answer,
    attachments: attachments?.filter(isKept),
    tempAttachments: tempAttachments?.filter(file => isKept(typeof file === 'string' ? { value: file } : file)),
    // a file that never left the device is gone with this
    attachmentToDelete: removed.filter(isRecorded),
  };
}
