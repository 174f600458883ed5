import type { Site } from '../sites/site';
import { Configuration } from '../store/configuration';
import type { Resource } from './resource';

const {
  CERTIFICATE_AND_PERMIT_RESOURCE_TYPE_ID: CERTIFICATE,
  DOCUMENT_RESOURCE_RESOURCE_TYPE_ID: DOCUMENT,
  FOLDER_RESOURCE_TYPE_ID: FOLDER,
  PLAYLIST_ALBUM_RESOURCE_TYPE_ID: ALBUM,
} = Configuration;

/** Who looks at the library, and from where. */
export interface LibraryReader {
  site: Pick<Site, 'siteId' | 'category'> | null;
  staffId: number | null | undefined;
  userGroups: readonly string[];
}

/** What the reader finds in the library, by name: each resource once, though it may be listed in several categories. */
export function findVisibleResources(resourceList: readonly Resource[], reader: LibraryReader): Resource[] {
  const seen = new Set<number>();
  return resourceList
    .filter(resource => {
      const isNew = isInLibrary(resource) && !seen.has(resource.resourceId) && isMeantFor(resource, reader);
      if (isNew) seen.add(resource.resourceId);
      return isNew;
    })
    .sort((one, other) => one.name.localeCompare(other.name));
}

/** The items of an album are asked for when it is opened. */
const isInLibrary = ({ resourceTypeId }: Resource) =>
  resourceTypeId === DOCUMENT ||
  resourceTypeId === CERTIFICATE ||
  resourceTypeId === FOLDER ||
  resourceTypeId === ALBUM;

function isMeantFor(resource: Resource, { site, staffId, userGroups }: LibraryReader): boolean {
  const { resourceTypeId, parentTypeId, parentId, userGroup, siteCategory } = resource;
  switch (parentTypeId || null) {
    case null:
    case Configuration.EQUIPMENT_PARENT_TYPE_ID:
    case Configuration.EQUIPMENT_CATEGORY_PARENT_TYPE_ID:
      return true;
    case Configuration.SITE_PARENT_TYPE_ID:
      return !!site && parentId === site.siteId;
    case Configuration.SITE_CATEGORY_PARENT_TYPE_ID:
      return !!site && siteCategory === site.category;
    case Configuration.STAFF_PARENT_TYPE_ID:
      return resourceTypeId === ALBUM && !!staffId && parentId === staffId;
    case Configuration.USER_GROUP_PARENT_TYPE_ID:
      return resourceTypeId === ALBUM && !!userGroup && userGroups.includes(userGroup);
    default:
      return false;
  }
}

export const isForSites = ({ parentTypeId }: Resource): boolean =>
  parentTypeId === Configuration.SITE_PARENT_TYPE_ID || parentTypeId === Configuration.SITE_CATEGORY_PARENT_TYPE_ID;

/** What each folder holds, by its id; null for the top. */
export function groupByFolder(resources: readonly Resource[]): Map<number | null, Resource[]> {
  const folders = new Map<number | null, Resource[]>();
  for (const resource of resources) {
    const folderId = resource.parentFolderId || null;
    const held = folders.get(folderId);
    if (held) held.push(resource);
    else folders.set(folderId, [resource]);
  }
  return folders;
}
