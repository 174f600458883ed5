import { TestBed } from '@angular/core/testing';
import { defer, map, of, Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { NetworkService } from '../services/network-service';
import { LoginActions } from '../signin/login-actions';
import type { User } from '../signin/user';
import type { AppStore } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';
import type { Task } from './task';
import { TaskChanges } from './task-changes';

let store: AppStore;
/** As the server has it. */
let task: Task;
/** Lets the change arrive that is on its way. */
let arrive$: Subject<void>;

beforeEach(() => {
  task = { bulletinId: 1, status: 'To Do', closedNote: '' };
  arrive$ = new Subject();
  TestBed.configureTestingModule({ providers: deviceAndServer });
  store = openStore();
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 7 } as User);
  server.replies['/api/tasks'] = defer(() => of([task]));
  vi.spyOn(TestBed.inject(NetworkService), 'post').mockImplementation((_, change) =>
    arrive$.pipe(map(() => (task = { ...task, ...(change as Task) }) as never)),
  );
});

function save(fields: Task, noteBefore?: string): void {
  const change = { name: 'Ladders', fields: { bulletinId: 1, ...fields }, noteBefore };
  TestBed.inject(TaskChanges).save(change).pipe(whileSignedIn(store)).subscribe();
}
const shown = () => {
  const { unsavedNotes, unsavedStatuses } = store.getState().tasksState;
  return unsavedStatuses[1] ?? unsavedNotes[1]?.text;
};

it.each<[string, Task, Task, string?]>([
  ['how a task stands', { status: 'In Progress' }, { status: 'Completed' }],
  ['its note', { closedNote: 'Odered' }, { closedNote: 'Ordered' }, ''],
])('saves %s once more after a change that is still on its way', async (_, first, second, noteBefore) => {
  save(first, noteBefore);
  await settled();
  save(second, noteBefore);
  await settled();
  arrive$.next();
  expect(task).toMatchObject(first);
  await settled();
  expect(shown()).toBe(Object.values(second)[0]);
  arrive$.next();
  await settled();
  expect(task).toMatchObject(second);
  expect(shown()).toBeUndefined();
});

it('sends nothing after a sign-out', async () => {
  save({ status: 'In Progress' });
  save({ status: 'Completed' });
  await settled();
  TestBed.inject(LoginActions).logout();
  await settled();
  expect(arrive$.observed).toBe(false);
  expect(shown()).toBeUndefined();
});
