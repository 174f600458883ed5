import { CdkVirtualForOf, CdkVirtualScrollableElement, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, DestroyRef, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Capacitor } from '@capacitor/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NoResourcesComponent } from '../../library/no-resources.component';
import { type Resource, resourcesOfType } from '../../library/resource';
import { ResourceActions } from '../../library/resource-actions';
import { BarcodeScannerService } from '../../services/barcode-scanner-service';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { editionOf } from '../../store/edition';
import { BeginAtDirective } from '../../ui/begin-at.directive';
import { RowHeightsDirective } from '../../ui/row-heights.directive';
import { readZoomScale } from '../../ui/zoom-scale';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { hybridSearch } from './hybrid-search';
import { ProductSearch } from './product-search';
import { RecentResources } from './recent-resources';
import { groupResource } from './resource-groups';

const search = hybridSearch();
const isHeading = (row: string | Resource): row is string => typeof row === 'string';

/** Takes one item of the library, such as a food item or a hazard, or the text that was searched for. */
@Component({
  selector: 'app-resource-list-answer',
  imports: [
    AnswerFrameComponent,
    BeginAtDirective,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonButton,
    IonIcon,
    IonSearchbar,
    NoResourcesComponent,
    RowHeightsDirective,
  ],
  templateUrl: './resource-list-answer.component.html',
  styleUrls: ['../../ui/choice-list.scss', './resource-list-answer.component.scss'],
})
export class ResourceListAnswerComponent extends AnswerCommonComponent {
  private readonly destroyRef = inject(DestroyRef);
  private readonly productSearch = inject(ProductSearch);
  private readonly recentResources = inject(RecentResources);
  private readonly resourceActions = inject(ResourceActions);
  private readonly scanner = inject(BarcodeScannerService);
  private readonly store = inject(AppStore);

  private readonly state = this.store.getState();
  protected readonly isKelvo = editionOf(this.state) === 'kelvo';
  private readonly isFoodItem = this.field.answerType === Configuration.FOOD_ITEMS_ANSWER_TYPE;
  protected readonly allowDrovanProductSearch = this.isFoodItem && this.productSearch.isOffered();

  /** A form keeps the id; other pages hand in a record, which may have only a name. */
  private readonly stored = (typeof this.field.fieldData === 'object'
    ? (this.field.fieldData ?? {})
    : { resourceId: this.field.fieldData }) as Partial<Resource>;
  private readonly resourceList = this.store.selectSignal(({ resourceState }) => resourceState.resourceList);
  private readonly itemList = computed(() => {
    const { resourceTypeId, categoryId } = this.field.question;
    return resourcesOfType(this.resourceList(), resourceTypeId ?? 0, this.isFoodItem ? categoryId : null);
  });
  protected readonly searchTerm = signal(this.stored.resourceId ? '' : (this.stored.name ?? ''));
  private readonly filteredItemList = computed(() => search(this.itemList(), this.searchTerm()));

  private readonly recentIds = this.recentResources.idsOf(this.field.initialFormId);
  /** Found in the customer's catalogue; they go with the search that found them. */
  private readonly products = linkedSignal<string, Resource[]>({ source: this.searchTerm, computation: () => [] });
  /** Headings and items, one below the other. */
  protected readonly rows = computed((): (string | Resource)[] => {
    const items = this.filteredItemList();
    const groups = groupResource(items, this.state.activityTypes);
    const recent = (this.recentIds() ?? []).flatMap(id => items.find(({ resourceId }) => resourceId === id) ?? []);
    return [
      { name: 'Recent', resources: recent },
      ...groups,
      { name: 'Drovex Article', resources: this.products() },
    ].flatMap(({ name, resources }) => (resources.length ? [name, ...resources] : []));
  });

  /** Undefined until the user chooses, null when that was taken back. */
  private readonly picked = signal<Resource | null | undefined>(undefined);
  protected readonly selectedItem = computed(() => {
    const picked = this.picked();
    return picked === undefined
      ? this.itemList().find(({ resourceId }) => resourceId === this.stored.resourceId)
      : picked;
  });

  /** A name that was typed, or an item that has gone: it is not in the list, and stays until something is chosen. */
  protected readonly keepsUnlisted = computed(() => this.keepsValue() && this.picked() === undefined);

  protected readonly firstSelected = computed(() =>
    this.rows().findIndex(row => !isHeading(row) && this.isSelected(row)),
  );

  private readonly zoomScale = readZoomScale();
  protected readonly heights = computed(() => this.rows().map(row => (isHeading(row) ? 40 : 56) * this.zoomScale));
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  protected readonly isHeading = isHeading;

  protected isSelected(item: Resource): boolean {
    const selected = this.selectedItem();
    return item === selected || (!!item.resourceId && item.resourceId === selected?.resourceId);
  }

  protected selectItem(item: Resource): void {
    this.picked.set(this.isSelected(item) ? null : item);
    this.hasChanged.set(true);
  }

  protected search(term: string): void {
    // a text that finds nothing is an answer
    if (term !== this.searchTerm()) this.hasChanged.set(true);
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected searchDrovanServer(): void {
    this.productSearch
      .search(this.searchTerm())
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(products => this.products.set(products));
  }

  protected readonly barcodeScan = Capacitor.isNativePlatform() ? () => void this.scanBarcode() : undefined;

  /** A text that finds nothing is an answer of its own, whatever was chosen before. */
  protected update(): void {
    const selected = this.selectedItem();
    const text = this.searchTerm();
    if (!selected && !text.trim()) return this.save(undefined);
    const isNewText = !!text.trim() && !this.filteredItemList().length && !selected?.drovanSearchItem;
    if (!selected || isNewText) return this.save({ name: text, resourceId: 0 } as Resource);
    this.save(selected);
    if (selected.resourceId) void this.recentResources.add(selected.resourceId, this.field.initialFormId);
    else this.resourceActions.saveResource(selected);
  }

  private async scanBarcode(): Promise<void> {
    const text = await this.scanner.scan();
    const item = text && this.itemList().find(({ barcode }) => barcode?.includes(text));
    if (!item) return;
    this.search(item.name);
    this.picked.set(item);
  }
}
