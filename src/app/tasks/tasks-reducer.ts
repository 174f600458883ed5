import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { upsert } from '../store/upsert';
import { findTask, type Tag, type Task, type TaskStatusEnum } from './task';

/** What the server has not taken stays for another try, also when its page was left. */
export interface UnsavedNote {
  text: string;
  /** The note that the user began with. */
  before: string;
  isSaving: boolean;
}

export interface TasksState {
  isLoadingData: boolean;
  /** Null until known. */
  tasksList: Task[] | null;
  /** Saved or loaded by themselves since the list came: all that is known while there is none. */
  singleTasks: Task[];
  /** Why the last load failed; empty when it did not. */
  errorMessage: string;
  selectedTask: Task | null;
  /** When the list or one of its tasks last came from the server, in epoch milliseconds. */
  lastUpdated: number | null;
  /** By the id of their task. */
  unsavedNotes: Record<number, UnsavedNote | null>;
  /** The same for how a task stands. */
  unsavedStatuses: Record<number, TaskStatusEnum | null>;
}

export const tasksReducer = combineReducers({
  isLoadingData: leafReducer<TasksState['isLoadingData']>(false, {
    TASKS_LOAD: () => true,
    TASKS_LOADED: () => false,
    TASKS_LOAD_ERROR: () => false,
    USER_LOGOUT: () => false,
  }),
  tasksList: leafReducer<TasksState['tasksList']>(null, {
    TASKS_LOADED: (tasksList, { tasks }) => tasks ?? tasksList,
    TASK_SAVED_OR_LOADED: (tasksList, { task }) => tasksList && withTask(tasksList, task),
    USER_LOGOUT: () => null,
  }),
  singleTasks: leafReducer<TasksState['singleTasks']>([], {
    TASKS_LOADED: (singleTasks, { tasks }) => (tasks ? [] : singleTasks),
    TASK_SAVED_OR_LOADED: (singleTasks, { task }) => withTask(singleTasks, task),
    USER_LOGOUT: () => [],
  }),
  errorMessage: leafReducer<TasksState['errorMessage']>('', {
    TASKS_LOAD: () => '',
    TASKS_LOADED: () => '',
    TASKS_LOAD_ERROR: (_, { errorMessage }) => errorMessage || 'Failed to load tasks',
    USER_LOGOUT: () => '',
  }),
  selectedTask: leafReducer<TasksState['selectedTask']>(null, {
    TASKS_SELECT_TASK: (_, { task }) => task,
    TASKS_CLEAR_SELECTION: () => null,
    USER_LOGOUT: () => null,
  }),
  lastUpdated: leafReducer<TasksState['lastUpdated']>(null, {
    TASKS_LOADED: () => Date.now(),
    TASK_SAVED_OR_LOADED: () => Date.now(),
    USER_LOGOUT: () => null,
  }),
  unsavedNotes: leafReducer<TasksState['unsavedNotes']>(
    {},
    {
      TASK_NOTE_KEPT: (notes, { note, taskId }) => ({ ...notes, [taskId]: note }),
      // only the reply was lost
      TASK_SAVED_OR_LOADED: (notes, { task: { bulletinId = 0, closedNote } }) =>
        notes[bulletinId]?.text === (closedNote ?? '') ? { ...notes, [bulletinId]: null } : notes,
      USER_LOGOUT: () => ({}),
    },
  ),
  unsavedStatuses: leafReducer<TasksState['unsavedStatuses']>(
    {},
    {
      TASK_STATUS_KEPT: (statuses, { status, taskId }) => ({ ...statuses, [taskId]: status }),
      USER_LOGOUT: () => ({}),
    },
  ),
});

export const knownTasks = ({ tasksState: { singleTasks, tasksList } }: { tasksState: TasksState }): Task[] =>
  tasksList ?? singleTasks;

function withTask(tasks: Task[], task: Task): Task[] {
  const isNews = (task.bulletinId ?? 0) > 0 && findTask(tasks, task.bulletinId) !== task;
  return isNews ? upsert(tasks, 'bulletinId', task) : tasks;
}

export interface TagState {
  tags: Tag[] | null;
}

export const tagReducer = combineReducers({
  tags: leafReducer<TagState['tags']>(null, {}),
});
