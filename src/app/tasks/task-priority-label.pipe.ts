import { Pipe, type PipeTransform } from '@angular/core';
import { TaskPriorityEnum } from './task';

/** Also a priority that this app does not know is a medium one. */
@Pipe({ name: 'taskPriorityLabel' })
export class TaskPriorityLabelPipe implements PipeTransform {
  transform(priority: TaskPriorityEnum | null | undefined): string {
    if (!priority) return '';
    return priority === TaskPriorityEnum.HIGH || priority === TaskPriorityEnum.LOW ? priority : 'Medium';
  }
}
