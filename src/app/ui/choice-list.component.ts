import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { booleanAttribute, Component, computed, input, model, output, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { searchBy } from '../store/search-by';
import { AvatarComponent, type Pictured } from './avatar.component';
import { BeginAtDirective } from './begin-at.directive';
import { justChanged } from './just-changed';
import { NoRowsComponent } from './no-rows.component';
import { SearchFieldComponent } from './search-field.component';
import { readZoomScale } from './zoom-scale';

/** A record as a list shows it. */
export interface Choice<Item> {
  id: number | string;
  name: string;
  /** Two lines at most under the name. */
  details: string[];
  /** Whose picture stands before the name. */
  person?: Pictured;
  /** Stays as it is: a tap on it does nothing. */
  isFixed?: boolean;
  item: Item;
}

const search = searchBy<Choice<unknown>>(({ name }) => name);

/** Any number of records, to choose one of them or several. What is given to it stands there while it has none. */
@Component({
  selector: 'app-choice-list',
  imports: [
    AvatarComponent,
    BeginAtDirective,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonIcon,
    NoRowsComponent,
    SearchFieldComponent,
  ],
  templateUrl: './choice-list.component.html',
  styleUrls: ['./choice-list.scss', './choice-list.component.scss'],
})
export class ChoiceListComponent<Item> {
  /** Null while they are still to come. */
  readonly choices = input.required<readonly Choice<Item>[] | null>();
  readonly selectedIds = input<readonly Choice<Item>['id'][]>([]);
  /** Several may be chosen: rows are ticked. */
  readonly isMultiple = input(false, { transform: booleanAttribute });
  readonly readOnly = input(false, { transform: booleanAttribute });
  readonly placeholder = input('Search');
  /** Of the kind of record, by its file's name; a person's picture takes its place. */
  readonly icon = input<string>();
  /** What can be done when the search finds nothing. */
  readonly nothingFound = input<string>();
  readonly rowHeight = input(70);
  readonly searchTerm = model('');
  /** A tap on a row; whether it is selected afterwards is for the page to say. */
  readonly picked = output<Item>();

  /** A tap may be all that it takes to save a choice. */
  protected readonly hasNewChoices = justChanged(
    computed(() =>
      this.choices()
        ?.map(({ id }) => id)
        .join(),
    ),
  );
  protected readonly filteredChoices = computed(
    () => search(this.choices() ?? [], this.searchTerm()) as readonly Choice<Item>[],
  );
  protected readonly selected = computed(() => new Set(this.selectedIds()));
  protected readonly firstSelected = computed(() =>
    this.filteredChoices().findIndex(({ id }) => this.selected().has(id)),
  );

  protected readonly zoomScale = readZoomScale();
  protected readonly idOf = (_: number, { id }: Choice<Item>) => id;
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  protected search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }
}
