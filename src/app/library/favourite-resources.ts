import { inject, Injectable, signal } from '@angular/core';
import { Turns } from '../services/turns';
import { LocalSettingsService } from '../settings/local-settings-service';
import type { FavouriteResource, Resource } from './resource';

/** The resources that the user marked on this device; whoever shows them loads them first. */
@Injectable({ providedIn: 'root' })
export class FavouriteResources {
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly turns = new Turns();

  private readonly favouriteIds = signal<ReadonlySet<number>>(new Set());
  readonly ids = this.favouriteIds.asReadonly();

  async load(): Promise<void> {
    this.show((await this.localSettingsService.getFavouriteResources()) ?? []);
  }

  toggle({ resourceId, resourceCategoryName }: Resource): Promise<void> {
    return this.turns.take(async () => {
      const favourites = (await this.localSettingsService.getFavouriteResources()) ?? [];
      const others = favourites.filter(favourite => favourite.resourceId !== resourceId);
      const changed =
        others.length < favourites.length
          ? others
          : [...favourites, { resourceId, resourceCategory: resourceCategoryName ?? '' }];
      this.show(changed);
      await this.localSettingsService.saveFavouriteResources(changed);
    });
  }

  private show(favourites: FavouriteResource[]): void {
    this.favouriteIds.set(new Set(favourites.map(({ resourceId }) => resourceId)));
  }
}
