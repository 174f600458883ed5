/*
 * Lets the user tick any number of library items, search among them and add items in their own
 * words. Two lists drive it: the selection, which is what gets saved, and the known items, which
 * keep typed entries visible after they are unticked. Both start from the stored answer, and an
 * answer that is not an id list starts with nothing ticked. Library and known items are merged,
 * searched, grouped and ranked, then flattened into rows for drawing. Both ways of ticking go
 * through one method that refuses an item when the answer would get too long.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NoResourcesComponent } from '../../library/no-resources.component';
import { type Resource, resourcesOfType } from '../../library/resource';
import { ResourceActions } from '../../library/resource-actions';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { searchBy } from '../../store/search-by';
import { drawnRows } from '../../ui/drawn-rows';
import { answerWillBecomeTooLong } from '../engine/form-logic';
import { isIdList, type ListedItem, readIdList, writeIdList, writeListedItem } from '../engine/id-list';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { groupResource, type ResourceGroup } from './resource-groups';
import { TOO_MANY_SELECTIONS } from './too-many-selections';

/** An item of the library, or one that is not in it. */
type Choice = ListedItem & Pick<Resource, 'activityTypeId' | 'resourceCategoryName'>;

const CUSTOM = 'Custom';

const search = searchBy<Choice>(({ name }) => name);
/**
 * Headings and items share one flat list of rows, and a group is told from an item by its
 * resources property.
 */
const isGroup = (row: Choice | ResourceGroup<Choice>): row is ResourceGroup<Choice> => 'resources' in row;
/** Typed items share an id. */
const keyOf = ({ resourceId, name }: ListedItem) => resourceId || name;

/** Takes any number of hazards or control measures, from the library or as somebody words them. */
@Component({
  selector: 'app-acm-list-answer',
  imports: [AnswerFrameComponent, IonButton, IonIcon, IonSearchbar, NoResourcesComponent],
  templateUrl: './acm-list-answer.component.html',
  styleUrls: ['../../ui/choice-list.scss', './acm-list-answer.component.scss'],
})
export class AcmListAnswerComponent extends AnswerCommonComponent {
  private readonly appActions = inject(AppActions);
  private readonly resourceActions = inject(ResourceActions);
  private readonly store = inject(AppStore);

  private readonly state = this.store.getState();
  private readonly resourceList = this.store.selectSignal(({ resourceState }) => resourceState.resourceList);

  /** An answer from when only one item could be chosen. */
  protected readonly keepsSingleItem = computed(() => this.keepsValue() && !isIdList(this.field.fieldData));
  /** In the order in which they were chosen. */
  protected readonly selectedArray = signal(isIdList(this.field.fieldData) ? readIdList(this.field.fieldData) : []);
  /**
   * Holds numbers for library items and names for typed ones, whose id of 0 makes keyOf fall
   * through to the name. Compare items by keyOf, not by resourceId, or all typed items would count
   * as the same.
   */
  protected readonly checked = computed(() => new Set(this.selectedArray().map(keyOf)));
  /** Chosen before or typed since; they stay listed when they are unticked. */
  private readonly known = signal(this.selectedArray());
  /**
   * Known items that the library list lacks come first, under the custom heading. While the
   * library is still loading, a chosen item with id 42 is shown there too; once the list contains
   * 42, the library's own entry takes over.
   */
  private readonly itemList = computed((): Choice[] => {
    const resources = resourcesOfType(this.resourceList(), this.field.question.resourceTypeId ?? 0);
    const listed = new Set<unknown>(resources.map(keyOf));
    const custom = this.known().filter(item => !listed.has(keyOf(item)));
    return [...custom.map(item => ({ ...item, resourceCategoryName: CUSTOM })), ...resources];
  });

  protected readonly searchTerm = signal('');
  /**
   * toSorted is stable, so groups of equal rank keep the order that groupResource gave them.
   */
  private readonly groupedArray = computed(() =>
    groupResource(search(this.itemList(), this.searchTerm()), this.state.activityTypes).toSorted(
      (one, other) => this.rankOf(one) - this.rankOf(other),
    ),
  );
  protected readonly drawn = drawnRows(
    computed(() => this.groupedArray().flatMap(group => [group, ...group.resources])),
  );

  protected readonly isGroup = isGroup;
  protected readonly keyOf = keyOf;

  constructor() {
    super();
    // The organisation must be in the state before this component is created; the assertion does
    // not check it.
    const { organisationId } = this.state.organisationState!;
    if (!this.resourceList()?.length) this.resourceActions.loadResourceList(organisationId);
  }

  /** Also closes the keyboard of a phone, where half a word may do to find something. */
  protected onEnter(): void {
    // Adds the typed words only when the search finds nothing, so Enter on "gas" does not create
    // an item while matches are on screen.
    if (!this.groupedArray().length) this.addSearch();
  }

  protected addSearch(): void {
    // The id 0 marks the item as typed. "Gas | steam " becomes "Gas - steam", as the name is
    // trimmed and each bar replaced.
    const typed = { resourceId: 0, name: this.searchTerm().trim().replaceAll('|', '-') };
    // Blank text stops here. A name that is already ticked skips select, so it is not added twice,
    // yet the search is still cleared. When select refuses for lack of room, the words stay in the
    // search field.
    if (!typed.name || !(this.checked().has(typed.name) || this.select(typed))) return;
    // A typed item that was unticked earlier is still known, so it is ticked again without a
    // second row.
    if (!this.known().some(item => keyOf(item) === typed.name)) this.known.update(known => [...known, typed]);
    this.searchTerm.set('');
  }

  protected selectResource(item: Choice): void {
    if (this.checked().has(keyOf(item))) {
      // Unticking removes the item from the selection but not from known, and it leaves the search
      // as it is.
      this.selectedArray.update(selected => selected.filter(other => keyOf(other) !== keyOf(item)));
      this.hasChanged.set(true);
    } else if (this.select(item)) {
      this.searchTerm.set('');
    }
  }

  protected showDescription(header: string, description: string): void {
    this.appActions.showAlertMessage(description, header);
  }

  protected update(): void {
    const selected = this.selectedArray();
    // An empty selection is saved as undefined, so the answer counts as not given and not as an
    // empty list.
    this.save(selected.length ? writeIdList(selected) : undefined);
  }

  /** Whether there was room for it. */
  private select({ resourceId, name }: ListedItem): boolean {
    // Strips a library item down to the two properties that a listed item has, so its category and
    // activity type stay out of the selection.
    const item = { resourceId, name };
    // Asked before the item is added, so the selection does not go over the limit even for a
    // moment.
    if (answerWillBecomeTooLong(this.selectedArray(), writeListedItem, item)) {
      this.appActions.showAlertMessage(...TOO_MANY_SELECTIONS);
      return false;
    }
    this.selectedArray.update(selected => [...selected, item]);
    this.hasChanged.set(true);
    return true;
  }

  /** What is not in the library comes first, then what belongs to the work that the section is about. */
  private rankOf({ name, resources }: ResourceGroup<Choice>): number {
    if (name === CUSTOM) return 0;
    const { previousActivityTypeId } = this.field;
    // One matching item is enough to lift its whole group. If the field's previousActivityTypeId
    // is 5, a group with an item of type 5 ranks 1, the custom group ranks 0 and the others rank
    // 2. Without a previous type the others all rank 2.
    const isFirst = previousActivityTypeId && resources.some(item => item.activityTypeId === previousActivityTypeId);
    return isFirst ? 1 : 2;
  }
}
