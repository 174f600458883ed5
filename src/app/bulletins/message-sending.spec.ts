import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { defer, of, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { NetworkService } from '../services/network-service';
import type { User } from '../signin/user';
import { LoginActions } from '../signin/login-actions';
import type { AppStore } from '../store/app-store';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { BulletinEpics } from './bulletin-epics';
import { BulletinService } from './bulletin-service';

const lost = new HttpErrorResponse({ status: 0 });
let store: AppStore;
/** What the server has. */
let arrived: Bulletin[];
/** What happens to each request that sends something: the message arrives, and so does the server's reply, or another. */
let post: { arrives: boolean; error?: HttpErrorResponse; reply?: unknown };
const bodies = vi.fn();

beforeEach(() => {
  arrived = [];
  bodies.mockClear();
  TestBed.configureTestingModule({ providers: deviceAndServer });
  store = openStore(TestBed.inject(BulletinEpics).saveBulletins);
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 7 } as User);
  server.replies['/api/bulletins'] = defer(() => of(arrived));
  vi.spyOn(TestBed.inject(NetworkService), 'post').mockImplementation((_, body) => {
    bodies(body);
    const saved = (body as Bulletin[]).map((message, place) => ({ ...message, bulletinId: 900 + place }));
    if (post.arrives) arrived = [...arrived, ...saved];
    return (post.error ? throwError(() => post.error) : of(post.reply ?? saved)) as never;
  });
});

/** Sends what the editor offers. */
async function send(): Promise<void> {
  const { unsentMessages } = store.getState().bulletinState;
  const message = TestBed.inject(BulletinService).createBulletin(
    null,
    'Storm at noon',
    Date.now() + 5000 * bodies.mock.calls.length,
  );
  TestBed.inject(BulletinActions).saveBulletins([message], unsentMessages);
  await settled();
}
const held = () => store.getState().bulletinState.bulletins?.map(({ bulletinId }) => bulletinId);
const unsent = () => store.getState().bulletinState.unsentMessages.map(({ message }) => message);

it.each([{ error: lost }, { reply: {} }, { reply: [] }, { reply: [null] }])(
  'looks whether a message has arrived after %o',
  async fate => {
    post = { arrives: true, ...fate };
    await send();
    expect([held(), unsent(), store.getState().alertMessage]).toEqual([[900], [], null]);
  },
);

it.each([
  ['did not arrive', { arrives: false, error: lost }, of([]), /error/, 2],
  ['something else has taken', { arrives: false, reply: {} }, of([]), /error/, 2],
  ['was refused', { arrives: false, error: new HttpErrorResponse({ status: 400 }) }, of(null), /error/, 2],
  ['may have arrived', { arrives: true, error: lost }, throwError(() => lost), /not known/, 1],
])('offers a message again that %s, and sends it once', async (_, fate, look$, told, posts) => {
  const list$ = server.replies['/api/bulletins'];
  post = fate;
  server.replies['/api/bulletins'] = look$;
  await send();
  expect(store.getState().alertMessage).toMatch(told);
  expect(unsent()).toEqual(['Storm at noon']);

  server.replies['/api/bulletins'] = list$;
  post = { arrives: true };
  await send();
  expect(bodies).toHaveBeenCalledTimes(posts);
  expect([held(), unsent(), arrived.length]).toEqual([[900], [], 1]);
});
