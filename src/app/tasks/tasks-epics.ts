import { inject, Injectable } from '@angular/core';
import { catchError, concatAll, concatMap, defer, EMPTY, filter, map, mergeMap, type Observable, of } from 'rxjs';
import type { FormInstance } from '../forms/engine/form';
import { OfflineServiceProvider } from '../services/offline-service';
import { keepUnchanged } from '../services/same-list';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { upsert } from '../store/upsert';
import { findTask, type Task } from './task';
import { TasksActions } from './tasks-actions';
import { TasksService } from './tasks-service';

@Injectable({ providedIn: 'root' })
export class TasksEpics {
  private readonly appActions = inject(AppActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly tasksActions = inject(TasksActions);
  private readonly tasksService = inject(TasksService);
  private readonly store = inject(AppStore);

  readonly loadTasks: Epic = action$ =>
    action$.pipe(
      actionsOfType('TASKS_LOAD'),
      mergeMap(() =>
        this.tasksService.getTasks().pipe(
          concatMap(tasks => keepUnchanged(tasks, task => this.findHeld(task))),
          map(tasks => this.tasksActions.tasksLoaded(this.withNewer(tasks))),
          catchError((error: Error) => of(this.tasksActions.tasksLoadError(error.message || 'Failed to load tasks'))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly loadTask: Epic = action$ =>
    action$.pipe(
      actionsOfType('TASK_LOAD'),
      mergeMap(({ taskId }) =>
        this.tasksService.getTask(taskId).pipe(
          filter(task => !!task),
          map(task => this.tasksActions.taskSavedOrLoadedDispatchFromEpic(this.newerOf(task))),
          catchError((error: Error) => of(this.tasksActions.taskLoadError(error.message || 'Failed to load task'))),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** A task knows at once of the form that was filled in for it; the next load brings the server's version. */
  readonly trackFormInstanceCreatedFromTask: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT'),
      map(({ formInstance }) => formInstance && this.taskWithForm(formInstance)),
      filter(task => !!task),
      map(task => this.tasksActions.taskSavedOrLoadedDispatchFromEpic(task)),
    );

  readonly syncTasksToOfflineStorageReducer: Epic = action$ =>
    action$.pipe(
      actionsOfType('TASKS_LOADED', 'TASK_SAVED_OR_LOADED', 'USER_LOGOUT'),
      map(action =>
        action.type === 'TASK_SAVED_OR_LOADED'
          ? this.storedTasksWith(action.task)
          : of(this.store.getState().tasksState.tasksList),
      ),
      concatAll(),
      map(tasksList => {
        void this.offlineService.saveTaskList(tasksList);
        return this.appActions.offlineStorageTaskListSync(tasksList);
      }),
    );

  /** The list as it was when there is no news. */
  private withNewer(loaded: Task[]): Task[] {
    const { tasksList } = this.store.getState().tasksState;
    const tasks = loaded.map(task => this.newerOf(task));
    const isKnown = tasks.length === tasksList.length && tasks.every((task, place) => task === tasksList[place]);
    return isKnown ? tasksList : tasks;
  }

  /** What was saved while a reply was on its way is not undone by it, and a form that waits here is not forgotten. */
  private newerOf(loaded: Task): Task {
    const held = this.findHeld(loaded);
    const task = held && (held.whenLastModified ?? 0) > (loaded.whenLastModified ?? 0) ? held : loaded;
    const waiting = this.store.getState().offlineState.findLast(form => taskIdOf(form) === task.bulletinId);
    return waiting ? withForm(task, waiting) : task;
  }

  private findHeld({ bulletinId }: Task): Task | undefined {
    return findTask(this.store.getState().tasksState.tasksList, bulletinId);
  }

  private taskWithForm(form: FormInstance): Task | undefined {
    const task = findTask(this.store.getState().tasksState.tasksList, taskIdOf(form) ?? 0);
    return task && withForm(task, form);
  }

  /** The state has no other tasks when they could not be loaded; the device still does. */
  private storedTasksWith(task: Task): Observable<Task[]> {
    return task.bulletinId
      ? defer(async () => upsert(await this.offlineService.getTaskList(), 'bulletinId', task))
      : EMPTY;
  }
}

/** Of the task that the form was filled in for. */
const taskIdOf = ({ sourceTypeId, sourceId }: FormInstance) =>
  sourceTypeId === Configuration.ACTION_PARENT_TYPE_ID ? sourceId : undefined;

const withForm = (task: Task, { answerDate, formId, formInstanceId, isComplete, localId }: FormInstance): Task => ({
  ...task,
  completedFormInstanceId: formInstanceId,
  completedFormInstanceLocalId: localId,
  completedFormId: formId,
  formInstanceIsCompleted: isComplete,
  formInstanceAnswerDate: Number(answerDate),
});
