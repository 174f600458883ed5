/*
 * Runs `TaskSaving` against a small server held in memory, to prove that repeated tries neither
 * double a task nor its files. The fake services change `tasks` first and decide about the reply
 * afterwards, so a lost reply still leaves its work done on the server. Each request is noted in
 * `sent` and each message to the user in `told`, and the tests compare both after every save. A
 * test sets `lostReplies`, `isSilent` or `failingUpload` right before the save that is to suffer
 * from it.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { defer, of, throwError } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import type { Staff } from '../people/staff';
import { AttachmentService } from '../services/attachment-service';
import { FileService } from '../services/file-service';
import { PopUpService } from '../services/pop-up-service';
import { AttachmentUtil } from '../ui/attachment-util';
import { transformAssignmentsToDisplay } from './assignees';
import { TagService } from './tag-service';
import type { Tag, Task, TaskAssignment } from './task';
import { change, createTaskForm, startTask, toMoment } from './task-form';
import { TaskSaving } from './task-saving';
import { TasksActions } from './tasks-actions';
import { TasksService } from './tasks-service';

/**
 * Status 0 is what Angular reports when a request got no response at all, as opposed to an error
 * the server answered with.
 */
const noReply = () => throwError(() => new HttpErrorResponse({ status: 0 }));
const staffList = [5, 6, 7].map(staffId => ({ staffId, firstName: `S${staffId}` })) as Staff[];
const display = (assignments?: TaskAssignment[] | null) => transformAssignmentsToDisplay(assignments, staffList);

/**
 * Made anew for each test, since it remembers the task's id, its tries and whether a split is due
 * from one save to the next.
 */
let saving: TaskSaving;
/** Everything that went to the server, and what users were told. */
let sent: unknown[];
let told: string[];
/** What the server has, how many of its next replies get lost on the way, and whether it is silent after that. */
let tasks: Task[];
let lostReplies: number;
let isSilent: boolean;
let failingUpload: string | undefined;

