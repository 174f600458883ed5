import { FileService } from '../../services/file-service';
import { read } from '../../services/file-storage';
import type { FormInstanceTable } from './form-instance-table';
import { readCopies } from './safety-copies';

/**
 * Stored values that name photos: the user's own picture, records on their way, and copies of forms, which may be
 * opened without a network.
 */
const KEYS = [
  'photos',
  'outbox',
  'hazardBoard',
  'lastCheckInOutFI',
  'latestSiteInduction',
  'pinnedFIList',
  'formInstances',
];

/**
 * Removes the photos that nothing holds any more, since the server has them. Only while the app starts, when no page is
 * open that holds others.
 */
export async function removeSentPhotos(table: FormInstanceTable): Promise<void> {
  let sent = await FileService.listPictures();
  // an interrupted save may go over into the table meanwhile
  const readInterrupted = async () => [...(await readCopies()).values()];
  for (const readTexts of [readInterrupted, () => table.readTexts(), ...KEYS.map(key => () => read(key))]) {
    if (!sent.length) return;
    const held = new Set((await readTexts()).flatMap(text => text.match(/\d+\.jpeg/g) ?? []));
    sent = sent.filter(name => !held.has(name));
  }
  for (const name of sent) await FileService.removePicture(name);
}
