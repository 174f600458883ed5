import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Attachment } from '../src/app/services/attachment';

/** The ids below are those of the library's files. */
const FIRST_PHOTO = 4000;
const symbols = join(import.meta.dirname, '../node_modules/@material-symbols/svg-400/rounded');
const grounds = ['#d5e3e6', '#e9dfc9', '#d9e4d3', '#e3dbe8'];

export const photoAttachment = (symbol: string, plantId: number, organisationId: number): Attachment => ({
  attachmentId: FIRST_PHOTO + plantId,
  name: `${symbol}.svg`,
  fileName: `photo-${symbol}.svg`,
  mimeType: 'image/svg+xml',
  size: null,
  path: `/uploads/photo-${symbol}.svg`,
  parentTypeId: 4,
  parentId: plantId,
  createdByStaffId: -1,
  organisationId,
  organisationGroupId: 500 + organisationId,
  sourceType: 'camera',
});

/** The photos' files by name. */
export const photoFiles = (photos: Attachment[]): [string, File][] =>
  [...new Map(photos.map(({ fileName, name }) => [fileName, name]))].map(([fileName, name], index) => [
    fileName,
    new File([pictureOf(name, grounds[index % grounds.length])], name, { type: 'image/svg+xml' }),
  ]);

function pictureOf(symbol: string, ground: string): string {
  const [shapes] = /<path.*(?=<\/svg>)/s.exec(readFileSync(join(symbols, symbol), 'utf8'))!;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 480"><rect width="640" height="480" fill="${ground}"/>
<path d="M0 380h640v100H0z" fill="#0002"/><g transform="translate(130 430) scale(.4)" fill="#c9781f">${shapes}</g></svg>`;
}
