import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Modals } from '../services/modals';
import { LocalSettingsService } from '../settings/local-settings-service';
import { SiteMapComponent } from '../sites/site-map.component';
import { FormSectionInputComponent } from '../ui/form-section-input.component';
import { InfoSheetComponent } from '../ui/info-sheet.component';
import { FITTED_SHEET, MenuSheet } from '../ui/menu-sheet';
import type { PopoverMenuItem } from '../ui/popover-menu.component';
import { StaffUserIdNamePipe } from '../ui/staff-name.pipe';
import type { Equipment } from './equipment';

const ShowMapChoice = { alwaysShow: 0, showThisTimeOnly: 1, cancel: 2 } as const;

const centred = { alignment: 'center', minHeightPx: 26 };
const accent = { ...centred, color: 'var(--ion-color-primary)' };
const choices: PopoverMenuItem[] = [
  { separator: true },
  { ...accent, label: 'Always show maps', value: ShowMapChoice.alwaysShow },
  { separator: true },
  { ...accent, label: 'Show this time only', value: ShowMapChoice.showThisTimeOnly },
  { separator: true },
  { ...centred, label: 'Cancel', value: ShowMapChoice.cancel },
];

const aboutTheMap =
  'See last known location on a map. You can apply this just once or always, for all equipment. If you experience app slowness, you can change it anytime in the App Settings.';

/** Where an item was when it was last saved. Maps are slow on some devices: they show when they are asked for. */
@Component({
  selector: 'equipment-details-location',
  imports: [DatePipe, FormSectionInputComponent, IonButton, IonIcon, SiteMapComponent, StaffUserIdNamePipe],
  templateUrl: './details-location.component.html',
  styleUrl: './details-location.component.scss',
})
export class DetailsLocationComponent {
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modals = inject(Modals);

  readonly equipment = input.required<Equipment>();

  protected readonly position = computed(() => {
    const { latitude, longitude } = this.equipment();
    return typeof latitude === 'number' && typeof longitude === 'number' ? { latitude, longitude } : null;
  });
  protected readonly showMap = signal(false);

  constructor() {
    void this.localSettingsService.getAlwaysShowMapsSettings().then(isAlwaysShown => this.showMap.set(!!isAlwaysShown));
  }

  protected async showLocationPopup(): Promise<void> {
    const choice = await this.menuSheet.choose('Show location map', choices, {
      componentProps: { closeButton: false, subHeader: aboutTheMap },
    });
    if (!choice || choice.value === ShowMapChoice.cancel) return;
    this.showMap.set(true);
    if (choice.value === ShowMapChoice.alwaysShow) await this.localSettingsService.saveAlwaysShowMapsSettings(true);
  }

  protected async aboutLocationDetailsPopup(): Promise<void> {
    const title = 'Location details';
    const text =
      'Location may no longer be current. This location was captured when the equipment was last updated via the app.';
    await this.modals.open(title, () => Promise.resolve(InfoSheetComponent), { title, text }, FITTED_SHEET);
  }
}
