import { inject, Injectable } from '@angular/core';
import { Capacitor, SystemBars, SystemBarsStyle } from '@capacitor/core';
import { StatusBar } from '@capacitor/status-bar';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { LoginActions } from '../signin/login-actions';
import type { User } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { ERROR_LOG_KEY, type ErrorLogEntry } from './error-log';
import { mobileSettingKeys, settingKeys, type LocalSettings, type UserThemePreference } from './local-settings';

/** Whose settings on this device the server has not seen yet. */
const UNSENT_KEY = 'unsentSettingsOfUser';

/** The settings of the signed-in user on this device. */
@Injectable({ providedIn: 'root' })
export class LocalSettingsService {
  private readonly appActions = inject(AppActions);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly loginActions = inject(LoginActions);
  private readonly store = inject(AppStore);

  private changes = 0;
  private changesTaken = 0;

  readonly saveUserThemePreference = this.save('userThemePreference');
  readonly getUserThemePreference = this.read('userThemePreference');

  readonly savePreventPhotoFromGallery = this.save('preventPhotoFromGallery');
  readonly getPreventPhotoFromGallery = this.read('preventPhotoFromGallery');

  readonly saveAutorotateET51CameraImages = this.save('autorotateET51CameraImages');
  readonly getAutorotateET51CameraImages = this.read('autorotateET51CameraImages');

  readonly saveChangeAutoTimeSettings = this.save('preventAutoTimeAnswers');
  readonly getChangeAutoTimeSettings = this.read('preventAutoTimeAnswers');

  readonly saveAllowLocationChecks = this.save('allowLocationChecks');
  readonly getAllowLocationChecks = this.read('allowLocationChecks');

  readonly saveAutoRefreshSettings = this.save('autoRefresh');
  readonly getAutoRefreshSettings = this.read('autoRefresh');

  readonly saveHideComplete = this.save('hideComplete');
  readonly getHideComplete = this.read('hideComplete');

  readonly saveAutoScanProbesSettings = this.save('autoScanProbes');
  readonly getAutoScanProbesSettings = this.read('autoScanProbes');

  readonly savePlayTaskCompletionSound = this.save('playTaskCompletionSound');
  readonly getPlayTaskCompletionSound = this.read('playTaskCompletionSound');

  readonly showInlineDateShortcutButtons = this.save('showInlineDateShortcuts');
  readonly getShowInlineDateShortcutButtons = this.read('showInlineDateShortcuts');

  readonly saveInlineAnswerSettings = this.save('enableInlineAnswers');
  readonly getInlineAnswerSettings = this.read('enableInlineAnswers');

  readonly saveColourCodeSettings = this.save('enableColourCode');
  readonly getColourCodeSettings = this.read('enableColourCode');

  readonly saveAlwaysShowMapsSettings = this.save('enableAlwaysShowMaps');
  readonly getAlwaysShowMapsSettings = this.read('enableAlwaysShowMaps');

  readonly saveUseMilesInsteadOfKilometresSettings = this.save('useMilesInsteadOfKilometres');

  readonly saveUseRecentResourceItems = this.save('useRecentResourceItems');
  readonly getUseRecentResourceItems = this.read('useRecentResourceItems');

  readonly saveUseCompletedFormDuplication = this.save('useCompletedFormDuplication');
  readonly getUseCompletedFormDuplication = this.read('useCompletedFormDuplication');

  readonly saveUseSimplifiedTaskCreation = this.save('useSimplifiedTaskCreation');
  readonly getUseSimplifiedTaskCreation = this.read('useSimplifiedTaskCreation');

  readonly saveRecentFoodItemListV2 = this.save('recentFoodItemsV2');
  readonly getRecentFoodItemListV2 = this.read('recentFoodItemsV2');

  readonly saveFavouriteResources = this.save('favResources');
  readonly getFavouriteResources = this.read('favResources');