beforeEach(() => {
  [sent, told, lostReplies, isSilent, failingUpload] = [[], [], 0, false, undefined];
  tasks = [{ bulletinId: 1, message: 'Oil', createdByUserId: 9 }];
  // Counts down with each call and loses the reply while the count was above 0; with 1, the first
  // reply is lost and the second arrives. Going below 0 does no harm.
  const reply = <Value>(value: Value) => (lostReplies-- > 0 ? noReply() : of(value));
  const tasksService = {
    // as a request does, it goes out whenever somebody subscribes
    saveTask: (task: Task) =>
      defer(() => {
        sent.push(task);
        // An unknown or absent id makes a new task. With one task on the server, the new one gets
        // 100 + 1 = 101.
        const held = tasks.find(({ bulletinId }) => bulletinId === task.bulletinId) ?? {
          bulletinId: 100 + tasks.length,
          createdByUserId: 9,
        };
        // The saved task moves to the end, where the next line picks it up. Fields that the
        // request leaves out keep the server's value, and the id comes last so that nothing
        // overrides it.
        tasks = [...tasks.filter(other => other !== held), { ...held, ...task, bulletinId: held.bulletinId }];
        return reply(tasks.at(-1)!);
      }),
    // Without an id it answers with all tasks. Silence affects these questions only; saves depend
    // on `lostReplies`.
    askForTasks: (id?: number) =>
      isSilent ? noReply() : of(id ? tasks.filter(({ bulletinId }) => bulletinId === id) : tasks),
    // Noted when called, not when subscribed to, unlike `saveTask`.
    splitTrainingTask: (id: number) => (sent.push(`split ${id}`), reply(true)),
  };
  const attachmentService = {
    createAttachmentsFromFiles: (files: { filepath: string }[], taskId: number) => {
      sent.push(files.map(({ filepath }) => filepath));
      const attachments = files.map(({ filepath }, index) => ({ attachmentId: index + 1, fileName: filepath }));
      // Attached before the reply is decided on, so after a lost reply the task has its files all
      // the same.
      Object.assign(
        tasks.find(({ bulletinId }) => bulletinId === taskId)!,
        { attachments },
      );
      return reply(attachments);
    },
    // Does not go through `reply`, so it never uses up one of the `lostReplies`.
    createResourceReferences: () => (sent.push('resource'), of(null)),
  };
  // Looks at the first picture of the call only, and notes the attempt before it may fail; null
  // stands for a failed upload.
  const uploadFilesStandalone = async ([{ originalFileName: name }]: { originalFileName: string }[]) => {
    sent.push(`upload ${name}`);
    return name === failingUpload ? null : [{ filepath: name }];
  };
  // The task actions do nothing here, so the store's list stays as set below, whatever gets saved.
  // `createNewOnes` returns the tags as they are, which is why the tests use tags that already
  // have ids.
  TestBed.configureTestingModule({
    providers: [
      TaskSaving,
      { provide: TasksService, useValue: tasksService },
      { provide: TasksActions, useValue: { loadTasks: () => undefined, taskSavedOrLoadedDispatch: () => undefined } },
      { provide: TagService, useValue: { createNewOnes: async (tags: Tag[]) => tags } },
      { provide: AttachmentService, useValue: attachmentService },
      { provide: FileService, useValue: { uploadFilesStandalone } },
      { provide: AttachmentUtil, useValue: { showErrorPopup: (message: string) => told.push(message) } },
      { provide: PopUpService, useValue: { showLoading: async () => '', dismiss: async () => true } },
    ],
  });
  // User 9 is also the creator of every task the fake server makes, which `TaskSaving` requires of
  // a task it takes for its own. The list knows bulletin 1 only.
  holdState({
    networkStatus: true,
    tasksState: { tasksList: [...tasks] },
    staffState: { staffList },
    userState: { user: { userId: 9, staffId: 5, organisationId: 11 } },
  });
  saving = TestBed.inject(TaskSaving);
});

/**
 * Does what opening the editor does: the service and the form start from the same assignments,
 * because a save compares the two to tell who is new and who has gone.
 */
function edit(task: Task) {
  const assignments = display(task.assignments);
  saving.start(task, assignments);
  return createTaskForm(task, assignments, false);
}

const tag = (tagId: number): Tag => ({ tagId, name: `T${tagId}` });
const picture = (originalFileName: string) =>
  ({ displayUrl: '', content: { type: 'uri', value: '' }, sourceType: 'camera', originalFileName }) as const;

// Bulletin 1 has nearly the same name and the same creator, but was known before; taking it for
// the lost task would rename the wrong one.
it('makes one task, though its reply was lost and the user has given it another name since', async () => {
  const form = edit(startTask());
  const { message } = form.controls.taskDetails.controls;
  change(message, 'Oil ');
  // The save makes task 101 but its reply is lost, and the silence keeps the app from finding that
  // out by asking.
  [lostReplies, isSilent] = [1, true];
  // the second tap comes too soon
  expect(await Promise.all([saving.save(form), saving.save(form)])).toEqual([false, false]);
  // One message for two calls: the second returned false at `isSaving`, before it did anything.
  expect(told).toEqual(['The server has not answered. Please try again: nothing will be saved twice.']);
  isSilent = false;
  change(message, 'Oil and filter');
  expect(await saving.save(form)).toBe(true);
  // The second try found 101 under the name it was sent with, and then changed it instead of
  // making 102.
  expect(tasks).toMatchObject([{ message: 'Oil' }, { bulletinId: 101, message: 'Oil and filter' }]);
});

