import {
  HttpBackend,
  HttpErrorResponse,
  type HttpRequest,
  HttpResponse,
  provideHttpClient,
} from '@angular/common/http';
import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Filesystem } from '@capacitor/filesystem';
import { defer, EMPTY, firstValueFrom } from 'rxjs';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { nextTurn, phone } from '../../testing/phone';
import { holdState } from '../../testing/stand-ins';
import type { Staff } from '../people/staff';
import type { Attachment } from '../services/attachment';
import { Confirmation } from '../services/confirmation';
import { FileService } from '../services/file-service';
import { Logger } from '../services/logger';
import { Outbox, type Parcel } from '../services/outbox';
import { PopUpService } from '../services/pop-up-service';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { Deliveries } from '../shell/deliveries';
import { AttachmentUtil } from '../ui/attachment-util';
import { transformAssignmentsToDisplay } from './assignees';
import type { ResourceReference, Task } from './task';
import { type TaskChange, TaskChanges } from './task-changes';
import { TaskEditors } from './task-editors';
import { change, createTaskForm, startTask } from './task-form';
import { TaskSaving } from './task-saving';

vi.mock('@capacitor/filesystem', async () => (await import('../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: async () => ({}) } }));
vi.mock('../services/turns', async () => (await import('../../testing/phone')).turnsUntilDeath);

const OUTBOX = 'file:///app/storage/outbox';
const staffList = [5, 6].map(staffId => ({ staffId, firstName: `S${staffId}` })) as Staff[];

/** The organisation's server, as far as it takes tasks and their files. */
const server = {
  tasks: [] as Task[],
  attachments: [] as Attachment[],
  references: [] as ResourceReference[],
  /** What each file holds, by name. */
  files: new Map<string, string>(),
  lastId: 100,
  refuses: '',
};
const newId = () => (server.lastId += 1);
const of = <Owned extends { parentId: number }>(task: Task, list: Owned[]) =>
  list.filter(({ parentId }) => parentId === task.bulletinId);

const calls: Record<string, (body: never, id: number) => unknown> = {
  '/api/tasks': (_, id) =>
    server.tasks
      .filter(({ bulletinId }) => !id || bulletinId === id)
      .map(task => ({
        ...task,
        ...(id && { attachments: of(task, server.attachments), resourceReferences: of(task, server.references) }),
      })),
  '/api/task': ({ assignees, ...task }: Task) => {
    const held = server.tasks.find(({ bulletinId }) => bulletinId === task.bulletinId);
    if (held) return Object.assign(held, task, assignees && { assignees, assignments: assignees });
    server.tasks.push({ ...task, bulletinId: newId(), createdByUserId: 9, assignments: assignees });
    return server.tasks.at(-1);
  },
  '/api/upload': async (form: FormData) => {
    const filepath = `${newId()}.jpeg`;
    server.files.set(filepath, await (form.get('file') as File).text());
    return [{ filepath, filename: filepath, mimetype: 'image/jpeg' }];
  },
  '/api/attachments/multiple': (sent: Attachment[]) => {
    server.attachments.push(...sent);
    return sent;
  },
  '/api/resourceReferences': (sent: ResourceReference[]) => void server.references.push(...sent),
  '/api/task/copy': ({ sourceBulletinId }: { sourceBulletinId: number }) => {
    // some servers leave the task itself as it is
    const source = server.tasks.find(({ bulletinId }) => bulletinId === sourceBulletinId)!;
    const copies = source.assignments!.map(assignment => ({ ...source, assignments: [assignment] }));
    server.tasks.push(...copies.map(copy => ({ ...copy, bulletinId: newId() })));
  },
};

/** What the user was asked. */
let questions: string[];
/** What has reached outside the app since it was started. */
let steps: number;

// what the app loads later is there from the start, so that it always takes the same steps
beforeAll(() =>
  Promise.all(
    ['../services/camera-util', '../services/file-storage', './task-change-delivery', './task-delivery'].map(
      path => import(path),
    ),
  ),
);
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  vi.spyOn(Logger, 'log').mockReturnValue();
});
afterEach(() => vi.useRealTimers());

async function reset(): Promise<void> {
  const namesake = { bulletinId: 1, message: 'Ladders', createdByUserId: 9 };
  Object.assign(server, { tasks: [namesake], attachments: [], references: [], files: new Map(), refuses: '' });
  questions = [];
  await phone.reset();
}

/** The app dies over the given step. */
async function startApp(fatalStep = 0, userId = 9): Promise<void> {
  await phone.startApp();
  vi.clearAllTimers();
  FileService['lastPictureTime'] = 0;
  steps = 0;
  phone.fate = () => ((steps += 1) === fatalStep ? 'dies after' : 'lives');
  const { run } = phone;
  const answer = async ({ url, body }: HttpRequest<unknown>) => {
    const { pathname, searchParams } = new URL(url);
    // no line is as fast as the phone's disk
    await nextTurn();
    if (pathname === server.refuses) throw new HttpErrorResponse({ status: 400 });
    const reply = await run.step(() => calls[pathname](body as never, Number(searchParams.get('id'))));
    return new HttpResponse({ body: structuredClone(reply ?? {}) });
  };
  const taskEditors = {
    unsent: [] as Parcel<'task'>[],
    openAddEditTaskPage: () => save((saving, form) => saving.resume(taskEditors.unsent.pop()!, form)),
  };
  const ask = async (_: string, question: string) => questions.push(question);
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      { provide: HttpBackend, useValue: { handle: (request: HttpRequest<unknown>) => defer(() => answer(request)) } },
      { provide: APP_ENVIRONMENT, useValue: { prodUrl: 'https://server.example' } },
      { provide: AttachmentUtil, useValue: { showErrorPopup: () => undefined } },
      { provide: Confirmation, useValue: { ask } },
      { provide: PopUpService, useValue: { showLoading: async () => '', dismiss: async () => true } },
      { provide: TaskEditors, useValue: taskEditors },
    ],
  });
  holdState({
    networkStatus: true,
    formState: {},
    loginState: { fireBaseUser: {} },
    organisationState: {},
    staffState: { staffList },
    tasksState: { tasksList: server.tasks.slice(0, 1) },
    userState: { user: { userId, organisationId: 11 } },
  });
}

