// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { Organisation } from '../signin/organisation';
import type { User } from '../signin/user';
import { device, deviceAndServer, holdState } from '../../testing/stand-ins';
import { LocalSettingsService } from './local-settings-service';

let state: { appName: string; userState: { user: User }; organisationState: Organisation };
let settings: LocalSettingsService;

beforeEach(() => {
  state = {
    appName: 'Kelvo',
    userState: { user: { userId: 7 } as User },
    organisationState: { showDistanceInMiles: true } as Organisation,
  };
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  TestBed.configureTestingModule({ providers: deviceAndServer });
  holdState(state);
  settings = TestBed.inject(LocalSettingsService);
});

it('takes over what the server keeps, and nothing else that the text holds', async () => {
  device.stored = { autoRefresh: true };
  await settings.setSettingsBulk(JSON.stringify({ userThemePreference: 'dark', hideComplete: null, errorLog: 'x' }));
  expect(device.stored).toEqual({ autoRefresh: true, userThemePreference: 'dark', hideComplete: null });
  expect(document.body.classList).toContain('dark');
});

it.each([null, '', 'null', 'no JSON', '3'])('changes nothing for the text %j', async text => {
  await settings.setSettingsBulk(text);
  expect(device.stored).toEqual({});
});

it('knows the changes that the server has not seen, until it has seen the last one', async () => {
  await settings.setSettingsBulk('{"autoRefresh":false}');
  await settings.fillDefaults();
  expect(await settings.hasUnsentChanges()).toBe(false);

  await settings.saveAutoRefreshSettings(true);
  expect(await settings.hasUnsentChanges()).toBe(true);
  expect(JSON.parse(await settings.getMobileSettings())).toMatchObject({ autoRefresh: true, hideComplete: null });
  await settings.saveHideComplete(true);
  await settings.markSent();
  expect(await settings.hasUnsentChanges()).toBe(true);

  await settings.getMobileSettings();
  await settings.markSent();
  expect(await settings.hasUnsentChanges()).toBe(false);
});

it("does not take another person's changes for the user's", async () => {
  await settings.saveAutoRefreshSettings(true);
  state.userState.user = { userId: 8 } as User;
  expect(await settings.hasUnsentChanges()).toBe(false);
});

it('fills only what is unset, but for the colours that Kelvo never shows', async () => {
  device.stored = { enableInlineAnswers: false, enableColourCode: true };
  await settings.fillDefaults();
  expect(device.stored).toEqual({
    enableInlineAnswers: false,
    autoScanProbes: true,
    enableAlwaysShowMaps: false,
    enableColourCode: false,
    userThemePreference: 'system',
  });
});

it("falls back to the organisation's choices", async () => {
  expect(await settings.getUseMilesInsteadOfKilometresSettings()).toBe(true);
  expect(await settings.getSimplifiedTaskCreationEnabled()).toBe(false);
  device.stored = { useMilesInsteadOfKilometres: false, useCompletedFormDuplication: true };
  expect(await settings.getUseMilesInsteadOfKilometresSettings()).toBe(false);
  expect(await settings.getCompletedFormDuplicationEnabled()).toBe(false);
});

it('leaves only the error log at sign-out', async () => {
  await settings.saveFavouriteResources([{ resourceId: 1, resourceCategory: 'Guides' }]);
  device.stored['errorLog'] = [];
  await settings.removeUserSettings();
  expect(Object.keys(device.stored)).toEqual(['errorLog']);
});
