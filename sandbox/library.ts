import type { UnprocessedResource } from '../src/app/library/resource';
import type { Attachment } from '../src/app/services/attachment';
import { type Call, type Calls, Refusal } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { newId } from './ids.ts';
import { libraries, resourceCategories, type ResourceSketch, resourceType } from './library-sketches.ts';

const DAY = 24 * 3_600_000;
const LARGEST_LIBRARY = 3000;
const resourceParentType = 1;
const equipmentParentType = 4;
const siteParentType = 5;
const staffParentType = 7;
const userGroupParentType = 11;

/** The organisation's library as the server sends it, with the files that belong to it. */
export function makeLibrary({ organisationId, firstId, edition, size, sites, users, now }: DemoOrganisation) {
  const library = libraries[edition];
  const categories = resourceCategories(edition);
  const resources: UnprocessedResource[] = [];
  const attachments: Attachment[] = [];

  const add = (
    resourceTypeId: number,
    { categories: places, expiresIn, isForSite, file, ...sketch }: ResourceSketch,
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
      whenCreated: now - (200 - (resources.length % 200)) * DAY,
      createdByUserId: users[0]?.userId,
      ...(expiresIn && { issueDate: now - (365 - expiresIn) * DAY, expiryDate: now + expiresIn * DAY }),
      ...(isForSite && { parentTypeId: siteParentType, parentId: sites[0]?.siteId }),
      ...sketch,
    });
    const hasFile = resourceTypeId === resourceType.document || resourceTypeId === resourceType.certificate;
    if (hasFile && !sketch.url && file !== 'none') {
      attachments.push(attachmentOf(resourceId, organisationId, sketch.name, file ?? 'application/pdf'));
    }
    return resourceId;
  };

  for (const { name, holds } of library.folders) {
    const parentFolderId = add(resourceType.folder, { name });
    holds.forEach(sketch => add(resourceType.document, { ...sketch, parentFolderId }));
  }
  library.certificates.forEach(sketch => add(resourceType.certificate, { ...sketch, categories: '2' }));
  library.foodItems.forEach(sketch => add(resourceType.foodItem, { ...sketch, categories: '3' }));
  library.hazards.forEach(sketch => add(resourceType.hazard, sketch));
  library.actionControls.forEach(sketch => add(resourceType.actionControl, sketch));
  library.correctiveActions.forEach(([name, formTypeIds]) => add(resourceType.correctiveAction, { name, formTypeIds }));
  for (const { name, holds, userGroup } of library.playlists) {
    const parentId = add(resourceType.playlistAlbum, { name, userGroup, parentTypeId: userGroupParentType });
    for (const item of holds) {
      const originalResourceId = resources.find(resource => resource.name === item.name)!.resourceId;
      add(resourceType.playlistItem, { ...item, originalResourceId, parentTypeId: resourceParentType, parentId });
    }
  }
  let folderBefore: number | null = null;
  for (const { name, holds, isWithin } of library.more) {
    const parentFolderId = add(resourceType.folder, { name, parentFolderId: isWithin ? folderBefore : null });
    holds.forEach(sketch => add(resourceType.document, { ...sketch, parentFolderId }));
    folderBefore = parentFolderId;
  }
  // belongs to one person, and is seen only with their record
  add(resourceType.certificate, {
    name: 'First aid certificate',
    categories: '2',
    certificateNumber: 'FA-10992',
    status: 'Current',
    expiresIn: 80,
    parentTypeId: staffParentType,
    parentId: firstId,
  });
  // belong to a machine, and are seen in the library as well
  const machine = { parentTypeId: equipmentParentType, parentId: firstId + 1 };
  add(resourceType.document, { name: 'Operating manual', ...machine });
  add(resourceType.certificate, { name: 'Inspection certificate', categories: '2', expiresIn: 40, ...machine });

  const documents = [...library.folders, ...library.more].flatMap(({ holds }) => holds);
  let parentFolderId: number | null = null;
  for (let index = 0; size === 'large' && resources.length < LARGEST_LIBRARY; index++) {
    const number = index + 1;
    if (index % 20 === 0) {
      parentFolderId = add(resourceType.folder, {
        name: `Section ${number}`,
        parentFolderId: index % 100 ? parentFolderId : null,
      });
    } else if (index % 20 === 1) {
      add(resourceType.certificate, { ...library.certificates[0], name: `Certificate ${number}`, categories: '2' });
    } else if (index % 3 === 0 && library.foodItems.length) {
      const { name } = library.foodItems[index % library.foodItems.length];
      add(resourceType.foodItem, { name: `${name} ${number}`, categories: '3' });
    } else {
      const sketch = documents[index % documents.length];
      add(resourceType.document, { ...sketch, name: `${sketch.name} ${number}`, parentFolderId, isForSite: false });
    }
  }
  return { resources, attachments };
}

