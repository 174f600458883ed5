import { inject, Injectable } from '@angular/core';
import { catchError, defer, map, type Observable, of, switchMap, tap, throwError, timeout } from 'rxjs';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { type Known, ServerOrDevice } from '../services/server-or-device';
import { answered, unlessDone } from '../services/saving';
import { storedShapes } from '../services/stored-values';
import { AppStore } from '../store/app-store';
import { isNoteThere, joinNotes } from '../store/join-notes';
import { findTask, isClosed, type Task } from './task';

/** Lists take long on a slow line. */
const LIMIT_MS = 60_000;
const SAVE_LIMIT_MS = 30_000;

const WITH_FILES = 'includeResourceReferences=true&includeAttachments=true';

@Injectable({ providedIn: 'root' })
export class TasksService {
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);

  /** All tasks of the organisation: those that the device knows first, then those of the server, once prepared. */
  getTasks(prepare: (tasks: Task[]) => Promise<Task[]>): Observable<Known<Task[] | null>> {
    const isShown = !!this.store.getState().tasksState.tasksList;
    return this.serverOrDevice.follow('taskList', `/api/tasks?${WITH_FILES}`, { isShown, limit: LIMIT_MS, prepare });
  }

  /** Null for one that is not there. */
  getTask(id: number): Observable<Task | null> {
    return this.serverOrDevice
      .ask(`/api/tasks?id=${id}&${WITH_FILES}`, storedShapes.taskList, { limit: LIMIT_MS })
      .pipe(switchMap(async tasks => (tasks ? (tasks[0] ?? null) : this.loadTaskOffline(id))));
  }

  /** What the server itself says now, of one task with its files or of all without; fails when it says nothing. */
  askForTasks(id?: number): Observable<Task[]> {
    // not quite the address at which pages load it: a browser asks each address once at a time, also on a slow line
    const path = id ? `/api/tasks?${WITH_FILES}&id=${id}` : '/api/tasks';
    return this.serverOrDevice.ask(path, storedShapes.taskList, { limit: LIMIT_MS }).pipe(answered());
  }

  /** Sends the fields to change; a task without an id is a new one. Null, as always, means that nothing was saved. */
  saveTask(task: Partial<Task>): Observable<Task | null> {
    // a reply without a record says nothing of what was saved
    return this.post<Task>('/api/task', task, 'save task').pipe(map(saved => (saved?.bulletinId ? saved : null)));
  }

  /** Changes a task that is there. When no reply has come, what the server has now tells whether it was changed. */
  changeTask(change: Partial<Task>, formerNote = ''): Observable<Task | null> {
    const find = (tasks: Task[]) => tasks.find(task => isChanged(task, change, formerNote));
    return this.saveTask(change).pipe(unlessDone(() => this.askForTasks(change.bulletinId).pipe(map(find))));
  }

  /** Everybody writes into the same note: what others have added since the user began with `before` stays. */
  changeNote(change: Partial<Task>, before: string): Observable<Task | null> {
    return this.readBeforeChange(change).pipe(
      map((task = { closedNote: before }) => task.closedNote ?? ''),
      switchMap(theirs =>
        this.changeTask({ ...change, closedNote: joinNotes(before, change.closedNote ?? '', theirs) }, theirs),
      ),
    );
  }

  /** Answers the task as it is where somebody else has closed it meanwhile, or has made the same change. */
  changeStatus(change: Partial<Task>): Observable<Task | null> {
    return this.readBeforeChange(change).pipe(
      switchMap(task => (task && (isClosed(task) || isChanged(task, change)) ? of(task) : this.changeTask(change))),
    );
  }

  /** Makes a new training task into one for each of its people; once, though an earlier try may have had no reply. */
  splitTrainingTask(sourceBulletinId: number, isRepeated: boolean): Observable<unknown> {
    const body = { sourceBulletinId, splitToAssignees: true };
    const split$ = this.post('/api/task/copy', body, 'split training task').pipe(
      tap(reply => {
        // an empty reply is one, too, but for a maintenance window
        if (reply === null && !this.store.getState().networkStatus) throw new Error('The task was not split');
      }),
      unlessDone(() => this.findCopy(sourceBulletinId)),
    );
    if (!isRepeated) return split$;
    return this.findCopy(sourceBulletinId).pipe(switchMap(isSplit => (isSplit ? of(isSplit) : split$)));
  }

  /** Whether a task was copied, whatever the server has made of the task itself. */
  private findCopy(sourceBulletinId: number): Observable<true | undefined> {
    return this.askForTasks().pipe(
      map(tasks => {
        const source = findTask(tasks, sourceBulletinId);
        const isCopy = ({ bulletinId = 0, message, whenDue }: Task) =>
          bulletinId > sourceBulletinId && message === source?.message && whenDue === source?.whenDue;
        // without the task itself, there is nothing left to copy
        return !source || tasks.some(isCopy) || undefined;
      }),
    );
  }

  private readBeforeChange({ bulletinId }: Partial<Task>): Observable<Task | undefined> {
    return this.askForTasks(bulletinId).pipe(
      map(([task]) => task),
      // the user reads that the change was not saved, as for every other reason
      catchError(() => throwError(() => new Error('What others have made of the task is not known'))),
    );
  }

  private async loadTaskOffline(id: number): Promise<Task | null> {
    const tasks = await this.offlineService.getTaskList();
    return tasks?.find(({ bulletinId }) => bulletinId === id) ?? null;
  }

  private post<Reply>(path: string, body: unknown, purpose: string): Observable<Reply | null> {
    return defer(() => {
      if (!this.store.getState().networkStatus) {
        throw new Error(`Cannot ${purpose} while offline. Please check your internet connection and try again.`);
      }
      return this.networkService.post<Reply>(this.networkService.serverUrl + path, body).pipe(timeout(SAVE_LIMIT_MS));
    });
  }
}

const isChanged = (task: Task, { assignees = [], closedNote, status }: Partial<Task>, formerNote = '') =>
  (status ?? task.status) === task.status &&
  (closedNote === undefined || isNoteThere(closedNote ?? '', formerNote, task.closedNote ?? '')) &&
  assignees.every(({ parentId, parentTypeId }) =>
    task.assignments?.some(held => held.parentId === parentId && held.parentTypeId === parentTypeId),
  );
