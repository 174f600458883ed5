import { Directory, Filesystem } from '@capacitor/filesystem';

/** Holds all files that the app writes, among them staff PINs and signatures: no backup takes it to another device. */
export const DEVICE_FOLDER = Directory.LibraryNoCloud;

/** The names of the files in one of its folders, or with an empty path in itself. */
export async function listFiles(path: string): Promise<string[]> {
  const folder = { path, directory: DEVICE_FOLDER };
  // fails where it is there already; an iPhone does not tell a missing folder from one that it cannot read
  await Filesystem.mkdir({ ...folder, recursive: true }).catch(() => undefined);
  const { files } = await Filesystem.readdir(folder);
  return files.map(({ name }) => name);
}
