// @vitest-environment happy-dom
import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { IdentityService } from '../services/identity-service';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { deviceAndServer, holdState } from '../../testing/stand-ins';
import { authHeaderInterceptor } from './auth-header-interceptor';

const names = ['token', 'uid', 'organisationId', 'organisationGroupId', 'ianaTimezone', 'appVersion'];
const user$ = new BehaviorSubject<{ uid: string } | null>(null);
const idToken = vi.fn();
const { renewIdToken } = IdentityService.prototype;
let state: Record<string, unknown>;

beforeEach(() => {
  state = { userState: { user: { organisationId: 12 } }, organisationState: null };
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptors([authHeaderInterceptor])),
      provideHttpClientTesting(),
      { provide: APP_ENVIRONMENT, useValue: { catalogueHostWord: 'drovex' } },
      deviceAndServer,
      { provide: IdentityService, useValue: { user$, idToken, renewIdToken } },
    ],
  });
  holdState(state);
});

async function headersSentTo(url: string): Promise<(string | null)[]> {
  const reply = firstValueFrom(TestBed.inject(HttpClient).get(url));
  const { request } = await vi.waitFor(() => TestBed.inject(HttpTestingController).expectOne(url), 10_000);
  void reply.catch(() => undefined);
  return names.map(name => request.headers.get(name));
}

it('calls as nobody before the cloud sign-in', async () => {
  user$.next(null);
  const nobody = ['registration', 'registration', 'registration', 'registration', null, '4.4.0'];
  expect(await headersSentTo('https://server.example/api/users')).toEqual(nobody);
});

it('names the user, and the organisation as far as it is known', async () => {
  user$.next({ uid: 'u1' });
  idToken.mockResolvedValue('t1');
  expect(await headersSentTo('https://server.example/api/a')).toEqual(['t1', 'u1', '12', '', '', '4.4.0']);
  state['organisationState'] = { organisationGroupId: 3, ianaTimezone: 'Pacific/Auckland' };
  const all = ['t1', 'u1', '12', '3', 'Pacific/Auckland', '4.4.0'];
  expect(await headersSentTo('https://server.example/api/b')).toEqual(all);
});

it.each([
  'assets/i18n/en.json',
  'https://server.example.evil.example/api/users',
  'https://catalogue.drovex.example/search',
  'https://server.example/drovex/search',
])('tells %s nothing, even when the token cannot be renewed', async url => {
  user$.next({ uid: 'u1' });
  idToken.mockRejectedValue(new Error('auth/network-request-failed'));
  expect(await headersSentTo(url)).toEqual(names.map(() => null));
});

it('takes a token that cannot be renewed for a server that cannot be reached', async () => {
  user$.next({ uid: 'u1' });
  idToken.mockRejectedValue({ code: 'auth/network-request-failed' });
  const reply = firstValueFrom(TestBed.inject(HttpClient).get('https://server.example/api/users'));
  await expect(reply).rejects.toMatchObject({ name: 'HttpErrorResponse', status: 0 });
});

it('sends what the server refuses once more with a new token, and asks for one for all of them', async () => {
  user$.next({ uid: 'u1' });
  idToken.mockReset().mockImplementation(async isForced => (isForced ? 'new' : 'old'));
  const send = async (url: string, ...tokens: string[]) => {
    const reply = firstValueFrom(TestBed.inject(HttpClient).get(url));
    void reply.catch(() => undefined);
    for (const token of tokens) {
      const sent = await vi.waitFor(() => TestBed.inject(HttpTestingController).expectOne(url), 10_000);
      expect(sent.request.headers.get('token')).toBe(token);
      sent.flush(null, { status: 401, statusText: 'Unauthorized' });
    }
    await expect(reply).rejects.toMatchObject({ status: 401 });
  };
  await Promise.all(['a', 'b'].map(path => send(`https://server.example/api/${path}`, 'old', 'new')));
  idToken.mockResolvedValue('new');
  await send('https://server.example/api/c', 'new');
  expect(idToken.mock.calls.filter(([isForced]) => isForced)).toHaveLength(1);
});
