// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import type { FormInstance } from '../forms/engine/form';
import { AppActions } from '../store/app-actions';
import type { Task } from './task';
import { TasksActions } from './tasks-actions';
import { TasksEpics } from './tasks-epics';

it('keeps what was saved while the tasks were on their way', async () => {
  const reply$ = new Subject<Task[]>();
  server.reply$ = reply$;
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(TasksEpics);
  const store = openStore(epics.loadTasks, epics.loadTask);
  const actions = TestBed.inject(TasksActions);
  const saved: Task = { bulletinId: 1, status: 'Completed', whenLastModified: 20 };

  actions.loadTasks();
  actions.loadTask(1);
  actions.taskSavedOrLoadedDispatch(saved);
  reply$.next([
    { bulletinId: 1, status: 'To Do', whenLastModified: 10 },
    { bulletinId: 2, whenLastModified: 10 },
  ]);
  await settled();
  expect(store.getState().tasksState.tasksList).toEqual([saved, { bulletinId: 2, whenLastModified: 10 }]);
});

it('remembers a form that was filled in for a task and is still to go up', async () => {
  server.reply$ = of([{ bulletinId: 1 }]);
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(TasksEpics);
  const form = { sourceTypeId: 8, sourceId: 1, localId: 4711, formId: 5, answerDate: '7' } as FormInstance;
  const store = openStore(epics.loadTasks, epics.loadTask);
  TestBed.inject(AppActions).setOfflineData([form]);

  TestBed.inject(TasksActions).loadTasks();
  await settled();
  expect(store.getState().tasksState.tasksList).toMatchObject([{ bulletinId: 1, completedFormInstanceLocalId: 4711 }]);
});
