import { inject, Injectable } from '@angular/core';
import { catchError, map, mergeMap, of } from 'rxjs';
import { whileSignedIn } from '../store/while-signed-in';
import { actionsOfType } from '../store/actions-of-type';
import { AppStore, type Epic } from '../store/app-store';
import { TasksActions } from './tasks-actions';
import { TasksService } from './tasks-service';

@Injectable({ providedIn: 'root' })
export class TasksEpics {
  private readonly tasksActions = inject(TasksActions);
  private readonly tasksService = inject(TasksService);
  private readonly store = inject(AppStore);

  readonly loadTasks: Epic = action$ =>
    action$.pipe(
      actionsOfType('TASKS_LOAD'),
      mergeMap(() =>
        this.tasksService.getTasks().pipe(
          map(tasks => this.tasksActions.tasksLoaded(tasks)),
          catchError((error: Error) => of(this.tasksActions.tasksLoadError(error.message || 'Failed to load tasks'))),
          whileSignedIn(this.store),
        ),
      ),
    );
}