function save(begin: (saving: TaskSaving, form: ReturnType<typeof createTaskForm>) => void): Promise<boolean> {
  const injector = Injector.create({ providers: [TaskSaving], parent: TestBed.inject(Injector) });
  const saving = injector.get(TaskSaving);
  const form = createTaskForm({ ...startTask(), taskType: 'Training' }, [], false);
  begin(saving, form);
  return saving.save(form);
}

/** A training for two people, with two photos and a resource. */
const createTask = () =>
  save((saving, { controls: { supportingFiles, taskDetails, whenWho } }) => {
    saving.start({}, []);
    change(taskDetails.controls.message, 'Ladders');
    const people = staffList.map(({ staffId }) => ({ parentTypeId: 7, parentId: staffId }));
    change(whenWho.controls.assignments, transformAssignmentsToDisplay(people, staffList));
    const photos = ['front', 'back'].map(phone.takePhoto);
    change(
      supportingFiles.controls.uploads,
      photos.map(value => ({ displayUrl: value, content: { type: 'uri', value }, sourceType: 'camera' })),
    );
    change(supportingFiles.controls.resourceReferences, [{ resourceId: 3, parentTypeId: 8, parentId: 0 }]);
  });

/** The next start, with all that the app does by itself. */
async function startAgain(fatalStep?: number, userId?: number): Promise<void> {
  // the system soon clears the camera's folder, but not at once
  if (phone.files.get(OUTBOX)?.includes('"copy"')) phone.forgetPhotos();
  await startApp(fatalStep, userId);
  TestBed.inject(Deliveries)
    .deliver(EMPTY as never, EMPTY)
    .subscribe();
  await pass(0);
  await pass(3000);
}

async function pass(time: number): Promise<void> {
  vi.advanceTimersByTime(time);
  for (let idle = 0, before = steps; idle < 20 && !phone.run.hasDied; idle += 1) {
    vi.advanceTimersByTime(1);
    await nextTurn();
    if (steps > before) [idle, before] = [0, steps];
  }
}

