import { getExtension } from 'hono/utils/mime';
import type { Calls } from './call.ts';
import { newId } from './ids.ts';

export const uploadCalls: Calls = {
  'POST /api/upload': ({ world, body }) =>
    (body as FormData).getAll('file').map(part => {
      const file = part as File;
      // the client's own name is nothing to build an address from
      const name = `${newId()}.${getExtension(file.type) ?? 'bin'}`;
      world.uploads.set(name, file);
      return { filepath: name, filename: name, mimetype: file.type };
    }),
};
