// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { FirstLogin } from '../people/first-login';
import { IdentityService } from '../services/identity-service';
import { NetworkService } from '../services/network-service';
import { PopUpService } from '../services/pop-up-service';
import { Restart } from '../signin/restart';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { DeepLinkService } from '../links/deep-link-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { StartUp } from './start-up';

it.each([
  ['hangs', () => new Promise(() => undefined)],
  ['fails', () => Promise.reject(new Error('no room'))],
  ['cannot keep forms', () => Promise.resolve(false)],
])('goes on when the storage %s, and says what is missing', async (_, open) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const dispatch = vi.fn(action => action);
  const restoreServer = vi.fn(async () => undefined);
  const done = async () => null;
  const settings = { getUserThemePreference: done, applyUsersThemePreference: done, showChecklistAsChosen: done };
  TestBed.configureTestingModule({
    providers: [
      { provide: APP_ENVIRONMENT, useValue: { appName: 'Kelvo' } },
      { provide: AppStore, useValue: { dispatch, getState: () => ({ userState: { user: null } }) } },
      { provide: DeepLinkService, useValue: { init: () => undefined } },
      { provide: FirstLogin, useValue: { init: () => undefined } },
      { provide: IdentityService, useValue: { user$: new BehaviorSubject({ uid: 'u1' }) } },
      { provide: LocalSettingsService, useValue: settings },
      { provide: NetworkService, useValue: { restoreServer } },
      { provide: PopUpService, useValue: {} },
      { provide: Restart, useValue: { open: done, confirm: done } },
      { provide: WaitingForms, useValue: { open } },
    ],
  });

  const started = TestBed.inject(StartUp).initializeApp();
  await vi.advanceTimersByTimeAsync(6000);
  await started;
  await vi.advanceTimersByTimeAsync(30_000);

  const alertMessage = expect.stringContaining('Forms cannot be kept on this device');
  expect(dispatch).toHaveBeenCalledWith(expect.objectContaining({ type: 'UPDATE_ALERT_MESSAGE', alertMessage }));
  expect(restoreServer).toHaveBeenCalled();
  expect(dispatch).toHaveBeenCalledWith(expect.objectContaining({ type: 'USER_LOAD_FROM_SERVER', fireBaseId: 'u1' }));
  vi.useRealTimers();
});
