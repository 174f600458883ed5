import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { ServerOrDevice } from '../services/server-or-device';
import type { Task } from './task';

const REQUEST_TIMEOUT_MS = 10_000;

@Injectable({ providedIn: 'root' })
export class TasksService {
  private readonly serverOrDevice = inject(ServerOrDevice);

  /** All tasks of the organisation. */
  getTasks(): Observable<Task[]> {
    const path = '/api/tasks?includeResourceReferences=true&includeAttachments=true';
    return this.serverOrDevice
      .load('taskList', path, { limit: REQUEST_TIMEOUT_MS, copyAfter: 'error' })
      .pipe(map(tasks => tasks ?? []));
  }
}
