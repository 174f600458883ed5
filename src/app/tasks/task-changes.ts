import { inject, Injectable } from '@angular/core';
import { defer, type Observable, switchMap, tap } from 'rxjs';
import { Outbox } from '../services/outbox';
import type { Task } from './task';
import { TasksActions } from './tasks-actions';
import { TasksService } from './tasks-service';

/** How somebody says that a task stands now, or what they have made of its note. */
export interface TaskChange {
  /** The task's name. */
  name: string;
  /** The fields to change, and the task's id. */
  fields: Partial<Task>;
  /** Of a note: the one that they began with. */
  noteBefore?: string;
}

/** Saves changes of a task. A phone keeps each until the server has it, or the user knows that it will not. */
@Injectable({ providedIn: 'root' })
export class TaskChanges {
  private readonly outbox = inject(Outbox);
  private readonly tasksActions = inject(TasksActions);
  private readonly tasksService = inject(TasksService);

  /** Fails, or answers null, when the server has not taken it. */
  save(change: TaskChange): Observable<Task | null> {
    const { fields, noteBefore } = change;
    return defer(() => {
      this.show(change, true);
      return this.outbox.keep('taskChange', parcelIdOf(change), change);
    }).pipe(
      switchMap(() =>
        noteBefore === undefined
          ? this.tasksService.changeStatus(fields)
          : this.tasksService.changeNote(fields, noteBefore),
      ),
      tap({
        next: saved => {
          if (!saved) return this.show(change);
          this.tasksActions.taskSavedOrLoadedDispatch(saved);
          this.end(change);
        },
        error: () => this.show(change),
      }),
    );
  }

  /** The app shows the change in the place of what the server has. */
  show({ fields, noteBefore: before }: TaskChange, isSaving = false): void {
    const { bulletinId = 0, closedNote, status } = fields;
    if (before === undefined) this.tasksActions.keepStatus(bulletinId, status ?? null);
    else this.tasksActions.keepNote(bulletinId, { text: closedNote ?? '', before, isSaving });
  }

  end(change: TaskChange): void {
    const { bulletinId = 0 } = change.fields;
    if (change.noteBefore === undefined) this.tasksActions.keepStatus(bulletinId, null);
    else this.tasksActions.keepNote(bulletinId, null);
    void this.outbox.remove(parcelIdOf(change), change);
  }
}

const parcelIdOf = ({ fields, noteBefore }: TaskChange) =>
  `task-${noteBefore === undefined ? 'status' : 'note'}-${fields.bulletinId}`;
