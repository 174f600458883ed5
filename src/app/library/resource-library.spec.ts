import { expect, it } from 'vitest';
import type { Resource } from './resource';
import { findVisibleResources, groupByFolder } from './resource-library';

const reader = { site: { siteId: 5, category: 'Bridge' }, staffId: 7, userGroups: ['Carpenters', ' First aiders'] };
const [DOCUMENT, FOOD_ITEM, CERTIFICATE, FOLDER, ALBUM] = [1, 2, 5, 7, 8];

const find = (resources: Partial<Resource>[], who: Parameters<typeof findVisibleResources>[1] = reader) =>
  findVisibleResources(
    resources.map((resource, index) => ({ resourceId: index + 1, name: '', ...resource }) as Resource),
    who,
  );

it.each([
  ['what is meant for everybody', { resourceTypeId: DOCUMENT, parentTypeId: null }, true],
  ['what forms pick from', { resourceTypeId: FOOD_ITEM, parentTypeId: null }, false],
  ['a document of the chosen site', { resourceTypeId: DOCUMENT, parentTypeId: 5, parentId: 5 }, true],
  ['a document of another site', { resourceTypeId: DOCUMENT, parentTypeId: 5, parentId: 6 }, false],
  ["a document of the site's category", { resourceTypeId: FOLDER, parentTypeId: 12, siteCategory: 'Bridge' }, true],
  ['the certificate of a machine', { resourceTypeId: CERTIFICATE, parentTypeId: 4, parentId: 99 }, true],
  ["the user's own certificate", { resourceTypeId: CERTIFICATE, parentTypeId: 7, parentId: 7 }, false],
  ["the user's own playlist", { resourceTypeId: ALBUM, parentTypeId: 7, parentId: 7 }, true],
  ["the playlist of the user's group", { resourceTypeId: ALBUM, parentTypeId: 11, userGroup: 'Carpenters' }, true],
  ['the playlist of another group', { resourceTypeId: ALBUM, parentTypeId: 11, userGroup: 'First aiders' }, false],
  ["a supplier's document", { resourceTypeId: DOCUMENT, parentTypeId: 3, parentId: 1 }, false],
])('shows or hides %s', (_, resource, isShown) => {
  expect(find([resource])).toHaveLength(isShown ? 1 : 0);
});

it('shows nothing of a site, nor of a person, where there is none', () => {
  const nobody = { site: null, staffId: null, userGroups: [] };
  const ofNobody = [
    { resourceTypeId: DOCUMENT, parentTypeId: 5 },
    { resourceTypeId: DOCUMENT, parentTypeId: 12 },
    { resourceTypeId: ALBUM, parentTypeId: 7, parentId: null },
    { resourceTypeId: ALBUM, parentTypeId: 11 },
  ];
  expect(find(ofNobody, nobody)).toEqual([]);
});

it('lists by name what is in several categories once, and what a folder holds below it', () => {
  const resources = find([
    { resourceId: 3, resourceTypeId: DOCUMENT, name: 'Zebra', parentFolderId: 1 },
    { resourceId: 2, resourceTypeId: DOCUMENT, name: 'élan', parentFolderId: 0 },
    { resourceId: 2, resourceTypeId: DOCUMENT, name: 'élan', parentFolderId: 0 },
    { resourceId: 1, resourceTypeId: FOLDER, name: 'Folder' },
  ]);
  expect(resources.map(({ name }) => name)).toEqual(['élan', 'Folder', 'Zebra']);
  const folders = groupByFolder(resources);
  expect(folders.get(null)?.map(({ resourceId }) => resourceId)).toEqual([2, 1]);
  expect(folders.get(1)?.map(({ resourceId }) => resourceId)).toEqual([3]);
});
