import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  type TemplateRef,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { Modals } from '../services/modals';
import { type Position, PositionService } from '../services/position-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { selectNow } from '../store/select-now';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { toSearchText } from '../store/search-by';
import type { Task } from '../tasks/task';
import { TaskListComponent } from '../tasks/task-list.component';
import { processTasksResponse } from '../tasks/task-list';
import { TasksActions } from '../tasks/tasks-actions';
import { AfterPageDirective } from '../ui/after-page.directive';
import { InfoSheetComponent } from '../ui/info-sheet.component';
import { FITTED_SHEET, MenuSheet } from '../ui/menu-sheet';
import { NoRowsComponent } from '../ui/no-rows.component';
import { onceOpen } from '../ui/once-open';
import { PullToRefreshComponent } from '../ui/pull-to-refresh.component';
import { readZoomScale } from '../ui/zoom-scale';
import { SearchFieldComponent } from '../ui/search-field.component';
import { CustomFieldActions } from './custom-field-actions';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import {
  buildCategoryTree,
  type EquipmentEntry,
  type EquipmentFolder,
  EquipmentSortModesEnum,
  isFolder,
  sortEquipment,
} from './equipment-entries';
import { EquipmentRowComponent } from './equipment-row.component';
import { EquipmentService } from './equipment-service';

export const EquipmentViewType = { all: 0, category: 1, tasks: 2 } as const;
export type EquipmentViewType = (typeof EquipmentViewType)[keyof typeof EquipmentViewType];

const icon = (name: string) => `assets/icon/mdi/${name}.svg`;

const sortModes = [
  { value: EquipmentSortModesEnum.lastUpdated, label: 'Last updated', icon: icon('event') },
  { value: EquipmentSortModesEnum.aToZ, label: 'A to Z', icon: icon('sort_by_alpha') },
  { value: EquipmentSortModesEnum.zToA, label: 'Z to A', icon: icon('sort_by_zeta') },
  { value: EquipmentSortModesEnum.status, label: 'Equipment status', icon: icon('circle-fill') },
  { value: EquipmentSortModesEnum.proximity, label: 'Proximity (last known location)', icon: icon('near_me') },
];

