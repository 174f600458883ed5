import { HttpContextToken, HttpErrorResponse, HttpResponse, type HttpInterceptorFn } from '@angular/common/http';
import { catchError, concatMap } from 'rxjs';
import { breather } from './breather';

/** Bytes that are read in one go. */
const STEP = 50_000;

/** Bytes that are compared in one go. */
const COMPARED_AT_ONCE = 1_000_000;

/** What somebody has of an earlier reply, and its bytes, in whose place come those of the next one. */
export interface FormerReply {
  value: unknown;
  bytes?: Uint8Array;
}

/** With one, a reply that is still the same is answered with what there is, and not read once more. */
export const FORMER_REPLY = new HttpContextToken<FormerReply | null>(() => null);

/** Reads lists of many megabytes in steps, between which the page can react to the user. */
export const longListInterceptor: HttpInterceptorFn = (request, next) => {
  if (request.responseType !== 'json') return next(request);
  // as text, the browser would put it together in one go
  return next(request.clone({ responseType: 'arraybuffer' })).pipe(
    concatMap(async event =>
      event instanceof HttpResponse ? parseReply(event, request.context.get(FORMER_REPLY)) : event,
    ),
    catchError((failure: HttpErrorResponse) => {
      throw new HttpErrorResponse({ ...failure, url: failure.url ?? undefined, error: parseReason(failure.error) });
    }),
  );
};

async function parseReply(reply: HttpResponse<unknown>, former: FormerReply | null): Promise<HttpResponse<unknown>> {
  try {
    const bytes = new Uint8Array((reply.body as ArrayBuffer | null) ?? []);
    if (former) {
      if (former.bytes && (await isSameText(bytes, former.bytes))) return reply.clone({ body: former.value });
      former.bytes = bytes;
    }
    return reply.clone({ body: bytes.length ? await parse(bytes) : null });
  } catch (error) {
    throw new HttpErrorResponse({ ...reply, url: reply.url ?? undefined, error });
  }
}

async function isSameText(bytes: Uint8Array, others: Uint8Array): Promise<boolean> {
  if (bytes.length !== others.length) return false;
  const breathe = breather();
  for (let place = 0; place < bytes.length; place += 1) {
    if (bytes[place] !== others[place]) return false;
    if (place % COMPARED_AT_ONCE === 0) await breathe();
  }
  return true;
}

/** A server that fails may say why in JSON, in plain text or not at all. */
function parseReason(error: unknown): unknown {
  if (!(error instanceof ArrayBuffer)) return error;
  const text = new TextDecoder().decode(error);
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

async function parse(bytes: Uint8Array): Promise<unknown> {
  const parseWhole = (): unknown => JSON.parse(new TextDecoder().decode(bytes));
  const [, entryStart] = /^\[(\{"\w+":)/.exec(String.fromCharCode(...bytes.subarray(0, 100))) ?? [];
  if (bytes.length <= STEP || !entryStart || bytes.at(-1) !== ']'.charCodeAt(0)) return parseWhole();
  const entries: unknown[] = [];
  const breathe = breather();
  const decoder = new TextDecoder();
  let text = '';
  for (let start = 1; start < bytes.length; start += STEP) {
    text += decoder.decode(bytes.subarray(start, start + STEP), { stream: true });
    const isLast = start + STEP >= bytes.length;
    const end = isLast ? text.length - 1 : text.lastIndexOf(`},${entryStart}`) + 1;
    // one entry may be longer than a step
    if (!end) continue;
    try {
      entries.push(...JSON.parse(`[${text.slice(0, end)}]`));
    } catch {
      // a list within an entry begins its own entries alike, and was cut in two
      return parseWhole();
    }
    text = text.slice(end + 1);
    await breathe();
  }
  return entries;
}
