import type { CapacitorHttp } from '@capacitor/core';
import { install } from './android-bridge.ts';

/** Requests that the phone sends itself, without the page's rules. */
const http: Pick<typeof CapacitorHttp, 'get'> = {
  get: async ({ url, headers }) => {
    const reply = await fetch(url, { headers });
    const text = await reply.text();
    const isJson = reply.headers.get('content-type')?.includes('application/json');
    return {
      data: isJson ? JSON.parse(text) : text,
      status: reply.status,
      headers: Object.fromEntries(reply.headers),
      url: reply.url,
    };
  },
};
install('CapacitorHttp', http);
