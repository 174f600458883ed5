import { inject, Injectable, signal } from '@angular/core';
import { Turns } from '../services/turns';
import { LocalSettingsService } from '../settings/local-settings-service';
import type { MobileSettings } from '../settings/local-settings';
import { keyOf, type LibraryEntry } from './form-library';

/** The forms that the user marked in the library; whoever shows them loads them first. */
@Injectable({ providedIn: 'root' })
export class FavouriteForms {
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly turns = new Turns();

  private readonly favouriteKeys = signal<ReadonlySet<string>>(new Set());
  readonly keys = this.favouriteKeys.asReadonly();

  async load(): Promise<void> {
    this.show((await this.localSettingsService.getFavouriteAdhocForms()) ?? []);
  }

  toggle({ form: { formId }, formCategory }: LibraryEntry): Promise<void> {
    return this.turns.take(async () => {
      const favourites = (await this.localSettingsService.getFavouriteAdhocForms()) ?? [];
      const key = keyOf({ formId, formCategory });
      const others = favourites.filter(favourite => keyOf(favourite) !== key);
      const changed = others.length < favourites.length ? others : [...favourites, { formId, formCategory }];
      this.show(changed);
      await this.localSettingsService.saveFavouriteAdhocForms(changed);
    });
  }

  private show(favourites: MobileSettings['favAdHocForms']): void {
    this.favouriteKeys.set(new Set(favourites.map(keyOf)));
  }
}
