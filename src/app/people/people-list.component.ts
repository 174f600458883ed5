import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { booleanAttribute, Component, computed, input, model, output, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { searchBy } from '../store/search-by';
import { BeginAtDirective } from '../ui/begin-at.directive';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { readZoomScale } from '../ui/zoom-scale';
import type { ListedPerson } from './listed-person';

const search = searchBy<ListedPerson<unknown>>(({ name }) => name);

/** All staff or suppliers, to choose one of them or several. */
@Component({
  selector: 'app-people-list',
  imports: [
    BeginAtDirective,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonIcon,
    IonSearchbar,
    LoadingSkeletonComponent,
  ],
  templateUrl: './people-list.component.html',
  styleUrls: ['../ui/choice-list.scss', './people-list.component.scss'],
})
export class PeopleListComponent<Person> {
  /** Null while they are still to come. */
  readonly people = input.required<readonly ListedPerson<Person>[] | null>();
  readonly selectedIds = input<readonly number[]>([]);
  /** Several may be chosen: rows are ticked. */
  readonly isMultiple = input(false, { transform: booleanAttribute });
  readonly readOnly = input(false, { transform: booleanAttribute });
  readonly placeholder = input('Search');
  /** Said when the search finds nobody. */
  readonly nobodyFound = input('Nobody by this name');
  readonly searchTerm = model('');
  /** A tap on a row; whether it is selected afterwards is for the page to say. */
  readonly picked = output<Person>();

  protected readonly filteredPeople = computed(
    () => search(this.people() ?? [], this.searchTerm()) as readonly ListedPerson<Person>[],
  );
  protected readonly selected = computed(() => new Set(this.selectedIds()));
  protected readonly firstSelected = computed(() =>
    this.filteredPeople().findIndex(({ id }) => this.selected().has(id)),
  );

  protected readonly zoomScale = readZoomScale();
  protected readonly idOf = (_: number, { id }: ListedPerson<Person>) => id;
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  protected search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }
}
