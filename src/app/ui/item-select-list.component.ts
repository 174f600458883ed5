import { Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import type { AppState } from '../store/app-state';
import { AppStore } from '../store/app-store';
import { toSearchText } from '../store/search-by';
import { ModalHeadComponent } from './modal-head.component';
import { NoRowsComponent } from './no-rows.component';
import { SearchFieldComponent } from './search-field.component';
import { drawnRows } from './drawn-rows';
import { itemLists, type ItemListType, type NamedItem } from './item-lists';

/** Picks one item of a long list, which it closes with; the back arrow closes it without. */
@Component({
  selector: 'app-item-select-list',
  imports: [ModalHeadComponent, NoRowsComponent, SearchFieldComponent],
  templateUrl: './item-select-list.component.html',
  styleUrl: './item-select-list.component.scss',
})
export class ItemSelectListComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly store = inject(AppStore);

  readonly type = input.required<ItemListType>();
  /** In place of the title that the kind of list has. */
  readonly title = input<string>();
  /** Leaves only the reasons that are meant for this type of form. */
  readonly filterType1 = input<number>();
  /** What "maintenance" picks from. */
  readonly itemList = input<NamedItem[]>([]);
  readonly selectionChanged = output<{ selection: unknown; type: ItemListType }>();

  protected readonly list = computed(() => itemLists[this.type()]);
  /** Found once, so that the list stands still while somebody reads it; null until there is something to find it in. */
  private readonly items = linkedSignal<AppState, NamedItem[] | null>({
    source: this.store.selectSignal(state => state),
    computation: (state, former) => {
      const { find } = this.list();
      return former?.value ?? (find ? find(state, this.filterType1()) : this.itemList());
    },
  });
  protected readonly isKnown = computed(() => !!this.items());
  private readonly entries = computed(() =>
    (this.items() ?? []).map(item => ({
      item,
      text: this.list().describe(item),
      searchText: toSearchText(`${item.name}\n${item.description ?? ''}`),
    })),
  );
  protected readonly searchTerm = signal('');
  protected readonly filteredItemList = computed(() => {
    const term = toSearchText(this.searchTerm().trim());
    return term ? this.entries().filter(({ searchText }) => searchText.includes(term)) : this.entries();
  });
  protected readonly isEmpty = computed(() => !this.entries().length);
  protected readonly drawn = drawnRows(this.filteredItemList);

  protected async onItemSelect(item: NamedItem): Promise<void> {
    const selection = this.list().pick(item);
    this.selectionChanged.emit({ selection, type: this.type() });
    await this.ownModal.dismiss(selection);
  }

  protected async close(): Promise<void> {
    await this.ownModal.dismiss();
  }
}
