import { Configuration } from '../store/configuration';
import { TaskPriorityEnum } from './task';

/** Names of icons in `assets/icon/mdi/`. */
export function priorityIcon(priority: TaskPriorityEnum | null | undefined): string {
  if (priority === TaskPriorityEnum.HIGH) return 'keyboard_double_arrow_up';
  return priority === TaskPriorityEnum.LOW ? 'keyboard_arrow_down' : 'drag_handle';
}

const parentIcons: Record<number, string> = {
  [Configuration.ANSWER_PARENT_TYPE_ID]: 'contract_edit',
  [Configuration.INCIDENT_PARENT_TYPE_ID]: 'health_and_safety',
  [Configuration.FORM_INSTANCE_PARENT_TYPE_ID]: 'list_alt',
  [Configuration.FORM_PARENT_TYPE_ID]: 'description',
  [Configuration.SENSOR_READING_PARENT_TYPE_ID]: 'wifi_tethering',
};

/** Of the kind of record that a task is about. */
export function taskParentTypeToIcon(parentTypeId: number | null | undefined, isKelvo: boolean): string {
  if (parentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID) return isKelvo ? 'front_loader' : 'kitchen';
  return parentIcons[parentTypeId ?? 0] ?? 'form_type_generic';
}
