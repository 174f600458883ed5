import { beforeEach, expect, it, vi } from 'vitest';
import { read, write } from './file-storage';

const files = new Map<string, string>();
const missing = () => Object.assign(new Error('does not exist'), { code: 'OS-PLUG-FILE-0008' });

vi.mock('@capacitor/filesystem', () => ({
  Directory: { LibraryNoCloud: 'LIBRARY_NO_CLOUD' },
  Encoding: { UTF8: 'utf8' },
  Filesystem: {
    async readFile({ path }: { path: string }) {
      if (!files.has(path)) throw missing();
      return { data: files.get(path) };
    },
    async writeFile({ path, data }: { path: string; data: string }) {
      files.set(path, data);
    },
    async appendFile({ path, data }: { path: string; data: string }) {
      if (data.includes('disk is full')) throw new Error('no space left');
      files.set(path, files.get(path) + data);
    },
    async rename({ from, to }: { from: string; to: string }) {
      files.set(to, files.get(from)!);
      files.delete(from);
    },
    async deleteFile({ path }: { path: string }) {
      if (!files.delete(path)) throw missing();
    },
  },
}));

beforeEach(() => files.clear());

it('keeps texts by key', async () => {
  expect(await read('sites')).toEqual([]);
  await write('sites', ['[1]', '[2]']);
  await write('sites', ['[3]', '[4]']);
  expect(await read('sites')).toEqual(['[3]', '[4]']);
  await write('sites', []);
  await write('sites', []);
  expect(await read('sites')).toEqual([]);
});

it('keeps the old texts when the new ones cannot be written to the end', async () => {
  await write('sites', ['[1]', '[2]']);
  await expect(write('sites', ['[3]', 'disk is full'])).rejects.toThrow('no space left');
  expect(await read('sites')).toEqual(['[1]', '[2]']);
});
