import { Pipe, type PipeTransform } from '@angular/core';
import type { TaskTypeEnum } from '../tasks/task';

const icons: Record<TaskTypeEnum, string> = {
  'Corrective Action': 'corrective_actions.svg',
  Maintenance: 'maintenance.svg',
  Inspection: 'inspection_reporting.svg',
  Compliance: 'compliance.svg',
  Other: 'form_type_generic.svg',
  Training: 'training.svg',
};

/** A file in `assets/icon/mdi/`. */
export const iconOfTaskType = (type: TaskTypeEnum | null | undefined): string => icons[type ?? 'Other'] ?? icons.Other;

@Pipe({ name: 'taskTypeToIcon' })
export class TaskTypeToIconPipe implements PipeTransform {
  transform(type: TaskTypeEnum | null | undefined): string {
    return iconOfTaskType(type);
  }
}
