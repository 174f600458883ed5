import { setTimeout } from 'node:timers/promises';
import type { HttpBindings } from '@hono/node-server';
import type { MiddlewareHandler } from 'hono';
import type { EditionServer } from './edition-server.ts';

/** Requests that are to fail, wait or lose their reply. */
export interface Fault {
  method?: string;
  /** Without the query; a `*` at the end stands for any rest. */
  path: string;
  /** Answered in place of the call. */
  status?: number;
  /** The text of that answer. */
  body?: string;
  /** Milliseconds before anything happens. */
  delay?: number;
  /** The call does its work, then the connection breaks. */
  dropReply?: boolean;
  /** How many requests it meets; all when absent. */
  times?: number;
}

export const matchesPath = (pattern: string, path: string) =>
  pattern.endsWith('*')
    ? path.toLowerCase().startsWith(pattern.slice(0, -1).toLowerCase())
    : path.toLowerCase() === pattern.toLowerCase();

export const applyFaults =
  (server: EditionServer): MiddlewareHandler<{ Bindings: HttpBindings }> =>
  async (c, next) => {
    const { pathname } = new URL(c.req.url);
    const fault = server.faults.find(
      ({ method = c.req.method, path, times }) =>
        times !== 0 && method.toUpperCase() === c.req.method && matchesPath(path, pathname),
    );
    if (!fault) {
      return next();
    }
    if (fault.times) {
      fault.times -= 1;
    }
    if (fault.delay) {
      await setTimeout(fault.delay, undefined, { ref: false });
    }
    if (fault.status || fault.body !== undefined) {
      const body = fault.body ?? JSON.stringify({ error: 'The sandbox was told to fail here' });
      return new Response(body, { status: fault.status, headers: { 'Content-Type': 'application/json' } });
    }
    await next();
    if (fault.dropReply) {
      // after a first byte, with which the headers leave: without them, a browser sends the request again by itself
      const begin = (reply: ReadableStreamDefaultController) => reply.enqueue(new TextEncoder().encode(' '));
      const body = new ReadableStream({ start: begin, pull: () => c.env.incoming.socket.destroySoon() });
      c.res = new Response(body, { headers: { 'Transfer-Encoding': 'chunked' } });
    }
  };