function attachmentOf(resourceId: number, organisationId: number, name: string, mimeType: string): Attachment {
  const fileName = `${name.toLowerCase().replaceAll(/[^a-z]+/g, '-')}.${mimeType.split(/[/+]/)[1]}`;
  return {
    attachmentId: resourceId,
    name: fileName,
    fileName,
    mimeType,
    // a film is what nobody wants to load over a mobile network
    size: mimeType.startsWith('video') ? 12_600_000 : fileOf(name, mimeType).size,
    path: `/uploads/${fileName}`,
    parentTypeId: resourceParentType,
    parentId: resourceId,
    createdByStaffId: -1,
    organisationId,
    organisationGroupId: 500 + organisationId,
    sourceType: 'file',
  };
}

/** The files of a library by name; its films are gone. */
export const libraryFiles = (attachments: Attachment[]): [string, File][] =>
  attachments
    .filter(({ mimeType }) => !mimeType.startsWith('video'))
    .map(({ fileName, mimeType }) => [fileName, fileOf(fileName.split('.')[0].replaceAll('-', ' '), mimeType)]);

function fileOf(title: string, mimeType: string): File {
  const content = mimeType === 'application/pdf' ? pdfOf(title) : pictureOf(title);
  return new File([content], title, { type: mimeType });
}

const pictureOf = (title: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 360"><rect width="640" height="360" fill="#dbe7ea"/>
<path d="M90 300V90h330M90 150l90-60M400 90v90" fill="none" stroke="#0f5c6e" stroke-width="14"/>
<rect x="360" y="180" width="80" height="60" fill="#f2a33a"/>
<text x="320" y="340" text-anchor="middle" font-family="sans-serif" font-size="26" fill="#17212b">${title}</text></svg>`;

/** A page with its title; readers find their way without the table of what stands where. */
function pdfOf(title: string): string {
  const page = `BT /F1 28 Tf 60 740 Td (${title.replaceAll(/[^\w ,:.]/g, ' ')}) Tj ET`;
  return `%PDF-1.4
1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj
2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj
3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources <</Font <</F1 5 0 R>>>>>> endobj
4 0 obj <</Length ${page.length}>> stream
${page}
endstream endobj
5 0 obj <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> endobj
trailer <</Root 1 0 R>>
%%EOF`;
}

/** By which names resources are searched, and what a resource keeps instead. */
const ownerTypes: Record<string, number> = { suppliers: 3, equipments: 4, sites: 5, users: 7 };

const ours = ({ world, organisationId }: Call) =>
  world.resources.filter(resource => resource.organisationId === organisationId);

/** An album's items as the caller has played them: completing one adds a training. */
function playedItems(call: Call, playlistAlbumId: number) {
  const trainings = call.world.staffs.find(({ staffId }) => staffId === call.user.staffId)?.staffTrainings ?? [];
  return ours(call)
    .filter(
      ({ resourceTypeId, parentId }) => resourceTypeId === resourceType.playlistItem && parentId === playlistAlbumId,
    )
    .map(item => ({
      ...item,
      whenLastPlayedByUser: trainings
        .filter(({ resourceId }) => resourceId === item.originalResourceId)
        .reduce((last, { whenCreated }) => Math.max(last, Number(whenCreated)), 0),
    }));
}

export const libraryCalls: Calls = {
  'GET /api/resources': call => {
    const { id } = call.query;
    if (!id) return ours(call);
    const attachments = call.world.attachments.filter(
      ({ parentTypeId, parentId }) => parentTypeId === resourceParentType && parentId === Number(id),
    );
    return ours(call)
      .filter(({ resourceId }) => resourceId === Number(id))
      .map(resource => ({ ...resource, attachments }));
  },

  'POST /api/resources': ({ world, organisationId, user, body }) => {
    const sent = body as UnprocessedResource;
    if (!sent.name?.trim()) throw new Refusal(400, 'A resource needs a name');
    const resourceCategoryName = resourceCategories(world.edition).find(
      category => category.resourceCategoryId === sent.resourceCategoryId,
    )?.name;
    const resource = {
      ...sent,
      drovanSearchItem: undefined,
      groupingCategoryName: undefined,
      resourceId: newId(),
      organisationId,
      resourceCategoryName,
      createdByUserId: user.userId,
      whenCreated: Date.now(),
    };
    world.resources.push(resource);
    return resource;
  },

  // what the caller has not played for the longest time
  'GET /api/resource/nextPlaylistItem': call => {
    const [item] = playedItems(call, Number(call.query.playlistAlbumId)).sort(
      (one, other) => one.whenLastPlayedByUser - other.whenLastPlayedByUser,
    );
    return (
      item && { ...item, originalResource: ours(call).find(({ resourceId }) => resourceId === item.originalResourceId) }
    );
  },

  'GET /api/resource/searchPlaylists': call => ({
    resources: playedItems(call, Number(call.query.playlistAlbumsToSearch)),
  }),

  'GET /api/resource/search': call => {
    const { assignedTo = '', assignedToId } = call.query;
    return {
      resources: ours(call).filter(
        ({ parentTypeId, parentId }) => parentTypeId === ownerTypes[assignedTo] && parentId === Number(assignedToId),
      ),
    };
  },
};