  readonly saveShowInProgressFormInstanceSection = this.save('showInProgressFormInstanceSection');
  readonly getShowInProgressFormInstanceSection = this.read('showInProgressFormInstanceSection');

  readonly setPreventExactNotificationsPermissionRequest = this.save('preventExactNotificationsPermissionRequest');
  readonly getPreventExactNotificationsPermissionRequest = this.read('preventExactNotificationsPermissionRequest');

  readonly setEquipmentShowSystemId = this.save('equipmentShowSystemId');
  readonly getEquipmentShowSystemId = this.read('equipmentShowSystemId');

  readonly setSkipIntroEquipmentQRCode = this.save('skipIntroEquipmentQRCode');
  readonly getSkipIntroEquipmentQRCode = this.read('skipIntroEquipmentQRCode');

  readonly saveEquipmentResourcesSortOrder = this.save('equipmentResourcesSortOrder');
  readonly getEquipmentResourcesSortOrder = this.read('equipmentResourcesSortOrder');

  readonly saveLastSelectedAssignee = this.save('lastSelectedAssignee');
  readonly getLastSelectedAssignee = this.read('lastSelectedAssignee');

  readonly saveFavouriteAdhocForms = this.save('favAdHocForms');
  readonly getFavouriteAdhocForms = this.read('favAdHocForms');

  /** Null before anything went wrong. */
  readonly getErrorLogs = (): Promise<ErrorLogEntry[] | null> => this.keyValueStore.get<ErrorLogEntry[]>(ERROR_LOG_KEY);

  /** Falls back to the organisation's choice. */
  async getUseMilesInsteadOfKilometresSettings(): Promise<boolean | null> {
    const chosen = await this.keyValueStore.get<boolean>('useMilesInsteadOfKilometres');
    return chosen ?? this.store.getState().organisationState?.showDistanceInMiles ?? null;
  }

  async getCompletedFormDuplicationEnabled(): Promise<boolean> {
    if (this.store.getState().organisationState?.allowCompletedFormDuplication !== true) return false;
    return (await this.getUseCompletedFormDuplication()) ?? true;
  }

  async getSimplifiedTaskCreationEnabled(): Promise<boolean> {
    const chosen = await this.getUseSimplifiedTaskCreation();
    return (
      chosen ?? this.store.getState().organisationState?.advancedSettings?.useSimplifiedMobileTaskCreation ?? false
    );
  }

  /** The settings by key as they follow the user, but for the favourite forms; null for what was never chosen. */
  async getSettings(): Promise<Record<string, unknown>> {
    const keys = mobileSettingKeys.filter(key => key !== 'favAdHocForms');
    const values = await Promise.all(keys.map(key => this.keyValueStore.get(key)));
    const settings = Object.fromEntries(keys.map((key, index) => [key, values[index]]));
    return { ...settings, useMilesInsteadOfKilometres: await this.getUseMilesInsteadOfKilometresSettings() };
  }

  /** The text that the server keeps with the user. */
  async getMobileSettings(): Promise<string> {
    this.changesTaken = this.changes;
    const favAdHocForms = await this.getFavouriteAdhocForms();
    return JSON.stringify({ ...(await this.getSettings()), favAdHocForms });
  }

  /** Whether the signed-in user changed settings here that never reached the server: then these are the newer ones. */
  async hasUnsentChanges(): Promise<boolean> {
    const userId = this.store.getState().userState.user?.userId;
    return userId !== undefined && (await this.keyValueStore.get<number>(UNSENT_KEY)) === userId;
  }

  /** To the server, when something was changed since it last had them; called when a page with settings is left. */
  async sendChanges(): Promise<void> {
    const { networkStatus, userState } = this.store.getState();
    if (!networkStatus || !userState.user || !(await this.hasUnsentChanges())) return;
    const { userId, organisationId } = userState.user;
    this.loginActions.userSaveMobileSettings(userId, organisationId, await this.getMobileSettings());
  }

