// @vitest-environment happy-dom
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { LoginActions } from '../signin/login-actions';
import type { Organisation } from '../signin/organisation';
import type { User } from '../signin/user';
import { device, deviceAndServer, holdState, server } from '../../testing/stand-ins';
import { LocalSettingsService } from './local-settings-service';

let state: { appName: string; networkStatus: boolean; userState: { user: User }; organisationState: Organisation };
let settings: LocalSettingsService;

beforeEach(() => {
  state = {
    appName: 'Kelvo',
    networkStatus: true,
    userState: { user: { userId: 7, organisationId: 1 } as User },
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

/** What the server has of the user; answers what it is sent. */
async function send(mobileSettings: object): Promise<Record<string, unknown> | undefined> {
  server.replies['/api/users'] = of([{ ...state.userState.user, mobileSettings: JSON.stringify(mobileSettings) }]);
  const save = vi.spyOn(TestBed.inject(LoginActions), 'userSaveMobileSettings').mockReset();
  await settings.sendChanges();
  return save.mock.lastCall && JSON.parse(save.mock.lastCall[2]);
}

it('sends the changes that the server has not seen, until it has seen the last one', async () => {
  await settings.setSettingsBulk('{"autoRefresh":false}');
  await settings.fillDefaults();
  expect(await send({})).toBeUndefined();

  await settings.saveAutoRefreshSettings(true);
  expect(await send({})).toMatchObject({ autoRefresh: true, hideComplete: null });
  // whoever leaves the page at once
  void settings.saveHideComplete(true);
  await settings.markSent();
  expect(await send({ autoRefresh: true })).toMatchObject({ autoRefresh: true, hideComplete: true });
  // a change may have arrived without a reply
  await settings.saveAutoRefreshSettings(false);
  await settings.saveAutoRefreshSettings(true);
  expect(await send({ autoRefresh: false })).toMatchObject({ autoRefresh: true });
  await settings.markSent();
  expect(await send({})).toBeUndefined();
});

it('lays only what was changed here over what another device has sent since', async () => {
  const [guide, poster, menu] = [1, 2, 3].map(resourceId => ({ resourceId, resourceCategory: 'Guides' }));
  const walk = { formId: 5, formCategory: 'Safety' };
  await settings.setSettingsBulk(JSON.stringify({ hideComplete: false, favResources: [guide, poster] }));
  await settings.saveAutoRefreshSettings(true);
  await settings.saveFavouriteResources([guide, poster, menu]);
  await settings.saveFavouriteResources([poster, menu]);
  const onPhone = { resourceId: 4, resourceCategory: 'Menus' };
  const others = { hideComplete: true, favAdHocForms: [walk], favResources: [guide, poster, onPhone] };
  const merged = {
    hideComplete: true,
    autoRefresh: true,
    favAdHocForms: [walk],
    favResources: [poster, onPhone, menu],
  };
  expect(await send(others)).toMatchObject(merged);
  // the next start
  await settings.agreeOnSettings({ mobileSettings: JSON.stringify(others) } as User);
  expect(device.stored).toMatchObject(merged);
});

it('keeps its changes while the server does not tell what it has', async () => {
  await settings.saveAutoRefreshSettings(true);
  server.replies['/api/users'] = throwError(() => new HttpErrorResponse({ status: 503 }));
  const save = vi.spyOn(TestBed.inject(LoginActions), 'userSaveMobileSettings');
  await settings.sendChanges();
  expect(save).not.toHaveBeenCalled();
  expect(await settings.hasUnsentChanges()).toBe(true);
});

it('sends everything where a former build has noted only whose changes wait', async () => {
  device.stored = { unsentSettingsOfUser: 7, autoRefresh: true, hideComplete: false };
  expect(await send({ autoRefresh: false, hideComplete: true })).toMatchObject({
    autoRefresh: true,
    hideComplete: false,
  });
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
