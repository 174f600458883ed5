import type { LocalSettingsService } from './local-settings-service';
import type { Setting } from './setting.component';

/** What decides which settings there are. */
interface Circumstances {
  isKelvo: boolean;
  isET51: boolean;
  isAndroid: boolean;
  mayDuplicateForms: boolean;
}

export interface SettingSection {
  title: string;
  settings: Setting[];
}

/** The choices between on and off, by place on the settings page; a section without any is left out. */
export function settingSections(
  service: LocalSettingsService,
  { isKelvo, isET51, isAndroid, mayDuplicateForms }: Circumstances,
) {
  const only = (isOffered: boolean, setting: Setting): Setting[] => (isOffered ? [setting] : []);
  const forms: SettingSection[] = [
    {
      title: 'Diary Page',
      settings: [
        ...only(!isKelvo, {
          label: 'settingsPage.hideComplete',
          read: service.getHideComplete,
          save: async isOn => {
            await service.saveHideComplete(isOn);
            await service.showChecklistAsChosen();
          },
        }),
        ...only(!isKelvo, {
          label: 'settingsPage.showSectionForInProgressFormInstances',
          read: service.getShowInProgressFormInstanceSection,
          save: service.saveShowInProgressFormInstanceSection,
        }),
        ...only(!isKelvo, {
          label: 'settingsPage.autoRefresh',
          read: service.getAutoRefreshSettings,
          save: service.saveAutoRefreshSettings,
        }),
      ],
    },
    {
      title: 'Camera',
      settings: [
        ...only(isET51, {
          label: 'settingsPage.autorotateET51CameraImages',
          isOnWhenUnset: true,
          read: service.getAutorotateET51CameraImages,
          save: service.saveAutorotateET51CameraImages,
        }),
        {
          label: 'settingsPage.preventPhotoFromGallery',
          read: service.getPreventPhotoFromGallery,
          save: service.savePreventPhotoFromGallery,
        },
      ],
    },
    {
      title: 'Completed Forms',
      settings: only(mayDuplicateForms, {
        label: 'settingsPage.useCompletedFormDuplication',
        isOnWhenUnset: true,
        read: service.getUseCompletedFormDuplication,
        save: service.saveUseCompletedFormDuplication,
      }),
    },
    {
      title: 'Questions & Answers',
      settings: [
        {
          label: 'settingsPage.preventAutoTimeAnswers',
          read: service.getChangeAutoTimeSettings,
          save: service.saveChangeAutoTimeSettings,
        },
        ...only(!isKelvo, {
          label: 'settingsPage.autoScanProbes',
          isOnWhenUnset: true,
          read: service.getAutoScanProbesSettings,
          save: service.saveAutoScanProbesSettings,
        }),
        {
          label: 'settingsPage.showInlineDateShortcutButtons',
          read: service.getShowInlineDateShortcutButtons,
          save: service.showInlineDateShortcutButtons,
        },
        {
          label: 'settingsPage.enableInlineAnswers',
          isOnWhenUnset: true,
          read: service.getInlineAnswerSettings,
          save: service.saveInlineAnswerSettings,
        },
        {
          label: isKelvo ? 'settingsPage.useRecentResourceItems' : 'settingsPage.useRecentFoodResourceItems',
          read: service.getUseRecentResourceItems,
          save: service.saveUseRecentResourceItems,
        },
        {
          label: 'settingsPage.allowLocationChecks',
          isOnWhenUnset: true,
          read: service.getAllowLocationChecks,
          save: service.saveAllowLocationChecks,
        },
        {
          label: 'settingsPage.useMilesDistance',
          read: () => service.getUseMilesInsteadOfKilometresSettings(),
          save: service.saveUseMilesInsteadOfKilometresSettings,
        },
        ...only(!isKelvo, {
          label: 'settingsPage.enableColourCode',
          read: service.getColourCodeSettings,
          save: service.saveColourCodeSettings,
        }),
      ],
    },
    {
      title: 'Equipment location map',
      settings: only(isKelvo, {
        label: 'settingsPage.alwaysShowMaps',
        explanation: 'settingsPage.alwaysShowMapsExplanation',
        read: service.getAlwaysShowMapsSettings,
        save: service.saveAlwaysShowMapsSettings,
      }),
    },
  ];
  return {
    forms: forms.filter(({ settings }) => settings.length),
    completionSound: {
      label: 'settingsPage.playTaskCompletionSound',
      explanation: 'settingsPage.playTaskCompletionSoundDescription',
      isOnWhenUnset: true,
      read: service.getPlayTaskCompletionSound,
      save: service.savePlayTaskCompletionSound,
    } satisfies Setting,
    reminders: only(isAndroid, {
      label: 'settingsPage.preventExactNotificationsPermissionRequest',
      read: service.getPreventExactNotificationsPermissionRequest,
      save: service.setPreventExactNotificationsPermissionRequest,
    }),
  };
}
