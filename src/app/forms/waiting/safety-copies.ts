import { Directory, Encoding, Filesystem } from '@capacitor/filesystem';

// Files, not rows of the database: a phone without room refuses to delete a row, and a copy that stayed would later
// bring its old answers back.

const folder = { path: 'forms-being-sent', directory: Directory.Library };
const place = (name: string) => ({ ...folder, path: `${folder.path}/${name}` });

/** Answers the copy's name. */
export async function writeCopy(text: string): Promise<string> {
  const name = crypto.randomUUID();
  await Filesystem.writeFile({ ...place(name), data: text, encoding: Encoding.UTF8, recursive: true });
  return name;
}

/** By name. */
export async function readCopies(): Promise<Map<string, string>> {
  const copies = new Map<string, string>();
  for (const name of await listCopies()) {
    const { data } = await Filesystem.readFile({ ...place(name), encoding: Encoding.UTF8 });
    copies.set(name, data as string);
  }
  return copies;
}

export async function removeCopy(name: string): Promise<void> {
  await Filesystem.deleteFile(place(name));
}

export async function removeCopies(): Promise<void> {
  for (const name of await listCopies()) await removeCopy(name);
}

async function listCopies(): Promise<string[]> {
  // fails where it is there already; an iPhone does not tell a missing folder from one that it cannot read
  await Filesystem.mkdir({ ...folder, recursive: true }).catch(() => undefined);
  const { files } = await Filesystem.readdir(folder);
  return files.map(({ name }) => name);
}
