import { HttpErrorResponse, HttpResponse, type HttpInterceptorFn } from '@angular/common/http';
import { catchError, concatMap } from 'rxjs';
import { breather } from './breather';

/** Characters that are parsed in one go. */
const STEP = 50_000;

/** Parses lists of many megabytes in steps, between which the page can react to the user. */
export const longListInterceptor: HttpInterceptorFn = (request, next) => {
  if (request.responseType !== 'json') return next(request);
  return next(request.clone({ responseType: 'text' })).pipe(
    concatMap(async event => (event instanceof HttpResponse ? parseReply(event) : event)),
    catchError((failure: HttpErrorResponse) => {
      throw new HttpErrorResponse({ ...failure, url: failure.url ?? undefined, error: parseReason(failure.error) });
    }),
  );
};

async function parseReply(reply: HttpResponse<unknown>): Promise<HttpResponse<unknown>> {
  try {
    return reply.clone({ body: reply.body ? await parse(reply.body as string) : null });
  } catch (error) {
    throw new HttpErrorResponse({ ...reply, url: reply.url ?? undefined, error });
  }
}

/** A server that fails may say why in JSON, in plain text or not at all. */
function parseReason(error: unknown): unknown {
  try {
    return typeof error === 'string' ? JSON.parse(error) : error;
  } catch {
    return error;
  }
}

async function parse(text: string): Promise<unknown> {
  const [, entryStart] = /^\[(\{"\w+":)/.exec(text) ?? [];
  if (text.length <= STEP || !entryStart || !text.endsWith(']')) return JSON.parse(text);
  const entries: unknown[] = [];
  const breathe = breather();
  for (let start = 1; start < text.length;) {
    const end = text.indexOf(`},${entryStart}`, start + STEP) + 1 || text.length - 1;
    try {
      entries.push(...JSON.parse(`[${text.slice(start, end)}]`));
    } catch {
      // a list within an entry begins its own entries alike, and was cut in two
      return JSON.parse(text);
    }
    start = end + 1;
    await breathe();
  }
  return entries;
}
