import { inject, Injectable, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { defer } from 'rxjs';
import type { LocalSettings } from '../../settings/local-settings';
import { LocalSettingsService } from '../../settings/local-settings-service';

type RecentResource = LocalSettings['recentFoodItemsV2'][number];
type FormId = number | null | undefined;

const MAX_OF_FORM = 12;
const MAX_OF_ALL = 99;

/** What was chosen lately in each form, for users who want to see that first. */
@Injectable({ providedIn: 'root' })
export class RecentResources {
  private readonly localSettingsService = inject(LocalSettingsService);

  /** Newest first; undefined until they are read. */
  idsOf(formId: FormId): Signal<number[] | undefined> {
    return toSignal(
      defer(async () =>
        (await this.read())
          .filter(({ initialFormId }) => initialFormId === (formId ?? undefined))
          .map(({ resourceId }) => resourceId),
      ),
    );
  }

  async add(resourceId: number, formId: FormId): Promise<void> {
    if (!(await this.localSettingsService.getUseRecentResourceItems())) return;
    const recent = withRecentResource(await this.read(), { resourceId, initialFormId: formId ?? undefined });
    await this.localSettingsService.saveRecentFoodItemListV2(recent);
  }

  private async read(): Promise<RecentResource[]> {
    const isWanted = await this.localSettingsService.getUseRecentResourceItems();
    return (isWanted && (await this.localSettingsService.getRecentFoodItemListV2())) || [];
  }
}

/** The new one comes before the others of its form. */
export function withRecentResource(recent: readonly RecentResource[], chosen: RecentResource): RecentResource[] {
  const isOfForm = ({ initialFormId }: RecentResource) => initialFormId === chosen.initialFormId;
  const others = recent.filter(entry => !isOfForm(entry) || entry.resourceId !== chosen.resourceId);
  if (others.length < recent.length) return [chosen, ...others];
  const ofForm = recent.filter(isOfForm).slice(0, MAX_OF_FORM - 1);
  return [...recent.filter(entry => !isOfForm(entry)), chosen, ...ofForm].slice(0, MAX_OF_ALL);
}
