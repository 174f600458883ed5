import { Encoding, Filesystem } from '@capacitor/filesystem';
import { DEVICE_FOLDER, listFiles } from '../../services/device-files';

// Files, not rows of the database: a phone without room refuses to delete a row, and a copy that stayed would later
// bring its old answers back.

const FOLDER = 'forms-being-sent';
const place = (name: string) => ({ path: `${FOLDER}/${name}`, directory: DEVICE_FOLDER });

/** Answers the copy's name. */
export async function writeCopy(text: string): Promise<string> {
  const name = crypto.randomUUID();
  await Filesystem.writeFile({ ...place(name), data: text, encoding: Encoding.UTF8, recursive: true });
  return name;
}

/** By name. */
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
