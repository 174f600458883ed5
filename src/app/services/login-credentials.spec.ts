import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { device, deviceAndServer } from '../../testing/stand-ins';
import { LoginCredentials } from './login-credentials';

it.each([
  ['a sign-in', (credentials: LoginCredentials) => credentials.saveLoginCredential('maya@works.example', 'kauri 42')],
  ['the start after an earlier version', (credentials: LoginCredentials) => credentials.replaceStoredPassword()],
])('recognises the password in a browser after %s, and keeps it nowhere', async (_, begin) => {
  device.stored = { loginCredential: { id: 'maya@works.example', password: 'kauri 42' } };
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const credentials = TestBed.inject(LoginCredentials);
  await begin(credentials);
  expect(JSON.stringify(device.stored)).not.toContain('kauri 42');
  expect(await credentials.isKnown('maya@works.example', 'kauri 42')).toBe(true);
  expect(await credentials.isKnown('maya@works.example', 'kauri 43')).toBe(false);
  expect(await credentials.isKnown('sina@works.example', 'kauri 42')).toBe(false);
  credentials.forgetPassword();
  expect(await credentials.getLoginCredential()).toBeNull();
});

it('keeps nothing of an account that is refused while its password is still being hashed', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const credentials = TestBed.inject(LoginCredentials);
  const saved = credentials.saveLoginCredential('maya@works.example', 'kauri 42');
  await credentials.removeLoginCredential();
  await saved;
  expect(device.stored).toEqual({});
});
