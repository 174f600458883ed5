import { Configuration } from '../store/configuration';

/** A file on the server that belongs to another record; it is served under "/uploads/" by its `fileName`. */
export interface Attachment {
  /** -1 until saved. */
  attachmentId: number;
  /** For people; the file itself may be stored under another name. */
  name: string;
  fileName: string;
  mimeType: string;
  /** In bytes; null where the server does not know it. */
  size: number | null;
  path: string;
  /** The kind and the id of the record that the file belongs to. */
  parentTypeId: number;
  parentId: number;
  createdByStaffId: number;
  organisationId: number;
  organisationGroupId: number;
  sourceType: AttachmentSourceType;
  /** Which answer holds the file; only on files of answers. */
  formInstanceId?: number | null;
  questionId?: number | null;
  repeatId?: number | null;
  isEquipment?: boolean | null;
}

export type AttachmentSourceType = 'file' | 'gallery' | 'camera';

/** By which a file is shown and opened. */
export const AttachmentTypeEnum = { url: 0, pdf: 1, video: 2, image: 3, unknown: 4 } as const;
export type AttachmentTypeEnum = (typeof AttachmentTypeEnum)[keyof typeof AttachmentTypeEnum];

export function uploadAddress(fileName: string): string {
  return `${Configuration.currentServerUrl}/uploads/${fileName.split('/').map(encodeURIComponent).join('/')}`;
}
