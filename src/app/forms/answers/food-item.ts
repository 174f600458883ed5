import { signal } from '@angular/core';
import { type Resource, resourcesOfType } from '../../library/resource';
import { Configuration } from '../../store/configuration';

type Item = Pick<Resource, 'name' | 'resourceId'>;

/** The food whose temperature is taken: the question's own, one of the library, or one that was typed. */
export class FoodItem {
  readonly name = signal('');
  /** Below 0 for one that is not in the library. */
  readonly resourceId = signal(-1);
  readonly isLocked = signal(false);
  readonly choices = signal<Item[]>([]);
  /** There is nothing to choose from, so that its name comes first. */
  readonly isUnknown = signal(false);

  constructor(
    resourceList: readonly Resource[] | null,
    questionResourceId: number | null | undefined,
    saved: Partial<{ resourceName: string; resourceId: number }> | null,
  ) {
    this.choices.set(resourcesOfType(resourceList, Configuration.OZT_FOOD_ITEMS_RESOURCE_TYPE_ID));
    this.name.set(saved?.resourceName ?? '');
    const isFixed = (questionResourceId ?? 0) > 0;
    if (isFixed) {
      const fixed = resourceList?.find(({ resourceId }) => resourceId === questionResourceId);
      this.choose({ name: fixed?.name ?? this.name(), resourceId: questionResourceId! });
    } else if ((saved?.resourceId ?? 0) > 0) {
      this.resourceId.set(saved!.resourceId!);
    }
    // one that has left the library has no name to lock
    this.isLocked.set((isFixed && !!this.name()) || saved?.resourceId === -1);
    this.isUnknown.set(!this.name() && !this.choices().length);
  }

  choose({ name, resourceId }: Item): void {
    this.name.set(name);
    this.resourceId.set(resourceId);
  }

  add(name: string): void {
    const lowestId = Math.min(-1, ...this.choices().map(({ resourceId }) => resourceId));
    const item = { name, resourceId: lowestId - 1 };
    this.choices.update(choices => [...choices, item]);
    this.choose(item);
  }

  setUp(name: string): void {
    this.choose({ name, resourceId: -1 });
    this.isLocked.set(true);
    this.isUnknown.set(false);
  }

  /** As answers keep it. */
  toSave(): { resourceId: number; resourceName: string } {
    return { resourceId: Math.max(this.resourceId(), -1), resourceName: this.name() };
  }
}
