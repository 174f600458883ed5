import type { UnprocessedResource } from '../src/app/library/resource';
import type { DemoOrganisation } from './demo-organisation.ts';
import { libraries, resourceCategories, type ResourceSketch, resourceType } from './library-sketches.ts';

const DAY = 24 * 3_600_000;
const resourceParentType = 1;
const siteParentType = 5;
const userGroupParentType = 11;

/** The organisation's library as the server sends it: folders with their documents, and what forms pick from. */
export function makeResources({
  organisationId,
  firstId,
  edition,
  sites,
  now,
}: DemoOrganisation): UnprocessedResource[] {
  const library = libraries[edition];
  const categories = resourceCategories(edition);
  const resources: UnprocessedResource[] = [];

  const add = (
    resourceTypeId: number,
    { categories: places, expiresIn, isForSite, ...sketch }: ResourceSketch,
  ): number => {
    const own = (places?.split('|') ?? []).map(place => categories[Number(place)]);
    const resourceId = firstId + resources.length;
    resources.push({
      resourceId,
      organisationId,
      resourceTypeId,
      resourceCategoryId: own.map(category => category.resourceCategoryId).join('|') || null,
      resourceCategoryName: own.map(category => category.name).join(', '),
      parentFolderId: null,
      parentTypeId: null,
      whenCreated: now - (200 - resources.length) * DAY,
      ...(expiresIn && { issueDate: now - (365 - expiresIn) * DAY, expiryDate: now + expiresIn * DAY }),
      ...(isForSite && { parentTypeId: siteParentType, parentId: sites[0]?.siteId }),
      ...sketch,
    });
    return resourceId;
  };

  for (const { name, holds } of library.folders) {
    const parentFolderId = add(resourceType.folder, { name });
    holds.forEach(sketch => add(resourceType.document, { ...sketch, parentFolderId }));
  }
  library.certificates.forEach(sketch => add(resourceType.certificate, { ...sketch, categories: '2' }));
  library.foodItems.forEach(sketch => add(resourceType.foodItem, { ...sketch, categories: '3' }));
  library.hazards.forEach(name => add(resourceType.hazard, { name }));
  library.actionControls.forEach(name => add(resourceType.actionControl, { name }));
  library.correctiveActions.forEach(([name, formTypeIds]) => add(resourceType.correctiveAction, { name, formTypeIds }));
  for (const { name, holds, userGroup } of library.playlists) {
    const parentId = add(resourceType.playlistAlbum, { name, userGroup, parentTypeId: userGroupParentType });
    for (const item of holds) {
      const originalResourceId = resources.find(resource => resource.name === item.name)!.resourceId;
      add(resourceType.playlistItem, { ...item, originalResourceId, parentTypeId: resourceParentType, parentId });
    }
  }
  return resources;
}
