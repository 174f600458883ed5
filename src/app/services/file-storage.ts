import { Encoding, Filesystem } from '@capacitor/filesystem';
import { DEVICE_FOLDER } from './device-files';
import { Turns } from './turns';

// A phone's preferences are one file that is read whole at every start and written whole at every change, and the
// database of a web view may be cleared when space runs out: lists of many megabytes get a file each.

const place = (name: string) => ({ path: `storage/${name}`, directory: DEVICE_FOLDER });
const turns = new Turns();

export async function read(key: string): Promise<string[]> {
  try {
    const { data } = await Filesystem.readFile({ ...place(key), encoding: Encoding.UTF8 });
    return (data as string).split('\n');
  } catch (error) {
    throwUnlessMissing(error);
    return [];
  }
}

/** No texts remove the key. */
export function write(key: string, texts: string[]): Promise<void> {
  return turns.take(() => (texts.length ? replace(key, texts) : remove(key)));
}

/** The old file stays until the new one is whole. */
async function replace(key: string, [first, ...others]: string[]): Promise<void> {
  const draft = { ...place(`${key}.new`), encoding: Encoding.UTF8 };
  await Filesystem.writeFile({ ...draft, data: first, recursive: true });
  for (const text of others) {
    await Filesystem.appendFile({ ...draft, data: `\n${text}` });
  }
  const { path, directory } = place(key);
  await Filesystem.rename({ from: draft.path, to: path, directory, toDirectory: directory });
}

async function remove(key: string): Promise<void> {
  await Filesystem.deleteFile(place(key)).catch(throwUnlessMissing);
}

export function throwUnlessMissing(error: unknown): void {
  if ((error as { code?: string }).code !== 'OS-PLUG-FILE-0008') throw error;
}
