import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, defer, type Observable, of, switchMap, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppStore } from '../store/app-store';
import type { Task } from './task';

const REQUEST_TIMEOUT_MS = 10_000;

@Injectable({ providedIn: 'root' })
export class TasksService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  /** All tasks of the organisation; those on the device when the server refuses or has no news. */
  getTasks(): Observable<Task[]> {
    const stored$ = defer(() => this.loadTasksOffline());
    if (!this.store.getState().networkStatus) return stored$;
    return this.networkService
      .get<Task[]>(`${this.networkService.serverUrl}/api/tasks?includeResourceReferences=true&includeAttachments=true`)
      .pipe(
        timeout(REQUEST_TIMEOUT_MS),
        switchMap(tasks => (tasks ? of(tasks) : stored$)),
        catchError(error => {
          if (error instanceof HttpErrorResponse) return stored$;
          throw error;
        }),
      );
  }

  async loadTasksOffline(): Promise<Task[]> {
    return (await this.offlineService.getTaskList()) ?? [];
  }
}
