import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { StatusBar, Style } from '@capacitor/status-bar';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { mobileSettingKeys, settingKeys, type LocalSettings, type UserThemePreference } from './local-settings';

/** Whose settings on this device the server has not seen yet. */
const UNSENT_KEY = 'unsentSettingsOfUser';

/** The settings of the signed-in user on this device. */
@Injectable({ providedIn: 'root' })
export class LocalSettingsService {
  private readonly appActions = inject(AppActions);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly store = inject(AppStore);

  private changes = 0;
  private changesTaken = 0;

  /** The stored value; null when the user has not chosen. */
  get<Key extends keyof LocalSettings>(key: Key): Promise<LocalSettings[Key] | null> {
    return this.keyValueStore.get<LocalSettings[Key]>(key);
  }

  /** Keeps what the user chose. */
  async save<Key extends keyof LocalSettings>(key: Key, value: LocalSettings[Key]): Promise<void> {
    this.changes += 1;
    const userId = this.store.getState().userState.user?.userId;
    await Promise.all([this.keyValueStore.set(key, value), userId && this.keyValueStore.set(UNSENT_KEY, userId)]);
  }

  async getUseMilesInsteadOfKilometresSettings(): Promise<boolean | null> {
    const chosen = await this.get('useMilesInsteadOfKilometres');
    return chosen ?? this.store.getState().organisationState?.showDistanceInMiles ?? null;
  }

  async getCompletedFormDuplicationEnabled(): Promise<boolean> {
    if (this.store.getState().organisationState?.allowCompletedFormDuplication !== true) return false;
    return (await this.get('useCompletedFormDuplication')) ?? true;
  }

  async getSimplifiedTaskCreationEnabled(): Promise<boolean> {
    const chosen = await this.get('useSimplifiedTaskCreation');
    return (
      chosen ?? this.store.getState().organisationState?.advancedSettings?.useSimplifiedMobileTaskCreation ?? false
    );
  }

  /** The text that the server keeps with the user. */
  async getMobileSettings(): Promise<string> {
    this.changesTaken = this.changes;
    const values = await Promise.all(
      mobileSettingKeys.map(async key => [
        key,
        key === 'useMilesInsteadOfKilometres'
          ? await this.getUseMilesInsteadOfKilometresSettings()
          : await this.get(key),
      ]),
    );
    return JSON.stringify(Object.fromEntries(values));
  }

  /** Whether the signed-in user changed settings here that never reached the server: then these are the newer ones. */
  async hasUnsentChanges(): Promise<boolean> {
    const userId = this.store.getState().userState.user?.userId;
    return userId !== undefined && (await this.keyValueStore.get<number>(UNSENT_KEY)) === userId;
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
      const theme = await this.get('userThemePreference');
      if (theme) await this.applyUsersThemePreference(theme);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'local-settings-service', 'setSettingsBulk', 'setSettingsBulk error', error);
    }
  }

  /** Called when an organisation has loaded; what the user chose stays. */
  async fillDefaults(): Promise<void> {
    const isOstrel = this.store.getState().appName?.toLowerCase().includes('ostrel');
    if (!isOstrel) void this.keyValueStore.set('enableColourCode', false);
    const defaults = { enableInlineAnswers: true, autoScanProbes: true, enableAlwaysShowMaps: false } as const;
    for (const [key, value] of Object.entries(defaults)) {
      if ((await this.keyValueStore.get(key)) === null) void this.keyValueStore.set(key, value);
    }
    if ((await this.get('userThemePreference')) === null) {
      void this.keyValueStore.set('userThemePreference', 'system');
      await this.applyUsersThemePreference('system');
    }
  }

  async removeUserSettings(): Promise<void> {
    await Promise.all([...settingKeys, UNSENT_KEY].map(key => this.keyValueStore.remove(key)));
  }

  /** Passes the choice to hide completed checklists on to the screens. */
  async showChecklistAsChosen(): Promise<void> {
    if (await this.get('hideComplete')) this.appActions.hideCompleteChecklist();
    else this.appActions.showCompleteChecklist();
  }

  async applyUsersThemePreference(preference: UserThemePreference | null): Promise<void> {
    const dark =
      preference === 'dark' || (preference !== 'light' && matchMedia('(prefers-color-scheme: dark)').matches);
    document.body.classList.toggle('dark', dark);
    // the page reads it back before its first paint, long before the store is open
    localStorage.setItem('theme', preference ?? 'system');
    await this.setStatusBarStyle(dark ? Style.Dark : Style.Light);
    this.appActions.setThemeMode(dark ? 'dark' : 'light');
  }

  private async setStatusBarStyle(style: Style): Promise<void> {
    if (Capacitor.getPlatform() === 'ios') {
      await StatusBar.setStyle({ style });
    } else if (Capacitor.getPlatform() === 'android') {
      await StatusBar.setOverlaysWebView({ overlay: false });
      await StatusBar.setBackgroundColor({ color: '#757575' });
    }
  }
}
