import type { FormMenuOption } from '../ui/form-menu-input.component';
import { TaskMarkerColour, TaskPriorityEnum } from './task';

/** What a user chooses from in place of the values that a task holds. */
export const priorityOptions = [
  {
    label: 'High priority',
    value: TaskPriorityEnum.HIGH,
    icon: 'assets/icon/mdi/keyboard_double_arrow_up.svg',
    color: 'var(--app-mandatory)',
  },
  {
    label: 'Medium priority',
    value: TaskPriorityEnum.NORMAL,
    icon: 'assets/icon/mdi/drag_handle.svg',
    color: 'var(--app-late)',
  },
  {
    label: 'Low priority',
    value: TaskPriorityEnum.LOW,
    icon: 'assets/icon/mdi/keyboard_arrow_down.svg',
    color: 'var(--app-answered)',
  },
] satisfies FormMenuOption[];

const marker = (label: string, value: TaskMarkerColour) => ({
  label,
  value,
  icon: 'assets/icon/mdi/circle-fill.svg',
  color: `var(--ca-${value})`,
});

/** Also for a colour that this app does not know. */
export const noneColourOption = {
  label: 'None',
  value: null,
  icon: 'assets/icon/mdi/block.svg',
  color: 'var(--ca-marker-none)',
};

export const colourOptions = [
  marker('Red', TaskMarkerColour.RED),
  marker('Orange', TaskMarkerColour.ORANGE),
  marker('Yellow', TaskMarkerColour.YELLOW),
  marker('Green', TaskMarkerColour.GREEN),
  marker('Magenta', TaskMarkerColour.MAGENTA),
  noneColourOption,
] satisfies FormMenuOption[];
