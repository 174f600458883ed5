import { HttpClient, HttpContext, HttpErrorResponse, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { FORMER_REPLY, type FormerReply, longListInterceptor } from './long-list-interceptor';

const entries = Array.from({ length: 5000 }, (_, id) => ({ id, name: `„"},{"id":${id}`, parts: [{ partId: id }, {}] }));
const nested = entries.map(({ id }) => ({ id, children: [{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4 }] }));

let server: HttpTestingController;

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(withInterceptors([longListInterceptor])), provideHttpClientTesting()],
  });
  server = TestBed.inject(HttpTestingController);
});

const answerTo = (text: string, status = { status: 200, statusText: 'OK' }, former: FormerReply | null = null) => {
  const context = new HttpContext().set(FORMER_REPLY, former);
  const answer = firstValueFrom(TestBed.inject(HttpClient).get('/api/list', { context }));
  server.expectOne('/api/list').flush(Uint8Array.from(new TextEncoder().encode(text)).buffer, status);
  return answer;
};

it.each([
  ['a long list', JSON.stringify(entries)],
  ['one with a line break at its end', `${JSON.stringify(entries)}\n`],
  ['one whose entries hold others like them', JSON.stringify(nested)],
  ['a long record', JSON.stringify({ entries })],
  ['a short list', '[{"id":1}]'],
  ['nothing', 'null'],
])('reads %s as it was sent', async (_, text) => {
  expect(await answerTo(text)).toEqual(JSON.parse(text));
});

it('reads a reply once, and again when a letter has changed', async () => {
  const former: FormerReply = { value: ['what is there'] };
  const ask = (text: string) => answerTo(text, undefined, former);
  expect(await ask('[{"id":1}]')).toEqual([{ id: 1 }]);
  expect(await ask('[{"id":1}]')).toBe(former.value);
  expect(await ask('[{"id":2}]')).toEqual([{ id: 2 }]);
});

it('takes an empty reply for no reply', async () => {
  expect(await answerTo('')).toBeNull();
});

it.each([
  ['cut off', JSON.stringify(entries).slice(0, -9)],
  ['broken in the middle', JSON.stringify(entries).replace('"id":4000', 'id:')],
  ['no JSON', '<html>'],
])('fails as a reply of the server when the text is %s', async (_, text) => {
  const failure = await answerTo(text).catch(error => error);
  expect(failure).toBeInstanceOf(HttpErrorResponse);
  expect(failure.status).toBe(200);
});

it.each([
  ['{"error":"No such user"}', { error: 'No such user' }],
  ['Bad gateway', 'Bad gateway'],
])('keeps what the server says about a failure: %s', async (text, error) => {
  await expect(answerTo(text, { status: 502, statusText: 'Bad Gateway' })).rejects.toMatchObject({
    status: 502,
    error,
  });
});
