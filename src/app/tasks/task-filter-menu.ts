import { inject, Injectable } from '@angular/core';
import { MenuSheet } from '../ui/menu-sheet';
import { TaskFilterEnum } from './task-list';

const icon = (name: string) => `assets/icon/mdi/${name}.svg`;

const items = [
  { icon: icon('refresh'), label: 'All priorities (Reset)', value: TaskFilterEnum.ALL_PRIORITIES },
  { icon: icon('keyboard_double_arrow_up'), label: 'High priority', value: TaskFilterEnum.HIGH_PRIORITY },
  { icon: icon('drag_handle'), label: 'Medium priority', value: TaskFilterEnum.MEDIUM_PRIORITY },
  { icon: icon('keyboard_arrow_down'), label: 'Low priority', value: TaskFilterEnum.LOW_PRIORITY },
  { icon: icon('calendar_clock'), label: 'Overdue tasks only', value: TaskFilterEnum.OVERDUE_ONLY },
];

/** Lets the user narrow a list of tasks. */
@Injectable({ providedIn: 'root' })
export class TaskFilterMenu {
  private readonly menuSheet = inject(MenuSheet);

  /** The filter so far when the menu was closed without a choice. */
  async choose(current: TaskFilterEnum): Promise<TaskFilterEnum> {
    const chosen = await this.menuSheet.choose(
      'Filter by',
      items.map(item => ({ ...item, selected: item.value === current })),
    );
    return chosen?.value ?? current;
  }
}
