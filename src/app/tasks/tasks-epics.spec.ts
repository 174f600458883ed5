// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { device, deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import type { FormInstance } from '../forms/engine/form';
import { AppActions } from '../store/app-actions';
import type { AppStore } from '../store/app-store';
import type { Task } from './task';
import { TasksActions } from './tasks-actions';
import { TasksEpics } from './tasks-epics';

let store: AppStore;
let actions: TasksActions;
/**
 * Reads the store at each call; a result kept in a variable stays the list of that moment.
 */
const listed = () => store.getState().tasksState.tasksList;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(TasksEpics);
  store = openStore(epics.loadTasks, epics.loadTask, epics.syncTasksToOfflineStorageReducer);
  // The casts admit actions that carry only a part of their fields.
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as never);
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation: {} } } as never);
  actions = TestBed.inject(TasksActions);
});

it('shows what the device holds at once, and undoes nothing when the server tells later', async () => {
  // A subject holds the reply back until the test calls `next`, which leaves room for changes
  // while the request is under way.
  const reply$ = new Subject<Task[]>();
  server.reply$ = reply$;
  const [held, gone, started]: Task[] = [{ bulletinId: 1, whenLastModified: 10 }, { bulletinId: 2 }, { bulletinId: 3 }];
  device.stored = { taskList: [held, gone, started] };

  actions.loadTasks();
  await settled();
  expect(listed()).toEqual([held, gone, started]);
  // Made during the request: task 1 gets a later modification time, 3 gets a completed form but no
  // time at all, and 5 is new.
  const changed: Task[] = [
    { ...held, status: 'Completed', whenLastModified: 20 },
    { ...started, completedFormInstanceId: 7 },
    { bulletinId: 5 },
  ];
  for (const task of changed) actions.taskSavedOrLoadedDispatch(task);
  // The server's answer is older than these changes: it has the former 1 and 3, lacks 2 and 5, and
  // brings 4.
  reply$.next([held, started, { bulletinId: 4 }]);
  await settled();
  // Task 2 goes, as the server no longer has it and nobody touched it here. Task 5 stays though
  // the answer lacks it, because it was saved after the question was asked.
  expect(listed()).toEqual([changed[0], changed[1], { bulletinId: 4 }, changed[2]]);
  expect(device.stored['taskList']).toEqual(listed());
});

it('draws and writes nothing anew when the server has no news', async () => {
  const tasks = [{ bulletinId: 1, tagItems: [] }];
  device.stored = { taskList: tasks };
  const reply$ = new Subject<Task[]>();
  server.reply$ = reply$;
  actions.loadTasks();
  await settled();
  const shown = listed();
  actions.loadTask(1);
  // Equal in content but made of other objects, so a mere comparison by reference would take it
  // for news. It answers both requests, the list's and the single task's.
  reply$.next(structuredClone(tasks));
  await settled();
  expect(server.requests).toHaveLength(2);
  // `toBe` asks for the very same array: a copy with equal content would make the views draw
  // again. The next check does the same for what the device stores.
  expect(listed()).toBe(shown);
  expect(device.stored['taskList']).toBe(tasks);
});

it('does not take a task that was opened for all there are', async () => {
  const reply$ = new Subject<Task[]>();
  server.reply$ = reply$;
  actions.loadTasks();
  actions.taskSavedOrLoadedDispatch({ bulletinId: 1 });
  await settled();
  // Still null, not a list of one, which would pass for the complete list and be stored on the
  // device as such.
  expect(listed()).toBeNull();
  expect(device.stored).toEqual({});
  reply$.next([{ bulletinId: 2 }]);
  await settled();
  // Once the real list is there, the opened task joins it at the end.
  expect(listed()).toEqual([{ bulletinId: 2 }, { bulletinId: 1 }]);
});

it('remembers a form that was filled in for a task and is still to go up', async () => {
  server.reply$ = of([{ bulletinId: 1 }]);
  // `sourceId` 1 ties the form to bulletin 1, and its `localId` is what the task must show as
  // completed. It has to be in the store before the tasks load.
  const form = { sourceTypeId: 8, sourceId: 1, localId: 4711, formId: 5, answerDate: '7' } as FormInstance;
  TestBed.inject(AppActions).setOfflineData([form]);
  actions.loadTasks();
  await settled();
  expect(listed()).toMatchObject([{ bulletinId: 1, completedFormInstanceLocalId: 4711 }]);
});
