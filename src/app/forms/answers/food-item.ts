import { computed, linkedSignal, type Signal, signal, type WritableSignal } from '@angular/core';
import { type Resource, resourcesOfType } from '../../library/resource';
import { Configuration } from '../../store/configuration';

type Item = Pick<Resource, 'name' | 'resourceId'>;

/** The food whose temperature is taken: the question's own, one of the library, or one that was typed. */
export class FoodItem {
  readonly name: WritableSignal<string>;
  /** Below 0 for one that is not in the library. */
  readonly resourceId: WritableSignal<number>;
  readonly isLocked: WritableSignal<boolean>;
  private readonly added = signal<Item[]>([]);
  /** Null until the library is known. */
  readonly choices: Signal<Item[] | null>;
  /** There is nothing to choose from, so that its name comes first. */
  readonly isUnknown = computed(() => !this.name() && this.choices()?.length === 0);

  constructor(
    resourceList: Signal<readonly Resource[] | null>,
    questionResourceId: number | null | undefined,
    saved: Partial<{ resourceName: string; resourceId: number }> | null,
  ) {
    const isFixed = (questionResourceId ?? 0) > 0;
    const firstName = computed(() => {
      const fixed = isFixed && resourceList()?.find(({ resourceId }) => resourceId === questionResourceId);
      return fixed ? fixed.name : (saved?.resourceName ?? '');
    });
    this.name = linkedSignal(firstName);
    this.resourceId = signal(isFixed ? questionResourceId! : saved?.resourceId || -1);
    // one that has left the library has no name to lock
    this.isLocked = linkedSignal(() => (isFixed && !!firstName()) || saved?.resourceId === -1);
    this.choices = computed(() => {
      const resources = resourceList();
      return (
        resources && [...resourcesOfType(resources, Configuration.OZT_FOOD_ITEMS_RESOURCE_TYPE_ID), ...this.added()]
      );
    });
  }

  choose({ name, resourceId }: Item): void {
    this.name.set(name);
    this.resourceId.set(resourceId);
  }

  add(name: string): void {
    const lowestId = Math.min(-1, ...this.added().map(({ resourceId }) => resourceId));
    const item = { name, resourceId: lowestId - 1 };
    this.added.update(added => [...added, item]);
    this.choose(item);
  }

  setUp(name: string): void {
    this.choose({ name, resourceId: -1 });
    this.isLocked.set(true);
  }

  /** As answers keep it. */
  toSave(): { resourceId: number; resourceName: string } {
    return { resourceId: Math.max(this.resourceId(), -1), resourceName: this.name() };
  }
}
