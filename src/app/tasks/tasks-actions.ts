/*
 * Builds the store's task actions in one place. Some methods dispatch what they build, while
 * others only return it, so calling one of those changes nothing until the caller passes it on.
 * The reloading methods end in `loadTasks`, after checks that spare the server needless requests.
 */
import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import type { Task, TaskStatusEnum } from './task';
import { shouldFilterByUserAssignments } from './task-assignment';
import type { UnsavedNote } from './tasks-reducer';

@Injectable({ providedIn: 'root' })
export class TasksActions {
  private readonly store = inject(AppStore);

  loadTasks() {
    return this.store.dispatch({ type: 'TASKS_LOAD' } as const);
  }

  /** For pages that list only the user's own tasks, and are seen often. */
  reloadTasksWithCooldown(): void {
    if (shouldFilterByUserAssignments(this.store.getState())) this.reloadOldTasks();
  }

  reloadOldTasks(): void {
    // Without an earlier load the age counts from 0, so the list is old. A load under way blocks
    // another, which keeps quick page changes from piling up requests.
    const { isLoadingData, lastUpdated } = this.store.getState().tasksState;
    const isOld = Date.now() - (lastUpdated ?? 0) > Configuration.TASK_AUTO_REFRESH_COOLDOWN;
    if (isOld && !isLoadingData) this.loadTasks();
  }

  /**
   * Returned, not dispatched.
   */
  tasksLoaded(tasks: Task[] | null) {
    return { type: 'TASKS_LOADED', tasks } as const;
  }

  tasksLoadError(errorMessage: string) {
    return { type: 'TASKS_LOAD_ERROR', errorMessage } as const;
  }

  loadTask(taskId: number) {
    return this.store.dispatch({ type: 'TASK_LOAD', taskId } as const);
  }

  taskLoadError(errorMessage: string) {
    return { type: 'TASK_LOAD_ERROR', errorMessage } as const;
  }

  selectTask(task: Task) {
    return { type: 'TASKS_SELECT_TASK', task } as const;
  }

  clearSelection() {
    return { type: 'TASKS_CLEAR_SELECTION' } as const;
  }

  /** As the user has chosen it; null once the server has it. */
  keepStatus(taskId: number, status: TaskStatusEnum | null) {
    return this.store.dispatch({ type: 'TASK_STATUS_KEPT', taskId, status } as const);
  }

  /** Null once the server has it. */
  keepNote(taskId: number, note: UnsavedNote | null) {
    return this.store.dispatch({ type: 'TASK_NOTE_KEPT', taskId, note } as const);
  }

  /**
   * Uses the builder below, so that both ways yield the same action.
   */
  taskSavedOrLoadedDispatch(task: Task) {
    return this.store.dispatch(this.taskSavedOrLoadedDispatchFromEpic(task));
  }

  /**
   * Only returns the action; dispatching it here as well would put it through the store twice.
   */
  taskSavedOrLoadedDispatchFromEpic(task: Task) {
    return { type: 'TASK_SAVED_OR_LOADED', task } as const;
  }
}
