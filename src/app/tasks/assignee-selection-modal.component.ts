import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { Component, computed, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { StaffActions } from '../people/staff-actions';
import { AppStore } from '../store/app-store';
import { searchBy } from '../store/search-by';
import { AvatarComponent } from '../ui/avatar.component';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { readZoomScale } from '../ui/zoom-scale';
import {
  type AssignmentDisplayItem,
  AssignmentSelectionType,
  createGroupAssignment,
  createStaffAssignment,
  splitGroups,
} from './assignees';
import type { SelectionMode } from './assignment-service';

const search = searchBy<AssignmentDisplayItem>(({ name }) => name);

/** Picks people or groups, which it closes with. */
@Component({
  selector: 'app-assignee-selection-modal',
  imports: [
    AvatarComponent,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonButton,
    IonFooter,
    IonIcon,
    IonSearchbar,
    IonToolbar,
    ModalHeadComponent,
    NoRowsComponent,
  ],
  templateUrl: './assignee-selection-modal.component.html',
  styleUrls: ['../ui/choice-list.scss', './assignee-selection-modal.component.scss'],
})
export class AssigneeSelectionModalComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);

  readonly selectionType = input<AssignmentSelectionType>(AssignmentSelectionType.PERSON);
  readonly selectionMode = input<SelectionMode>('multi');
  readonly existingSelections = input<readonly AssignmentDisplayItem[]>([]);

  protected readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  protected readonly isMissing = this.store.selectSignal(state => state.staffState.isStaffListMissing);
  private readonly organisation = this.store.selectSignal(state => state.organisationState);

  protected readonly isForGroups = computed(() => this.selectionType() === AssignmentSelectionType.USER_GROUP);
  protected readonly title = computed(
    () => `Select ${this.isForGroups() ? 'User Group' : 'Assignee'}${this.selectionMode() === 'multi' ? '(s)' : ''}`,
  );
  private readonly available = computed(() => {
    const staffList = this.staffList();
    if (!staffList) return [];
    if (!this.isForGroups()) return staffList.map(staff => createStaffAssignment(staff));
    const { staffPositions, groupStaffPositions } = this.organisation() ?? {};
    const groups = new Set([...splitGroups(staffPositions), ...splitGroups(groupStaffPositions)]);
    return [...groups].map(group => createGroupAssignment(group, staffList));
  });
  private readonly existing = computed(() => {
    const ids = new Set(this.existingSelections().map(({ id }) => id));
    return this.available().filter(({ id }) => ids.has(id));
  });
  /** Who is there already stays when one more is picked. */
  private readonly fixedIds = computed(
    () => new Set(this.selectionMode() === 'single' ? this.existing().map(({ id }) => id) : []),
  );
  private readonly selected = linkedSignal(() => this.existing());
  protected readonly selectedIds = computed(() => new Set(this.selected().map(({ id }) => id)));
  protected readonly canSelect = computed(() => this.selected().some(({ id }) => !this.isFixed(id)));

  protected readonly searchTerm = signal('');
  protected readonly filteredItems = computed(() => search(this.available(), this.searchTerm()));
  protected readonly zoomScale = readZoomScale();
  protected readonly idOf = (_: number, { id }: AssignmentDisplayItem) => id;
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  protected isFixed(id: string): boolean {
    return this.fixedIds().has(id);
  }

  protected loadStaffList(): void {
    const organisation = this.organisation();
    if (organisation) this.staffActions.loadStaffList(organisation.organisationId);
  }

  protected search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected onItemSelect(item: AssignmentDisplayItem): void {
    const others = this.selected().filter(({ id }) => id !== item.id);
    const isSelected = others.length < this.selected().length;
    const kept = this.selectionMode() === 'single' ? others.filter(({ id }) => this.isFixed(id)) : others;
    this.selected.set(isSelected ? kept : [...kept, item]);
  }

  protected close(items?: AssignmentDisplayItem[]): void {
    void this.ownModal.dismiss(items);
  }

  /** Whom the list does not offer, nobody can have taken away. */
  protected select(): void {
    const offered = new Set(this.available().map(({ id }) => id));
    const others = this.existingSelections().filter(
      ({ id, type }) => type === this.selectionType() && !offered.has(id),
    );
    this.close([...others, ...this.selected()]);
  }
}
