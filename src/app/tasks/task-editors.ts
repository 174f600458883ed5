import { inject, Injectable } from '@angular/core';
import type { BulletinCreation } from '../forms/engine/form';
import { Modals } from '../services/modals';
import { OfflineServiceProvider } from '../services/offline-service';
import { Outbox, type Parcel } from '../services/outbox';
import { LocalSettingsService } from '../settings/local-settings-service';
import type { Task } from './task';
import { TasksActions } from './tasks-actions';

const loadOnePageEditor = async () => (await import('./add-simplified-task.component')).AddSimplifiedTaskComponent;
const loadGuidedEditor = async () => (await import('./add-edit-task.component')).AddEditTaskComponent;

/** Opens the editors of tasks and of corrective actions. */
@Injectable({ providedIn: 'root' })
export class TaskEditors {
  private readonly localSettings = inject(LocalSettingsService);
  private readonly modals = inject(Modals);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly outbox = inject(Outbox);
  private readonly tasksActions = inject(TasksActions);

  /** Not sent before the app was closed: the next new task begins with the last of them. */
  readonly unsent: Parcel<'task'>[] = [];

  /** Fetches the editors ahead of need. What cannot be had now is fetched when it is opened. */
  async prepare(): Promise<void> {
    await Promise.allSettled([loadOnePageEditor(), loadGuidedEditor()]);
  }

  /** Makes a task, perhaps about an item of equipment, or changes one. True when something was saved. */
  async openAddEditTaskPage(
    task?: Task | null,
    selectedEquipmentId?: number | null,
    openedAsStaffId?: number | null,
  ): Promise<boolean> {
    const isOffline = await this.offlineService.alertWhenOffline(
      'You cannot create or edit tasks while offline. Please check your internet connection and try again.',
    );
    if (isOffline) return false;
    const isNew = !task?.bulletinId;
    const unsent = isNew && !selectedEquipmentId ? this.takeUnsent() : undefined;
    const { data: isSaved = false } =
      isNew && (await this.localSettings.getSimplifiedTaskCreationEnabled())
        ? await this.modals.open<boolean>('Add task', loadOnePageEditor, { selectedEquipmentId, unsent })
        : await this.modals.open<boolean>(isNew ? 'Create Task' : 'Edit Task', loadGuidedEditor, {
            task,
            selectedEquipmentId,
            openedAsStaffId,
            unsent,
          });
    if (isSaved) this.tasksActions.loadTasks();
    return isSaved;
  }

  private takeUnsent(): Parcel<'task'> | undefined {
    const unsent = this.unsent.pop();
    // a sign-out has taken it away
    return unsent && this.outbox.find(unsent);
  }

  /** Prepares the task that the server makes when the form is saved. Undefined when the user leaves it as it was. */
  async editCorrectiveAction(
    existingBulletinCreation: BulletinCreation | null | undefined,
    seedMessage = '',
  ): Promise<BulletinCreation | undefined> {
    const props = { formCorrectiveActionMode: true, existingBulletinCreation, seedMessage };
    const { data } = await this.modals.open<BulletinCreation | false>('Corrective action', loadOnePageEditor, props);
    return data || undefined;
  }
}