  /** The newer settings win: the server's, unless the user changed some here that it has not seen. */
  async agreeOnSettings({ userId, organisationId, mobileSettings }: User): Promise<void> {
    if (!(await this.hasUnsentChanges())) {
      await this.setSettingsBulk(mobileSettings);
    } else if (this.store.getState().networkStatus) {
      this.loginActions.userSaveMobileSettings(userId, organisationId, await this.getMobileSettings());
    }
  }

  /** The server has what `getMobileSettings` gave last; a change made since then still waits. */
  async markSent(): Promise<void> {
    if (this.changes === this.changesTaken) await this.keyValueStore.remove(UNSENT_KEY);
  }

  /** Takes over the settings that the server keeps for the user; a setting that the text lacks stays as it is. */
  async setSettingsBulk(mobileSettings: string | null): Promise<void> {
    if (!mobileSettings) return;
    try {
      const settings = JSON.parse(mobileSettings) as Record<string, unknown> | null;
      if (!settings) return;
      const sent = mobileSettingKeys.filter(key => key in settings);
      await Promise.all(sent.map(key => this.keyValueStore.set(key, settings[key])));
      void this.showChecklistAsChosen();
      const theme = await this.getUserThemePreference();
      if (theme) await this.applyUsersThemePreference(theme);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'local-settings-service', 'setSettingsBulk', 'setSettingsBulk error', error);
    }
  }

  /** Called when an organisation has loaded; what the user chose stays. */
  async fillDefaults(): Promise<void> {
    if (editionOf(this.store.getState()) === 'kelvo') void this.keyValueStore.set('enableColourCode', false);
    const defaults = { enableInlineAnswers: true, autoScanProbes: true, enableAlwaysShowMaps: false } as const;
    for (const [key, value] of Object.entries(defaults)) {
      if ((await this.keyValueStore.get(key)) === null) void this.keyValueStore.set(key, value);
    }
    if ((await this.getUserThemePreference()) === null) {
      void this.keyValueStore.set('userThemePreference', 'system');
      await this.applyUsersThemePreference('system');
    }
  }

  async removeUserSettings(): Promise<void> {
    await Promise.all([...settingKeys, UNSENT_KEY].map(key => this.keyValueStore.remove(key)));
  }

  /** Passes the choice to hide completed checklists on to the screens. */
  async showChecklistAsChosen(): Promise<void> {
    if (await this.getHideComplete()) this.appActions.hideCompleteChecklist();
    else this.appActions.showCompleteChecklist();
  }

  async applyUsersThemePreference(preference: UserThemePreference | null): Promise<void> {
    const dark =
      preference === 'dark' || (preference !== 'light' && matchMedia('(prefers-color-scheme: dark)').matches);
    document.body.classList.toggle('dark', dark);
    // the page reads it back before its first paint, long before the store is open
    localStorage.setItem('theme', preference ?? 'system');
    await this.setStatusBarStyle(dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light);
    this.appActions.setThemeMode(dark ? 'dark' : 'light');
  }

  private save<Key extends keyof LocalSettings>(key: Key) {
    return async (value: LocalSettings[Key]): Promise<void> => {
      await this.keyValueStore.set(key, value);
      const userId = this.store.getState().userState.user?.userId;
      if (!userId || !mobileSettingKeys.some(mobileKey => mobileKey === key)) return;
      this.changes += 1;
      await this.keyValueStore.set(UNSENT_KEY, userId);
    };
  }

  private read<Key extends keyof LocalSettings>(key: Key) {
    return (): Promise<LocalSettings[Key] | null> => this.keyValueStore.get<LocalSettings[Key]>(key);
  }

  private async setStatusBarStyle(style: SystemBarsStyle): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    if (Capacitor.getPlatform() === 'android') {
      // since Android 15 both do nothing: the clock stands on the page itself, as on an iPhone
      await StatusBar.setOverlaysWebView({ overlay: false });
      await StatusBar.setBackgroundColor({ color: '#757575' });
    }
    await SystemBars.setStyle({ style });
  }
}
