/*
 * Lists the library files that belong to one piece of equipment, sorted by name in the direction
 * the user prefers. The files load for the item's id, a computed list sorts them, and the template
 * falls back to a loading, failed, empty or offline message when there is nothing to list. The
 * sort direction is restored from local settings after the component is created and saved again
 * when the user picks another. Opening a file selects it first and then moves to the detail page.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import type { Resource } from '../library/resource';
import { ResourceActions } from '../library/resource-actions';
import { ResourceItemComponent } from '../library/resource-item.component';
import { resourcesOfRecord } from '../library/resources-of-record';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { MenuSheet } from '../ui/menu-sheet';
import { NoRowsComponent } from '../ui/no-rows.component';
import type { Equipment } from './equipment';

/**
 * The first entry is the default. The component keeps these very objects in its order signal and
 * compares them by identity, so copies must not be put there.
 */
const orders = [
  { value: 'aToZ', label: 'A to Z', icon: 'assets/icon/mdi/sort_by_alpha.svg' },
  { value: 'zToA', label: 'Z to A', icon: 'assets/icon/mdi/sort_by_zeta.svg' },
] as const;

/** What the library keeps for one item. */
@Component({
  selector: 'app-resources-tab',
  imports: [IonIcon, NoRowsComponent, ResourceItemComponent],
  template: `
    <header>
      <p>
        @if (resources.value(); as files) {
          There are <b>{{ files.length }} files</b>
        }
      </p>
      <button type="button" [attr.aria-label]="'Sort by: ' + order().label" (click)="presentSortMenu()">
        <ion-icon [src]="order().icon" aria-hidden="true" />
      </button>
    </header>

    @if (sortedResources().length) {
      <div class="list">
        @for (resource of sortedResources(); track resource.resourceId) {
          <button type="button" (click)="openResource(resource)">
            <app-resource-item [resource]="resource" [showFavoriteIndicator]="false" />
          </button>
        }
      </div>
    } @else if (resources.value() || isOnline()) {
      <no-rows
        icon="library_books"
        heading="Looks like there's nothing here right now."
        text="Check back later!"
        failure="The resources could not be loaded."
        [isKnown]="!!resources.value()"
        [isLoading]="resources.isLoading()"
        (retry)="resources.reload()"
      />
    } @else {
      <no-rows isKnown text="Resources are unavailable in offline mode. Please connect to the network." />
    }
  `,
  styleUrl: './equipment-tab.scss',
  styles: `
    .list {
      overflow: hidden;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);

      button {
        box-sizing: border-box;
        width: 100%;
        min-height: 72px;
        padding: 10px 16px;
        background: none;
        color: inherit;
        font: inherit;
        text-align: start;

        + button {
          border-top: 1px solid var(--app-line);
        }
      }
    }
  `,
})
export class ResourcesTabComponent {
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly navController = inject(NavController);
  private readonly resourceActions = inject(ResourceActions);

  readonly equipment = input.required<Equipment>();

  /**
   * Matters for the message alone: files that are already loaded stay listed without a network.
   */
  protected readonly isOnline = inject(AppStore).selectSignal(state => state.networkStatus);
  /** The list is not asked for again when the item was saved. */
  private readonly parentId = computed(() => this.equipment().plantId);
  /**
   * It reads the id through parentId, a computed that passes on a change only when the value
   * differs. A new equipment object with the same plantId therefore leaves the request as it is.
   */
  protected readonly resources = resourcesOfRecord(() => ({
    parentId: this.parentId(),
    parentTypeName: Configuration.EQUIPMENTS_PARENT_TYPE_NAME,
  }));
  /**
   * Starts with A to Z until the stored choice arrives, so the list may be drawn once in that
   * order and then turn round.
   */
  protected readonly order = signal<(typeof orders)[number]>(orders[0]);
  protected readonly sortedResources = computed(() => {
    // The sign flips the comparison: "drill" against "axe" compares as positive, so the axe comes
    // first with 1 and the drill comes first with -1.
    const direction = this.order().value === 'aToZ' ? 1 : -1;
    // A file without a name sorts as blank text instead of failing, and letter case does not
    // count.
    const nameOf = ({ name }: Resource) => (name ?? '').toLowerCase();
    // toSorted returns a new array; sorting in place would change the array that the resource
    // holds.
    return (this.resources.value() ?? []).toSorted(
      (one, other) => direction * nameOf(one).localeCompare(nameOf(other)),
    );
  });

  constructor() {
    // Nothing stored, or a value that is no longer among the orders, leads back to the first
    // entry.
    void this.localSettingsService
      .getEquipmentResourcesSortOrder()
      .then(stored => this.order.set(orders.find(({ value }) => value === stored) ?? orders[0]));
  }

  protected async presentSortMenu(): Promise<void> {
    const current = this.order();
    const chosen = await this.menuSheet.choose(
      'Sort by',
      orders.map(order => ({ ...order, selected: order === current })),
    );
    // Closing the menu or picking the same order again changes nothing and saves nothing.
    if (!chosen || chosen.value === current.value) return;
    // The menu was given copies with a selected flag, so the original entry is looked up by its
    // value. Storing the copy would break the identity check the next time the menu opens.
    this.order.set(orders.find(({ value }) => value === chosen.value)!);
    void this.localSettingsService.saveEquipmentResourcesSortOrder(chosen.value);
  }

  protected openResource(resource: Resource): void {
    // The navigation carries an empty state, so the choice has to be handed to the resource
    // actions before the page changes.
    this.resourceActions.selectResource(resource);
    void this.navController.navigateForward('resourceDetail', { state: {} });
  }
}