/** The organisation's equipment: all of it, one category after the other, or what is to be done about it. */
@Component({
  selector: 'equipment-list',
  imports: [
    AfterPageDirective,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    EquipmentRowComponent,
    IonButton,
    IonFooter,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    IonToggle,
    IonToolbar,
    NoRowsComponent,
    PullToRefreshComponent,
    SearchFieldComponent,
    TaskListComponent,
  ],
  templateUrl: './equipment-list.component.html',
  styleUrls: ['../ui/browser-list.scss', './equipment-list.component.scss'],
})
export class EquipmentListComponent {
  private readonly appActions = inject(AppActions);
  private readonly customFieldActions = inject(CustomFieldActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentService = inject(EquipmentService);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modals = inject(Modals);
  private readonly positionService = inject(PositionService);
  private readonly store = inject(AppStore);
  private readonly tasksActions = inject(TasksActions);

  /** A tap on an item chooses it. */
  readonly preventOpeningEquipmentDetails = input(false);
  /** A modal is not pulled down to refresh the list. */
  readonly isModal = input(false);
  /** Chooses a category: the one that is open. */
  readonly selectingEquipmentCategory = input(false);
  /** The category that the list opens at. */
  readonly seededEquipmentCategory = input<Pick<EquipmentFolder, 'plantId'> | null>(null);
  readonly hideTaskTab = input(false);
  readonly selectedEquipmentEvent = output<EquipmentEntry>();

  protected readonly viewTypes = EquipmentViewType;
  private readonly isKelvo = editionOf(this.store.getState()) === 'kelvo';
  protected readonly equipmentIcon = this.isKelvo ? 'front_loader' : 'kitchen';

  private readonly equipment = this.store.selectSignal(state => state.equipmentState.equipment);
  private readonly categories = this.store.selectSignal(state => state.equipmentState.equipmentCategories);

  protected readonly selectedViewType = linkedSignal<EquipmentViewType>(() =>
    this.selectingEquipmentCategory() || this.seededEquipmentCategory()
      ? EquipmentViewType.category
      : EquipmentViewType.all,
  );
  protected readonly equipmentTree = computed(() => {
    const [equipment, categories] = [this.equipment(), this.categories()];
    return equipment && categories && buildCategoryTree(equipment, categories);
  });
  private readonly openCategoryId = linkedSignal(() => this.seededEquipmentCategory()?.plantId ?? null);
  /** The root where the open category is no longer there. */
  protected readonly selectedEquipmentTreeNode = computed(
    () => this.equipmentTree()?.get(this.openCategoryId()) ?? this.equipmentTree()?.get(null),
  );
  /** The open category; none at the root. */
  protected readonly selectedEquipment = computed(() =>
    this.selectedViewType() === EquipmentViewType.category ? this.selectedEquipmentTreeNode()?.equipment : undefined,
  );

  protected readonly sortingMode = signal<EquipmentSortModesEnum>(EquipmentSortModesEnum.lastUpdated);
  protected readonly sortMode = computed(() => sortModes[this.sortingMode()]);
  /** What stands beside categories is always in the order of the names. */
  protected readonly isSortable = computed(
    () =>
      this.selectedViewType() === EquipmentViewType.all ||
      (!this.selectedEquipmentTreeNode()?.folders.length &&
        !!(this.selectedEquipment() || !this.selectingEquipmentCategory())),
  );
  /** Undefined while it is being found out. */
  private readonly position = signal<Position | null | undefined>(null);

  protected readonly equipmentList = computed((): EquipmentEntry[] | null | undefined => {
    if (this.sortingMode() === EquipmentSortModesEnum.proximity && this.position() === undefined) return undefined;
    const equipment = this.equipment();
    if (this.selectedViewType() === EquipmentViewType.all) return equipment && this.sort(equipment, this.sortingMode());
    const level = this.selectedEquipmentTreeNode();
    if (!level?.folders.length) return level && this.sort(level.items, this.sortingMode());
    return [...level.folders, ...this.sort(level.items, EquipmentSortModesEnum.aToZ)];
  });
  protected readonly searchTerm = signal('');
  private readonly searchTexts = computed(() => this.equipmentList()?.map(({ name }) => toSearchText(name)));
  protected readonly filteredList = computed(() => {
    const term = toSearchText(this.searchTerm());
    return term
      ? this.equipmentList()?.filter((_, place) => this.searchTexts()![place].includes(term))
      : this.equipmentList();
  });
  /** Something that the list is made of could not be loaded. */
  protected readonly isMissing = this.store.selectSignal(
    ({ equipmentState }) => equipmentState.isEquipmentMissing || equipmentState.areCategoriesMissing,
  );

  private readonly now = selectNow(this.store);
  private readonly allTasks = this.store.selectSignal(state => state.tasksState.tasksList);
  protected readonly tasksList = computed(() => {
    const isAboutEquipment = ({ parentTypeId }: Task) => parentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID;
    const tasks = this.allTasks()?.filter(isAboutEquipment);
    return tasks ? processTasksResponse(tasks, this.equipment(), this.now()) : null;
  });
  protected readonly isLoadingTasks = this.store.selectSignal(state => state.tasksState.isLoadingData);

  protected readonly showSystemId = signal(false);
  /** Grows with the system's text. */
  protected readonly itemSize = 80 * readZoomScale();
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  constructor() {
    void this.localSettingsService.getEquipmentShowSystemId().then(isShown => this.showSystemId.set(!!isShown));
    onceOpen(() => {
      this.load();
      this.customFieldActions.loadCustomFields(Configuration.EQUIPMENT_PARENT_TYPE_ID);
    });
  }

  protected readonly isFolder = isFolder;
  /** A category and an item may have the same id. */
  protected readonly scrollTrackFunction = (_: number, entry: EquipmentEntry) =>
    isFolder(entry) ? `folder ${entry.plantId}` : entry.plantId;

  protected load(): void {
    const { organisationState } = this.store.getState();
    if (!organisationState) return;
    this.equipmentActions.loadEquipmentList(organisationState.organisationId);
    this.equipmentActions.loadEquipmentCategoryList();
  }

  protected reload(): void {
    if (this.selectedViewType() === EquipmentViewType.tasks) this.tasksActions.loadTasks();
    else this.load();
  }

  protected setFilteredItems(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected segmentChanged(viewType: EquipmentViewType): void {
    this.selectedViewType.set(viewType);
    this.openCategoryId.set(null);
    this.viewport()?.scrollToIndex(0);
    if (viewType === EquipmentViewType.tasks) this.tasksActions.loadTasks();
  }

  protected openEquipment(entry: EquipmentEntry): void {
    if (isFolder(entry)) return this.openFolder(entry.plantId);
    if (this.preventOpeningEquipmentDetails()) return this.selectedEquipmentEvent.emit(entry);
    this.equipmentActions.editEquipment(entry);
    this.equipmentService.openEquipmentDetailsPage(entry);
  }

  protected openFolder(categoryId: number | null): void {
    this.openCategoryId.set(categoryId);
    this.setFilteredItems('');
  }

  protected openParentFolder(): void {
    this.openFolder(this.selectedEquipment()!.plantCategoryId);
  }

  protected selectEquipmentCategory(): void {
    this.selectedEquipmentEvent.emit(this.selectedEquipment()!);
  }

  protected async presentSortMenu(showSystemIdTemplate: TemplateRef<unknown>): Promise<void> {
    const items = sortModes
      .filter(({ value }) => this.isKelvo || value !== EquipmentSortModesEnum.proximity)
      .map(mode => ({ ...mode, selected: mode.value === this.sortingMode() }));
    const mode = await this.menuSheet.choose('Sort by', items, {}, showSystemIdTemplate);
    if (mode) await this.updateSortingMode(mode.value);
  }

  protected toggleShowSystemId(isShown: boolean): void {
    this.showSystemId.set(isShown);
    void this.localSettingsService.setEquipmentShowSystemId(isShown);
  }

  protected async presentShowSystemIdInfoDialog(): Promise<void> {
    const title = 'Show System ID';
    const text =
      'Enable System ID to substitute standard identifiers (e.g. Registration Number, VIN, Serial Number, etc.). This is useful when equipment lacks a visible or unique label.';
    await this.modals.open(title, () => Promise.resolve(InfoSheetComponent), { title, text }, FITTED_SHEET);
  }

  private async updateSortingMode(mode: EquipmentSortModesEnum): Promise<void> {
    this.sortingMode.set(mode);
    this.viewport()?.scrollToIndex(0);
    if (mode !== EquipmentSortModesEnum.proximity) return;
    this.position.set(undefined);
    const position = await this.positionService.getPosition();
    this.position.set(position);
    if (!position) this.appActions.showToastMessage('Your position could not be found');
  }

  private sort(items: readonly Equipment[], mode: EquipmentSortModesEnum): Equipment[] {
    const here = this.position()?.coords;
    return sortEquipment(items, mode, ({ latitude, longitude }) =>
      here && typeof latitude === 'number' && typeof longitude === 'number'
        ? this.positionService.getDistance(here.latitude, here.longitude, latitude, longitude)
        : Infinity,
    );
  }
}