it('gives a task its pictures once, whichever step failed', async () => {
  const form = edit({ ...startTask(31), taskType: 'Training' });
  const { uploads, resourceReferences } = form.controls.supportingFiles.controls;
  change(form.controls.taskDetails.controls.message, 'Ladders');
  change(uploads, ['a', 'b', 'c'].map(picture));
  change(resourceReferences, [{ resourceId: 3, parentTypeId: 8, parentId: 0 }]);
  failingUpload = 'b';
  expect(await saving.save(form)).toBe(false);
  // `splice(0)` empties the log as it returns it, so the next check sees later requests only.
  // After "b" failed, "c" was not tried, nothing was attached and no split was sent, but the
  // resource went through.
  expect(sent.splice(0)).toMatchObject([{ message: 'Ladders', parentId: 31 }, 'upload a', 'upload b', 'resource']);
  expect(told).toEqual(['There was an error while uploading the selected images.']);

  // the server has them all by then; until it is split, whoever has done the training first has done it for all
  failingUpload = undefined;
  // One is spent on attaching the pictures, the other on the split.
  lostReplies = 2;
  told = [];
  expect(await saving.save(form)).toBe(false);
  // The task itself is not sent again, as nothing in its own groups is dirty, and "a" keeps its
  // earlier upload. The attached files are complete although "a" came from the first try.
  expect(sent.splice(0)).toEqual(['upload b', 'upload c', ['a', 'b', 'c'], 'split 101']);
  expect(told).toEqual([expect.stringContaining('still one task for everybody')]);
  expect(await saving.save(form)).toBe(true);
  expect(sent).toEqual(['split 101']);
});

it('sends what was changed, and of the people who is new, who stays and who goes', async () => {
  // Times of day are minutes: 17 * 60 + 30 = 1050 is half past five.
  const whenDue = toMoment(Date.now(), 17 * 60 + 30);
  const assignments = [5, 6].map(parentId => ({ assignmentId: parentId * 10, parentTypeId: 7, parentId }));
  const task: Task = { bulletinId: 1, message: 'Oil', taskType: 'Maintenance', priority: 'Low', whenDue, assignments };
  // somebody else has put it off since the editor was opened, and marked it
  tasks = [{ ...task, whenDue: whenDue + 1, tagItems: [tag(3)] }];
  // on a shared tablet, somebody else than the signed-in user
  const editor = { lastModifiedByUserId: 9, lastModifiedByStaffId: 6 };
  // The whole request, compared with `toEqual`: neither tags nor people, as they were not changed.
  // The due date is the server's, since neither date nor time is dirty in the form.
  const changed = { bulletinId: 1, type: 'ManualMobile', ...editor, description: 'Twice', whenDue: whenDue + 1 };
  // Takes precedence over the signed-in user's staff id, which is 5.
  saving.openedAsStaffId = 6;
  const form = edit(task);
  // somebody else may have changed by now what was only looked at
  form.markAllAsTouched();
  change(form.controls.taskDetails.controls.description, 'Twice');
  expect(await saving.save(form)).toBe(true);
  expect(sent.splice(0)).toEqual([changed]);

  // Opened once more from the old task, so the form knows neither the later due date nor tag 3,
  // both of which the server has.
  const other = edit(task);
  const { assignments: people, dueTime } = other.controls.whenWho.controls;
  // The same value as before, but now dirty, so the user's `whenDue` goes out instead of the
  // server's `whenDue + 1`.
  change(dueTime, 17 * 60 + 30);
  // Staff 6 stays, 7 is new and 5 is left out, which a save has to send as a deletion.
  change(people, [people.value[1], ...display([{ parentTypeId: 7, parentId: 7 }])]);
  change(other.controls.taskDetails.controls.tags, [tag(4)]);
  expect(await saving.save(other)).toBe(true);
  // Tags opened [], edited [4] and held by the server [3] merge to "3|4", so the other person's
  // tag survives.
  expect(sent).toMatchObject([
    {
      whenDue,
      tags: '3|4',
      assignees: [
        { parentId: 7 },
        { parentId: 6, assignmentId: 60 },
        { parentId: 5, assignmentId: 50, whenDeleted: expect.any(Number), deletedByUserId: 9 },
      ],
    },
  ]);
});
