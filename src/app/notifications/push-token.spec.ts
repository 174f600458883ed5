import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, setOnline, settled } from '../../testing/stand-ins';
import { PushToken } from './push-token';

const phone = vi.hoisted(() => ({ token: 1, deletionTakes: 0 }));
vi.mock('@capacitor-firebase/messaging', () => ({
  FirebaseMessaging: {
    getToken: async () => ({ token: `token ${phone.token}` }),
    // as on Android, where the call does not wait for the deletion
    deleteToken: async () => void setTimeout(() => (phone.token += 1), phone.deletionTakes),
  },
}));

it('gives whoever signs in next a token of their own, also after a sign-out without a network', async () => {
  vi.useFakeTimers();
  phone.deletionTakes = 5000;
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  const pushToken = TestBed.inject(PushToken);
  setOnline(false);
  await pushToken.giveUp();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(phone.token).toBe(1);

  setOnline(true);
  const next = pushToken.get();
  await vi.advanceTimersByTimeAsync(6000);
  expect(await next).toBe('token 2');
  expect(device.stored).toEqual({});
  vi.useRealTimers();
  await settled();
  expect(await pushToken.get()).toBe('token 2');
});
