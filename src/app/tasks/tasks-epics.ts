import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, filter, map, mergeMap, of } from 'rxjs';
import type { FormInstance } from '../forms/engine/form';
import { taskIdOf } from '../forms/engine/same-work';
import { OfflineServiceProvider } from '../services/offline-service';
import { keepUnchanged } from '../services/same-list';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { findTask, type Task } from './task';
import { TasksActions } from './tasks-actions';
import { knownTasks } from './tasks-reducer';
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
      mergeMap(() => {
        let before = this.known;
        return this.tasksService
          .getTasks(tasks => this.keepUnchanged(this.update(tasks, before)))
          .pipe(
            map(({ isCopy, value }) => {
              const loaded = (isCopy && this.store.getState().tasksState.tasksList) || value;
              const tasks = loaded && this.update(loaded, before);
              // after the device's copy, the server is asked
              before = tasks ?? before;
              return this.tasksActions.tasksLoaded(tasks);
            }),
            catchError((error: Error) => of(this.tasksActions.tasksLoadError(error.message || 'Failed to load tasks'))),
            whileSignedIn(this.store),
          );
      }),
    );

  readonly loadTask: Epic = action$ =>
    action$.pipe(
      actionsOfType('TASK_LOAD'),
      mergeMap(({ taskId }) => {
        const before = this.known;
        return this.tasksService.getTask(taskId).pipe(
          filter(task => !!task),
          concatMap(task => this.keepUnchanged([task])),
          map(([task]) => this.tasksActions.taskSavedOrLoadedDispatchFromEpic(this.newerOf(task, before))),
          catchError((error: Error) => of(this.tasksActions.taskLoadError(error.message || 'Failed to load task'))),
          whileSignedIn(this.store),
        );
      }),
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
      actionsOfType('TASKS_LOADED', 'TASK_SAVED_OR_LOADED'),
      map(() => this.store.getState().tasksState.tasksList),
      // a few tasks by themselves would pass for all
      filter(tasksList => !!tasksList),
      map(tasksList => {
        void this.offlineService.saveTaskList(tasksList);
        return this.appActions.offlineStorageTaskListSync(tasksList);
      }),
    );

  private get known(): Task[] {
    return knownTasks(this.store.getState());
  }

  private keepUnchanged(tasks: Task[]): Promise<Task[]> {
    return keepUnchanged(tasks, ({ bulletinId }) => findTask(this.known, bulletinId));
  }

  /** What was made since the tasks were asked for stays. When there is no news, the list is the same as before. */
  private update(loaded: Task[], before: Task[]): Task[] {
    const { known } = this;
    const made = known.filter(({ bulletinId }) => !findTask(before, bulletinId) && !findTask(loaded, bulletinId));
    const tasks = [...loaded, ...made].map(task => this.newerOf(task, before));
    const isSame = (list: Task[]) => list.length === tasks.length && tasks.every((task, place) => task === list[place]);
    return [known, loaded].find(isSame) ?? tasks;
  }

  /** What was changed since a task was asked for is not undone, and a form that waits here is not forgotten. */
  private newerOf(loaded: Task, before: Task[]): Task {
    const held = findTask(this.known, loaded.bulletinId);
    const lead = (held?.whenLastModified ?? 0) - (loaded.whenLastModified ?? 0);
    const isChanged = held !== findTask(before, loaded.bulletinId);
    const task = held && (lead > 0 || (lead === 0 && isChanged)) ? held : loaded;
    const waiting = this.store.getState().offlineState.findLast(form => taskIdOf(form) === task.bulletinId);
    return waiting ? withForm(task, waiting) : task;
  }

  private taskWithForm(form: FormInstance): Task | undefined {
    const task = findTask(this.known, taskIdOf(form) ?? 0);
    return task && withForm(task, form);
  }
}

function withForm(task: Task, { answerDate, formId, formInstanceId, isComplete, localId }: FormInstance): Task {
  const work: Task = {
    completedFormInstanceId: formInstanceId,
    completedFormInstanceLocalId: localId,
    completedFormId: formId,
    formInstanceIsCompleted: isComplete,
    formInstanceAnswerDate: Number(answerDate),
  };
  const isKnown = Object.entries(work).every(([field, value]) => task[field as keyof Task] === value);
  return isKnown ? task : { ...task, ...work };
}