it('makes a task with its files once, wherever the app is closed, and closed again over the rest', async () => {
  for (let fatalStep = 1, isDone = false; !isDone; fatalStep += 1) {
    await reset();
    await startApp(fatalStep);
    isDone = !!(await Promise.race([createTask(), phone.run.death])) && steps < fatalStep;
    // closed within a moment after the tap
    if (!phone.files.has(OUTBOX) && server.tasks.length === 1) continue;
    await startAgain((fatalStep * 7) % 17);
    await startAgain();
    const { attachments, files, references, tasks } = server;
    expect(tasks.slice(1), `closed over step ${fatalStep}`).toMatchObject(
      [[5, 6], [5], [6]].map(ids => ({ message: 'Ladders', assignments: ids.map(parentId => ({ parentId })) })),
    );
    expect(attachments.map(({ fileName }) => files.get(fileName))).toEqual(['front', 'back']);
    expect(references).toMatchObject([{ resourceId: 3, parentId: tasks[1].bulletinId }]);
    expect(phone.files.has(OUTBOX)).toBe(false);
  }
});

const escalation: Task = { status: 'On Hold', assignees: [{ parentTypeId: 7, parentId: 5 }] };

it.each<[string, Task[], string?]>([
  ['how a task stands', [escalation, { status: 'In Progress' }]],
  ['its note', [{ closedNote: 'Two are bent' }, { closedNote: 'Two are bent, one is gone' }], ''],
])('saves %s, wherever the app is closed, and closed again over the rest', async (_, versions, noteBefore) => {
  for (let fatalStep = 1, isDone = false; !isDone; fatalStep += 1) {
    await reset();
    await startApp(fatalStep);
    const save = (version: Task) => {
      const change: TaskChange = { name: 'Ladders', fields: { bulletinId: 1, ...version }, noteBefore };
      return firstValueFrom(TestBed.inject(TaskChanges).save(change));
    };
    const saveBoth = async () => {
      const first = save(versions[0]);
      // once the phone has kept that one, and while it is on its way
      await TestBed.inject(Outbox).isEmpty();
      return Promise.all([first, save(versions[1])]);
    };
    isDone = !!(await Promise.race([saveBoth(), phone.run.death])) && steps < fatalStep;
    // closed within a moment after the tap
    if (!phone.files.get(OUTBOX)?.includes(Object.values(versions[1])[0]) && !isDone) continue;
    await startAgain((fatalStep * 7) % 17);
    await startAgain();
    expect(server.tasks, `closed over step ${fatalStep}`).toMatchObject([{ ...versions[0], ...versions[1] }]);
    expect(phone.files.has(OUTBOX)).toBe(false);
  }
});

it('asks about what the server refuses, and only the one who has sent it, until they sign out', async () => {
  await reset();
  server.refuses = '/api/attachments/multiple';
  await startApp();
  // they close the app over the complaint
  expect(await createTask()).toBe(false);
  await startAgain(0, 8);
  expect(questions).toEqual([]);

  await startAgain();
  await pass(60_000);
  expect(questions).toEqual([]);
  await pass(60_000);
  expect(questions).toEqual(['We could not send all of your task "Ladders" before the app was closed.']);
  expect(phone.files.has(OUTBOX)).toBe(true);
  await TestBed.inject(Outbox).clear();
  expect(phone.files.has(OUTBOX)).toBe(false);
});

it('keeps what is on its way also where the phone cannot read what was, for good or for a moment', async () => {
  await reset();
  phone.files.set(OUTBOX, '[{"id":"1","ki');
  const keep = (id: string, name: string) =>
    TestBed.inject(Outbox).keep('taskChange', id, { name, fields: { bulletinId: Number(id) } });
  await startApp();
  await keep('1', 'Ladders');

  await startApp();
  vi.spyOn(Filesystem, 'readFile').mockRejectedValueOnce(new Error('busy'));
  await TestBed.inject(Outbox).takeLeft();
  await keep('2', 'Scaffold');
  expect(JSON.parse(phone.files.get(OUTBOX)!)).toMatchObject([{ id: '1' }, { id: '2' }]);
});

it('sends a task that finds no room on the phone', async () => {
  await reset();
  await startApp();
  phone.isFull = () => true;
  expect(await createTask()).toBe(true);
});
