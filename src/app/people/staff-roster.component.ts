import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollableElement,
  CdkVirtualScrollViewport,
} from '@angular/cdk/scrolling';
import { Component, computed, inject, output, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { from } from 'rxjs';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import { searchBy } from '../store/search-by';
import { justChanged } from '../ui/just-changed';
import { SearchFieldComponent } from '../ui/search-field.component';
import { readZoomScale } from '../ui/zoom-scale';
import { NoStaffComponent } from './no-staff.component';
import type { Staff } from './staff';
import { StaffModel } from './staff-model';

const MAX_RECENT = 6;
/** Longer rosters are grouped by initial. */
const MAX_FLAT = 10;

const search = searchBy<Staff>(StaffModel.displayName);

/** Everybody who may sign, those of the last few times first; a person without a PIN cannot be chosen. */
@Component({
  selector: 'app-staff-roster',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    NoStaffComponent,
    SearchFieldComponent,
  ],
  templateUrl: './staff-roster.component.html',
  styleUrl: './staff-roster.component.scss',
})
export class StaffRosterComponent {
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  readonly selected = output<Staff>();

  private readonly storedStaffList = this.store.selectSignal(state => state.staffState.staffList);
  private readonly staffList = computed(() => this.storedStaffList()?.toSorted(StaffModel.compareFirstName));
  protected readonly hasJustMoved = justChanged(
    computed(() =>
      this.staffList()
        ?.map(({ staffId }) => staffId)
        .join(),
    ),
  );
  /** People who share a name are told apart by their jobs. */
  protected readonly names = computed(() => {
    const staffList = this.staffList() ?? [];
    const met = new Set<string>();
    const shared = new Set(staffList.map(StaffModel.displayName).filter(name => met.size === met.add(name).size));
    return new Map(
      staffList.map(staff => {
        const name = StaffModel.displayName(staff);
        return [staff, shared.has(name) && staff.employer ? `${name}, ${staff.employer}` : name];
      }),
    );
  });
  protected readonly searchTerm = signal('');
  protected readonly filteredStaffList = computed(() => search(this.staffList() ?? [], this.searchTerm()));
  /** Headings and people, one below the other. */
  protected readonly rows = computed((): (string | Staff)[] => {
    const isLong = (this.staffList()?.length ?? 0) > MAX_FLAT;
    return isLong ? groupStaffs(this.filteredStaffList()) : ['Staff', ...this.filteredStaffList()];
  });

  private readonly recentStaffIds = toSignal(from(this.offlineService.getRecentStaffList()));
  protected readonly recentStaffList = computed(() => {
    const staffById = new Map(this.staffList()?.map(staff => [staff.staffId, staff]));
    return (this.recentStaffIds() ?? [])
      .flatMap(staffId => staffById.get(staffId) ?? [])
      .sort(StaffModel.compareFirstName);
  });

  /** Grows with the system's text. */
  protected readonly rowHeight = 56 * readZoomScale();
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  protected search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected async selectStaff(staff: Staff): Promise<void> {
    this.selected.emit(staff);
    // the ids of people who have left stay, since they may belong to another organisation on this device
    const recent = (await this.offlineService.getRecentStaffList()) ?? [];
    if (recent.includes(staff.staffId)) return;
    await this.offlineService.saveRecentStaffList([...recent.slice(1 - MAX_RECENT), staff.staffId]);
  }
}

/** People in the order of their first names, each new initial before those who share it. */
function groupStaffs(staffs: readonly Staff[]): (string | Staff)[] {
  let letter: string | undefined;
  return staffs.flatMap(staff => {
    const initial = (staff.firstName ?? '').charAt(0).toUpperCase();
    if (initial === letter) return [staff];
    letter = initial;
    return [initial, staff];
  });
}
