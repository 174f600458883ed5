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

/** The file of the icon in `assets/icon/mdi/`. */
@Pipe({ name: 'taskTypeToIcon' })
export class TaskTypeToIconPipe implements PipeTransform {
  transform(type: TaskTypeEnum | null | undefined): string {
    return icons[type ?? 'Other'] ?? icons.Other;
  }
}
