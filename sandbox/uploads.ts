import { getExtension } from 'hono/utils/mime';
import type { Attachment } from '../src/app/services/attachment';
import { type Call, type Calls, Refusal } from './call.ts';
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

  'GET /api/attachments': ({ world, query, organisationId }) =>
    world.attachments.filter(
      attachment =>
        attachment.organisationId === organisationId &&
        attachment.parentTypeId === Number(query['parentTypeId']) &&
        attachment.parentId === Number(query['parentId']),
    ),

  'POST /api/attachments': call => save(call, call.body as Attachment),

  'POST /api/attachments/multiple': call => (call.body as Attachment[]).map(attachment => save(call, attachment)),

  'POST /api/attachments/delete': ({ world, body, organisationId }) => {
    const { id } = body as { id: number };
    const attachment = world.attachments.find(
      attachment => attachment.attachmentId === id && attachment.organisationId === organisationId,
    );
    if (!attachment) {
      throw new Refusal(404, 'There is no such attachment');
    }
    world.attachments.splice(world.attachments.indexOf(attachment), 1);
    return attachment;
  },
};

function save({ world, organisationId }: Call, attachment: Attachment): Attachment {
  const file = world.uploads.get(attachment.fileName);
  if (!file) {
    throw new Refusal(400, 'The file has not been uploaded');
  }
  const saved = { ...attachment, attachmentId: newId(), organisationId, size: file.size };
  world.attachments.push(saved);
  return saved;
}
