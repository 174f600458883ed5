import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { lastValueFrom, of, throwError } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import type { Task } from './task';
import { TasksService } from './tasks-service';

const broken = (status: number) => throwError(() => new HttpErrorResponse({ status }));
const change: Task = {
  bulletinId: 1,
  status: 'On Hold',
  closedNote: 'Ordered',
  assignees: [{ parentTypeId: 7, parentId: 5 }],
};
const changed = { bulletinId: 1, status: 'On Hold', closedNote: 'Ordered', assignments: change.assignees };
const continued = { ...changed, closedNote: 'Ordered\nPaid' };

it.each([
  ['only its reply was lost', 0, of([changed]), changed],
  ['a colleague has gone on with the note since', 0, of([continued]), continued],
  ['the server lacks a part of it', 0, of([{ ...changed, assignments: [] }]), 'Http failure'],
  ['the server has refused it', 403, of([changed]), 'Http failure'],
  ['nobody can tell', 502, broken(502), 'has not answered'],
])('looks what became of a change before it says so: %s', async (_, status, look$, outcome) => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  server.replies = { '/api/task': broken(status), '/api/tasks': look$ };
  const saved = lastValueFrom(TestBed.inject(TasksService).changeTask(change));
  if (typeof outcome === 'string') await expect(saved).rejects.toThrow(outcome);
  else expect(await saved).toEqual(outcome);
});

it('takes a reply without a task for none', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  server.replies = { '/api/task': of({}) };
  expect(await lastValueFrom(TestBed.inject(TasksService).saveTask(change))).toBeNull();
});

it('does not replace a note while nobody can tell what others have written', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  server.replies = { '/api/tasks': broken(502) };
  const saved = lastValueFrom(TestBed.inject(TasksService).changeNote(change, 'Ordered'));
  // the user reads about a note, not about a server
  await expect(saved).rejects.toThrow('is not known');
  expect(server.requests).not.toContain('/api/task');
});

it.each([
  ['was completed meanwhile', { bulletinId: 1, status: 'Completed' }, false],
  ['has that status already', changed, false],
  ['is still open', { bulletinId: 1, status: 'To Do' }, true],
])('changes the status of a task unless it %s', async (_, held, isSent) => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  server.replies = { '/api/task': of(changed), '/api/tasks': of([held]) };
  const saved = await lastValueFrom(TestBed.inject(TasksService).changeStatus(change));
  expect(saved).toEqual(isSent ? changed : held);
  expect(server.requests.includes('/api/task')).toBe(isSent);
});

it.each([
  ['with an empty reply', of(null), [], true],
  ['though its reply was lost', broken(0), [{ bulletinId: 1 }, { bulletinId: 2 }], true],
  ['not, as far as anybody can tell', broken(0), [{ bulletinId: 1 }], false],
])('splits a training task %s', async (_, reply$, held, isSplit) => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  server.replies = { '/api/task/copy': reply$, '/api/tasks': of(held) };
  const split = lastValueFrom(TestBed.inject(TasksService).splitTrainingTask(1, false));
  expect(await split.then(() => true).catch(() => false)).toBe(isSplit);
});
