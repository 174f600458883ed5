import { inject, Injectable } from '@angular/core';
import { defer, map, type Observable, switchMap, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { ServerOrDevice } from '../services/server-or-device';
import { storedShapes } from '../services/stored-values';
import { AppStore } from '../store/app-store';
import type { Task } from './task';

const REQUEST_TIMEOUT_MS = 10_000;
const LONG_TIMEOUT_MS = 30_000;
const NEW_TASK_TIMEOUT_MS = 60_000;

const WITH_FILES = 'includeResourceReferences=true&includeAttachments=true';

@Injectable({ providedIn: 'root' })
export class TasksService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** All tasks of the organisation. */
  getTasks(): Observable<Task[]> {
    return this.serverOrDevice
      .load('taskList', `/api/tasks?${WITH_FILES}`, { limit: REQUEST_TIMEOUT_MS })
      .pipe(map(tasks => tasks ?? []));
  }

  /** Null for one that is not there. */
  getTask(id: number): Observable<Task | null> {
    return this.serverOrDevice
      .ask(`/api/tasks?id=${id}&${WITH_FILES}`, storedShapes.taskList, { limit: REQUEST_TIMEOUT_MS })
      .pipe(switchMap(async tasks => (tasks ? (tasks[0] ?? null) : this.loadTaskOffline(id))));
  }

  /** What the server itself says now, of one task with its files or of all without; fails when it says nothing. */
  askForTasks(id?: number): Observable<Task[]> {
    const path = id ? `/api/tasks?id=${id}&${WITH_FILES}` : '/api/tasks';
    return this.serverOrDevice.ask(path, storedShapes.taskList, { limit: LONG_TIMEOUT_MS }).pipe(
      map(tasks => {
        if (!tasks) throw new Error('The server could not be reached. Please try again.');
        return tasks;
      }),
    );
  }

  /** Sends the fields to change; a task without an id is a new one. Null, as always, means that nothing was saved. */
  saveTask(task: Partial<Task>): Observable<Task | null> {
    // giving up a new one early would leave open whether there is one
    return this.post<Task>('/api/task', task, task.bulletinId ? REQUEST_TIMEOUT_MS : NEW_TASK_TIMEOUT_MS, 'save task');
  }

  /** Makes a training task into one for each of its assignees. */
  splitTrainingTask(sourceBulletinId: number): Observable<unknown> {
    const body = { sourceBulletinId, splitToAssignees: true };
    return this.post('/api/task/copy', body, LONG_TIMEOUT_MS, 'split training task');
  }

  private async loadTaskOffline(id: number): Promise<Task | null> {
    const tasks = await this.offlineService.getTaskList();
    return tasks?.find(({ bulletinId }) => bulletinId === id) ?? null;
  }

  private post<Reply>(path: string, body: unknown, limit: number, purpose: string): Observable<Reply | null> {
    return defer(() => {
      if (!this.store.getState().networkStatus) {
        throw new Error(`Cannot ${purpose} while offline. Please check your internet connection and try again.`);
      }
      return this.networkService.post<Reply>(this.networkService.serverUrl + path, body).pipe(timeout(limit));
    });
  }
}
