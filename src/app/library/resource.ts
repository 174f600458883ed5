import type { Attachment } from '../services/attachment';
import { Configuration } from '../store/configuration';

/** As the server sends it: epoch milliseconds or an ISO text. */
type ServerDate = number | string;

/**
 * An item of the organisation's library: a document, a certificate, a folder, a playlist or its items,
 * or something that form questions pick from, such as a food item or a hazard.
 */
export interface Resource {
  /** 0 for a catalogue hit that is not saved. */
  resourceId: number;
  organisationId: number;
  name: string;
  description?: string | null;
  resourceTypeId: number;
  resourceCategoryId: number | null;
  resourceCategoryName?: string | null;
  /** The form types that a corrective-action text applies to; elsewhere the server's text. */
  formTypeIds?: number[] | string | null;
  /** An item with an address is a link. */
  url?: string | null;
  attachments?: Attachment[] | null;
  certificateNumber?: string | null;
  status?: string | null;
  approvalStatus?: ApprovalStatus | '' | null;
  expiryDate?: ServerDate | null;
  issueDate?: ServerDate | null;
  /** The folder that holds the item; none at the top. */
  parentFolderId?: number | null;
  /** What the item is assigned to; without a type, the whole organisation. */
  parentTypeId?: number | null;
  parentId?: number | null;
  parentName?: string | null;
  userGroup?: string | null;
  siteCategory?: string | null;
  /** The library item that a playlist item plays. */
  originalResourceId?: number | null;
  originalResource?: Resource | null;
  whenLastPlayedByUser?: ServerDate | null;
  whenCreated?: ServerDate | null;
  whenLastModified?: ServerDate | null;
  createdByUserId?: number;
  lastModifiedByUserId?: number;
  /** Its id in an outside system. */
  externalId?: string | null;
  barcode?: string | null;
  /** By which pickers group hazards and action controls. */
  activityTypeId?: number | null;

  // set by the app only
  /** Built from a hit in the customer's catalogue. */
  drovanSearchItem?: boolean;
  groupingCategoryName?: string;
}

/** As the server sends it: several categories joined by "|" and their names by commas. */
export type UnprocessedResource = Omit<Resource, 'resourceCategoryId'> & {
  resourceCategoryId: number | string | null;
};

export type ApprovalStatus = 'In Progress' | 'Approved' | 'Rejected' | 'Expired';

/** What is said of a resource that cannot be opened. */
export const RESOURCE_NOT_FOUND = {
  header: 'Resource Not Found',
  message:
    "The selected resource is invalid, is no longer available or you don't have access to it. Please update the form from the web app or contact your administrator.",
};

/** While nobody can tell whether there is such a resource. */
export const RESOURCES_UNKNOWN = 'The resources have not arrived yet. Please try again in a moment.';

/** Whoever keeps the library types the addresses: nothing but web pages is opened from it. */
export const isWebAddress = (url: string): boolean => /^\s*https?:/i.test(url);

export function iconOfResource({ resourceTypeId, url }: Resource): string {
  if (resourceTypeId === Configuration.FOLDER_RESOURCE_TYPE_ID) return 'folder';
  if (url) return 'link';
  return resourceTypeId === Configuration.PLAYLIST_ALBUM_RESOURCE_TYPE_ID ? 'playlist_play' : 'description';
}

/** What a question offers to pick: the items of a kind, of one category where it names one, by name. */
export const resourcesOfType = (
  resourceList: readonly Resource[] | null,
  resourceTypeId: number,
  resourceCategoryId?: number | null,
): Resource[] =>
  (resourceList ?? []).filter(
    resource =>
      resource.resourceTypeId === resourceTypeId &&
      (!resourceCategoryId || resource.resourceCategoryId === resourceCategoryId),
  );

/** Favourites belong to the device and its settings, not to the server's record. */
export interface FavouriteResource {
  resourceId: number;
  /** The name of its category when it was marked. */
  resourceCategory: string;
}
