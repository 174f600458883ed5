import { inject, Injectable } from '@angular/core';
import { Capacitor, SystemBars, SystemBarsStyle } from '@capacitor/core';
import { StatusBar } from '@capacitor/status-bar';
import { firstValueFrom } from 'rxjs';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { rebaseRecords } from '../services/saving';
import { ServerOrDevice } from '../services/server-or-device';
import { Turns } from '../services/turns';
import { type JoinedLists, rebaseRecord } from '../services/whole-records';
import { LoginActions } from '../signin/login-actions';
import { accountPath, usersOfAccount } from '../signin/login-service';
import type { User } from '../signin/user';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { ERROR_LOG_KEY, type ErrorLogEntry } from './error-log';
import {
  mobileSettingKeys,
  settingKeys,
  type LocalSettings,
  type MobileSettings,
  type UserThemePreference,
} from './local-settings';

const UNSENT_KEY = 'unsentSettingsOfUser';
const REPLY_LIMIT_MSECS = 15_000;

/** What the server has not seen yet. Former builds kept the user's id alone: all of their settings may be newer here. */
type Unsent = number | { userId: number; former: Partial<MobileSettings> };

/** Favourites that were marked on several devices. */
const joinedLists: JoinedLists<Partial<MobileSettings>> = {
  favAdHocForms: versions => rebaseRecords(versions, ({ formId, formCategory }) => `${formId} ${formCategory}`),
  favResources: versions => rebaseRecords(versions, ({ resourceId }) => resourceId),
};

/** The settings of the signed-in user on this device. */
@Injectable({ providedIn: 'root' })
export class LocalSettingsService {
  private readonly appActions = inject(AppActions);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly loginActions = inject(LoginActions);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly turns = new Turns();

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

  /** Whether the signed-in user changed settings here that never reached the server: then these are the newer ones. */
  async hasUnsentChanges(): Promise<boolean> {
    return !!(await this.unsentSoFar());
  }

  /**
   * To the server, when something was changed since it last had them; called when a page with settings is left. Without a
   * word of what it has by now, it would lose what was changed on another device.
   */
  async sendChanges(): Promise<void> {
    const { deviceInfo, userState } = this.store.getState();
    if (!userState.user || !(await this.hasUnsentChanges())) return;
    const { firebaseId, organisationId, userId } = userState.user;
    const terms = { limit: REPLY_LIMIT_MSECS, copyAfter: 'any' } as const;
    const users = await firstValueFrom(
      this.serverOrDevice.ask(accountPath(firebaseId, deviceInfo), usersOfAccount, terms),
    );
    const saved = users?.find(user => user.userId === userId);
    if (!saved) return;
    this.changesTaken = this.changes;
    const mobileSettings = await this.withChanges(saved.mobileSettings);
    // whoever has signed out meanwhile has left no settings here
    if (await this.hasUnsentChanges()) this.loginActions.userSaveMobileSettings(userId, organisationId, mobileSettings);
  }

  /** The newer settings win: the server's, but for those that the user changed here and it has not seen. */
  async agreeOnSettings({ mobileSettings }: User): Promise<void> {
    const hasChanges = await this.hasUnsentChanges();
    await this.setSettingsBulk(hasChanges ? await this.withChanges(mobileSettings) : mobileSettings);
    void this.sendChanges();
  }

  /** The server has what was sent last; a change made since then still waits. */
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

  /** The text that the server keeps with the user, with what was changed here laid over it. */
  private async withChanges(text: string | null): Promise<string> {
    const unsent = await this.unsentSoFar();
    const favAdHocForms = await this.getFavouriteAdhocForms();
    const edited = { ...(await this.getSettings()), favAdHocForms } as Partial<MobileSettings>;
    if (typeof unsent !== 'object') return JSON.stringify(edited);
    // a setting that was changed back is still sent: the server may have the change before
    const former = Object.entries(unsent?.former ?? {}).map(([key, value]) => [
      key,
      key in joinedLists ? value : undefined,
    ]);
    const opened = { ...edited, ...Object.fromEntries(former) };
    const versions = { opened, edited, current: { ...edited, ...parse(text) } };
    return JSON.stringify(rebaseRecord(versions, joinedLists));
  }

  /** With a change of this moment, which a busy device may take its time to note. */
  private unsentSoFar(): Promise<Unsent | null> {
    return this.turns.take(() => this.readUnsent());
  }

  /** Null for somebody else's. */
  private async readUnsent(): Promise<Unsent | null> {
    const userId = this.store.getState().userState.user?.userId;
    const unsent = await this.keyValueStore.get<Unsent>(UNSENT_KEY);
    return userId && userId === (typeof unsent === 'object' ? unsent?.userId : unsent) ? unsent : null;
  }

  private save<Key extends keyof LocalSettings>(key: Key) {
    return async (value: LocalSettings[Key]): Promise<void> => {
      const former = this.keyValueStore.get(key);
      await this.keyValueStore.set(key, value);
      const userId = this.store.getState().userState.user?.userId;
      if (!userId || !mobileSettingKeys.some(mobileKey => mobileKey === key)) return;
      this.changes += 1;
      await this.turns.take(async () => {
        // the oldest value is the one that the server knows
        const [before, unsent] = [await former, await this.readUnsent()];
        const isSignedIn = this.store.getState().userState.user?.userId === userId;
        if (typeof unsent === 'number' || !isSignedIn) return;
        await this.keyValueStore.set(UNSENT_KEY, { userId, former: { [key]: before, ...unsent?.former } });
      });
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

/** Nothing for a text that cannot be read. */
function parse(text: string | null): Partial<MobileSettings> {
  try {
    return JSON.parse(text ?? '{}');
  } catch {
    return {};
  }
}
