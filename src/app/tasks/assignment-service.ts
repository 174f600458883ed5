import { inject, Injectable } from '@angular/core';
import type { Staff } from '../people/staff';
import { uploadAddress } from '../services/attachment';
import { Modals } from '../services/modals';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppStore } from '../store/app-store';
import { MenuSheet } from '../ui/menu-sheet';
import type { PopoverMenuItem } from '../ui/popover-menu.component';
import { type AssignmentDisplayItem, AssignmentSelectionType, createStaffAssignment, findByStaffId } from './assignees';

/** With `single`, one is added to those who are there already. */
export type SelectionMode = 'single' | 'multi';

/** All assignees of one type; those of the other stay as they were. */
export interface AssigneeSelection {
  selectionType: AssignmentSelectionType;
  items: AssignmentDisplayItem[];
}

interface Shortcut extends PopoverMenuItem {
  choose?: () => Promise<AssigneeSelection | null>;
}

/** Lets the user say whom a task or a message is for. */
@Injectable({ providedIn: 'root' })
export class AssignmentService {
  private readonly localSettings = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modals = inject(Modals);
  private readonly store = inject(AppStore);
  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);

  /** Null when nothing was chosen. Whoever the editor was opened for is "me". */
  async selectAssignees(
    mode: SelectionMode,
    existing: readonly AssignmentDisplayItem[] = [],
    peopleOnly = false,
    openedAsStaffId?: number | null,
  ): Promise<AssigneeSelection | null> {
    if (peopleOnly) return this.pick(AssignmentSelectionType.PERSON, mode, existing);
    const me = this.createAssignToMeAssignment(openedAsStaffId);
    const isFree = (item: AssignmentDisplayItem | null): item is AssignmentDisplayItem =>
      !!item && !existing.some(({ id }) => id === item.id);
    const last = (await this.localSettings.getLastSelectedAssignee()) as AssignmentDisplayItem | null;
    const add = (item: AssignmentDisplayItem) => async () => ({
      selectionType: item.type,
      items: [...existing.filter(({ type }) => type === item.type), item],
    });
    const shortcuts: Shortcut[] = [
      ...(isFree(last) && last.id !== me?.id
        ? [{ separator: true }, { ...describeLast(last), choose: add(last) }, { separator: true }]
        : []),
      ...(isFree(me) ? [{ label: 'Assign to me', icon: 'assets/icon/mdi/swap_horiz.svg', choose: add(me) }] : []),
      {
        label: 'People',
        icon: 'assets/icon/mdi/person.svg',
        choose: () => this.pick(AssignmentSelectionType.PERSON, mode, existing),
      },
      {
        label: 'User Groups (Teams)',
        icon: 'assets/icon/mdi/group.svg',
        choose: () => this.pick(AssignmentSelectionType.USER_GROUP, mode, existing),
      },
    ];
    const shortcut = await this.menuSheet.choose('Select assignee', shortcuts);
    return (await shortcut?.choose?.()) ?? null;
  }

  /** Null for somebody who is not on the staff list. */
  createAssignToMeAssignment(staffId?: number | null): AssignmentDisplayItem | null {
    const staff = this.getLoggedInUserStaff(staffId);
    return staff ? createStaffAssignment(staff) : null;
  }

  private getLoggedInUserStaff(staffId?: number | null): Staff | undefined {
    return findByStaffId(this.staffList(), staffId || (this.store.getState().userState.user?.staffId ?? 0));
  }

  private async pick(
    selectionType: AssignmentSelectionType,
    selectionMode: SelectionMode,
    existingSelections: readonly AssignmentDisplayItem[],
  ): Promise<AssigneeSelection | null> {
    const load = async () => (await import('./assignee-selection-modal.component')).AssigneeSelectionModalComponent;
    const props = { selectionType, selectionMode, existingSelections };
    const { data: items } = await this.modals.open<AssignmentDisplayItem[]>('Select assignee', load, props);
    if (!items) return null;
    this.saveLastSelected(existingSelections, items);
    return { selectionType, items };
  }

  private saveLastSelected(
    existing: readonly AssignmentDisplayItem[],
    selected: readonly AssignmentDisplayItem[],
  ): void {
    const known = new Set(existing.map(({ id }) => id)).add(this.createAssignToMeAssignment()?.id ?? '');
    const added = selected.find(({ id }) => !known.has(id));
    if (added) void this.localSettings.saveLastSelectedAssignee(added);
  }
}

function describeLast({ name, person }: AssignmentDisplayItem): PopoverMenuItem {
  const common = { label: name, subtextLabel: 'Last selected assignee' };
  if (!person) return { ...common, icon: 'assets/icon/mdi/group.svg' };
  const { avatarPath, firstName, lastName } = person;
  return {
    ...common,
    imagePath: avatarPath ? uploadAddress(avatarPath) : undefined,
    imageFallbackText: `${firstName?.[0] ?? ''}${lastName?.[0] ?? ''}`.toUpperCase(),
  };
}
