import type { FormMenuOption } from '../ui/form-menu-input.component';
import { iconOfTaskType } from '../ui/task-type-to-icon.pipe';
import { TaskMarkerColour, TaskPriorityEnum, TaskTypeEnum } from './task';
import { priorityIcon } from './task-icons';

const priority = (label: string, value: TaskPriorityEnum, color: string) => ({
  label,
  value,
  icon: `assets/icon/mdi/${priorityIcon(value)}.svg`,
  color,
});

/** What a user chooses from in place of the values that a task holds. */
export const priorityOptions = [
  priority('High priority', TaskPriorityEnum.HIGH, 'var(--app-mandatory)'),
  priority('Medium priority', TaskPriorityEnum.NORMAL, 'var(--app-late)'),
  priority('Low priority', TaskPriorityEnum.LOW, 'var(--app-answered)'),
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

const taskTypes = [
  TaskTypeEnum.MAINTENANCE,
  TaskTypeEnum.CORRECTIVE_ACTION,
  TaskTypeEnum.COMPLIANCE,
  TaskTypeEnum.INSPECTION,
  TaskTypeEnum.OTHER,
];

export function findTaskTypes(isForEquipment: boolean, withTraining: boolean): FormMenuOption[] {
  const types: TaskTypeEnum[] = isForEquipment ? [...taskTypes] : [TaskTypeEnum.CORRECTIVE_ACTION];
  if (withTraining) types.push(TaskTypeEnum.TRAINING);
  return types.map(type => ({ label: type, value: type, icon: `assets/icon/mdi/${iconOfTaskType(type)}` }));
}
