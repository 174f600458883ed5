import { Encoding, Filesystem } from '@capacitor/filesystem';
import { DEVICE_FOLDER, listFiles } from '../../services/device-files';

// Files, not rows of the database: a phone without room refuses to delete a row, and a copy that stayed would later
// bring its old answers back.

const FOLDER = 'forms-being-sent';
const place = (name: string) => ({ path: `${FOLDER}/${name}`, directory: DEVICE_FOLDER });

export async function writeCopy(name: string, text: string): Promise<void> {
  await Filesystem.writeFile({ ...place(name), data: text, encoding: Encoding.UTF8, recursive: true });
}

/** By name: they are numbered as they are written. */
export async function readCopies(): Promise<Map<string, string>> {
  const copies = new Map<string, string>();
  for (const name of await listFiles(FOLDER)) {
    const { data } = await Filesystem.readFile({ ...place(name), encoding: Encoding.UTF8 });
    copies.set(name, data as string);
  }
  return copies;
}

export async function removeCopy(name: string): Promise<void> {
  await Filesystem.deleteFile(place(name));
}

export async function removeCopies(): Promise<void> {
  for (const name of await listFiles(FOLDER)) await removeCopy(name);
}
