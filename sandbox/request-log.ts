import type { Context, MiddlewareHandler } from 'hono';
import type { EditionServer } from './edition-server.ts';

export interface RequestVariables {
  /** The JSON value or the form that came with the request; null for none. */
  body: unknown;
}

/** Reads each request's body once, and notes the request for whoever asks what the app sent. */
export const logRequests =
  (server: EditionServer): MiddlewareHandler<{ Variables: RequestVariables }> =>
  async (c, next) => {
    const body = await readBody(c);
    c.set('body', body);
    const entry = {
      method: c.req.method,
      path: new URL(c.req.url).pathname,
      query: c.req.query(),
      headers: c.req.header(),
      body: describe(body),
      status: 0,
      at: Date.now(),
    };
    server.requests.push(entry);
    await next();
    entry.status = c.res.status;
  };

async function readBody(c: Context): Promise<unknown> {
  if (c.req.method !== 'POST') {
    return null;
  }
  const type = c.req.header('content-type') ?? '';
  if (type.startsWith('multipart/')) {
    return c.req.formData();
  }
  const text = await c.req.text();
  if (type.startsWith('application/x-www-form-urlencoded')) {
    return Object.fromEntries(new URLSearchParams(text));
  }
  return text ? JSON.parse(text) : null;
}

function describe(body: unknown): unknown {
  if (body instanceof FormData) {
    return [...body].map(([name, value]) => ({
      name,
      value: value instanceof File ? { name: value.name, type: value.type, size: value.size } : value,
    }));
  }
  return body && typeof body === 'object' && 'password' in body ? { ...body, password: '(not shown)' } : body;
}
