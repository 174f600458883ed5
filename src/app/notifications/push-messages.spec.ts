import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { LoginActions } from '../signin/login-actions';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import { NotificationPermission } from './notification-permission';
import { PushMessages } from './push-messages';

/** By the name of the event. */
const tell = vi.hoisted((): Record<string, (event: object) => void> => ({}));
vi.mock('@capacitor-firebase/messaging', () => ({
  FirebaseMessaging: { addListener: (name: string, listener: () => void) => void (tell[name] = listener) },
}));

it('asks for a token that comes after the user, or in place of the one that the server knows', async () => {
  const permission = { provide: NotificationPermission, useValue: { isGranted: async () => true } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, permission] });
  const store = openStore();
  const loginActions = TestBed.inject(LoginActions);
  const getToken = vi.spyOn(loginActions, 'getToken');
  await TestBed.inject(PushMessages).listen();
  getToken.mockClear();

  tell['tokenReceived']({ token: 'first' });
  expect(getToken).toHaveBeenCalledOnce();
  store.dispatch(loginActions.registerToken(1, 'first'));
  tell['tokenReceived']({ token: 'first' });
  expect(getToken).toHaveBeenCalledOnce();
  tell['tokenReceived']({ token: 'second' });
  expect(getToken).toHaveBeenCalledTimes(2);
});
