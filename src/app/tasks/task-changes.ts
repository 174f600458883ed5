import { inject, Injectable } from '@angular/core';
import { defer, type Observable, tap } from 'rxjs';
import { Outbox, type Parcel } from '../services/outbox';
import { Turns } from '../services/turns';
import { AppStore } from '../store/app-store';
import { replyUnless, workWhileSignedIn } from '../store/while-signed-in';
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

/**
 * Saves changes of a task, one after the other: the server keeps whatever comes last. A phone keeps each until the server
 * has it, or the user knows that it will not.
 */
@Injectable({ providedIn: 'root' })
export class TaskChanges {
  private readonly outbox = inject(Outbox);
  private readonly store = inject(AppStore);
  private readonly tasksActions = inject(TasksActions);
  private readonly tasksService = inject(TasksService);

  /** By task. */
  private readonly turns = new Map<number, Turns>();
  /** The newest status and the newest note of each task, which the app shows until they have ended. */
  private readonly newest = new Map<string, TaskChange>();

  /** Fails, or answers null, when the server has not taken it. */
  save(change: TaskChange): Observable<Task | null> {
    const { bulletinId = 0 } = change.fields;
    return defer(() => {
      const kept = this.outbox.find({ id: parcelIdOf(change) } as Parcel<'taskChange'>);
      const { assignees } = kept?.record.fields ?? {};
      // it takes the place of the one that is kept, and adds whom that one was to add
      if (assignees) change.fields = { assignees, ...change.fields };
      this.show(change, true);
      const keeping = this.outbox.keep('taskChange', parcelIdOf(change), change);
      const turns = this.turns.get(bulletinId) ?? new Turns();
      this.turns.set(bulletinId, turns);
      return workWhileSignedIn(this.store, signal =>
        turns.take(() => keeping.then(() => replyUnless(signal, this.send(change)))),
      );
    });
  }

  /** The app shows the change in the place of what the server has. */
  show(change: TaskChange, isSaving = false): void {
    const { fields, noteBefore: before } = change;
    const { bulletinId = 0, closedNote, status } = fields;
    this.newest.set(parcelIdOf(change), change);
    if (before === undefined) this.tasksActions.keepStatus(bulletinId, status ?? null);
    else this.tasksActions.keepNote(bulletinId, { text: closedNote ?? '', before, isSaving });
  }

  /** What the user has changed since then is still on show. */
  end(change: TaskChange): void {
    const { bulletinId = 0 } = change.fields;
    if (this.isNewest(change)) {
      if (change.noteBefore === undefined) this.tasksActions.keepStatus(bulletinId, null);
      else this.tasksActions.keepNote(bulletinId, null);
    }
    void this.outbox.remove(parcelIdOf(change), change);
  }

  private isNewest(change: TaskChange): boolean {
    return this.newest.get(parcelIdOf(change)) === change;
  }

  private send(change: TaskChange): Observable<Task | null> {
    const { fields, noteBefore } = change;
    const saved$ =
      noteBefore === undefined
        ? this.tasksService.changeStatus(fields)
        : this.tasksService.changeNote(fields, noteBefore);
    return saved$.pipe(
      tap({
        next: saved => {
          if (!saved) return this.showFailed(change);
          this.tasksActions.taskSavedOrLoadedDispatch(saved);
          const next = this.newest.get(parcelIdOf(change));
          // whoever has gone on with a note while it was on its way began with this text
          if (next !== change && next?.noteBefore !== undefined) next.noteBefore = fields.closedNote ?? '';
          this.end(change);
        },
        error: () => this.showFailed(change),
      }),
    );
  }

  private showFailed(change: TaskChange): void {
    if (this.isNewest(change)) this.show(change);
  }
}

const parcelIdOf = ({ fields, noteBefore }: TaskChange) =>
  `task-${noteBefore === undefined ? 'status' : 'note'}-${fields.bulletinId}`;
