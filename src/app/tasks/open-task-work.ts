import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { firstValueFrom, type Observable, timeout } from 'rxjs';
import type { FormInstance } from '../forms/engine/form';
import { FormOpening, type Opening } from '../forms/engine/form-opening';
import { FormService, isDeleted } from '../forms/engine/form-service';
import { taskIdOf } from '../forms/engine/same-work';
import { type Resource, RESOURCES_UNKNOWN } from '../library/resource';
import { ResourceActions } from '../library/resource-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { findBy } from '../store/find-by';
import type { Task } from './task';
import { TasksService } from './tasks-service';

export const findByResourceId = findBy<Resource, 'resourceId'>('resourceId');

/** Before a form opens that nobody has begun, as far as the device knows. */
const LOOK_LIMIT_MS = 3000;

/** Opens the form or the resource that a task asks to be completed. */
@Injectable({ providedIn: 'root' })
export class OpenTaskWork {
  private readonly appActions = inject(AppActions);
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly navController = inject(NavController);
  private readonly resourceActions = inject(ResourceActions);
  private readonly router = inject(Router);
  private readonly store = inject(AppStore);
  private readonly tasksService = inject(TasksService);

  /** The one that was begun for the task, or a new one. */
  async openForm(known: Task): Promise<void> {
    const opening = this.openingFor(known);
    const task = known.completedFormInstanceId || this.findHeld(known) ? known : await this.findStarted(known);
    if (this.router.url !== opening.previousPage) return;
    if (isStarted(task) && task.completedFormId) return this.openStartedForm(task, task.completedFormId);
    const { opensInitialFormId, opensFormId, workflowContainerId } = task;
    this.formOpening.openFormFromFormId(opensInitialFormId, opensFormId, workflowContainerId, opening);
  }

  openResource({ bulletinId, opensResourceId }: Task): void {
    const { networkStatus, resourceState } = this.store.getState();
    if (!networkStatus) return this.refuse('A network connection is required to load an attachment');
    if (!resourceState.resourceList) return this.refuse(RESOURCES_UNKNOWN);
    const resource = findByResourceId(resourceState.resourceList, opensResourceId ?? 0);
    if (!resource) return this.refuse('Sorry, there is no attachment', 'Unable to open');
    this.resourceActions.selectResource(resource);
    const state = { sourceId: bulletinId, sourceTypeId: Configuration.ACTION_PARENT_TYPE_ID };
    void this.navController.navigateForward('resourceDetail', { state });
  }

  private async openStartedForm(task: Task, formId: number): Promise<void> {
    const { completedFormInstanceId: id, completedFormInstanceLocalId: localId } = task;
    const { formState, networkStatus } = this.store.getState();
    const held = this.findHeld(task);
    const isFormOnDevice = formState.availableForms?.some(form => form.formId === formId);
    // the server knows nothing of local ids: under the same number it may have somebody else's form
    if (!held && !(networkStatus && id)) return this.refuse('A network connection is required to load this form');
    if (!isFormOnDevice && !networkStatus) return this.refuse('A network connection is required to load this form');
    const opening = this.openingFor(task);
    // only the form itself says whether it has begun a workflow since, in which it may have been approved
    const loaded =
      networkStatus && id ? await this.answerOf(this.formService.retrieveAndSaveFormInstanceDetail(id)) : null;
    if (this.router.url !== opening.previousPage) return;
    const { isComplete, workflowContainerId } = (loaded && !isDeleted(loaded) ? loaded : held) ?? {};
    void this.formOpening.open(
      {
        formId,
        formInstanceId: id,
        localId,
        isComplete: isComplete ?? task.formInstanceIsCompleted,
        workflowContainerId: workflowContainerId ?? task.workflowContainerId,
      },
      { ...opening, forceFormInstanceLoad: networkStatus && !!id && !loaded },
    );
  }

  /** Under the local id that the task names, there may be another form by now. */
  private findHeld(task: Task): FormInstance | undefined {
    const { bulletinId, completedFormInstanceId: id, completedFormInstanceLocalId: localId } = task;
    const { formState, offlineState } = this.store.getState();
    return [...offlineState, ...(formState.formInstances ?? [])].find(
      form =>
        (id && form.formInstanceId === id) || (localId && form.localId === localId && taskIdOf(form) === bulletinId),
    );
  }

  /** Somebody else may have begun the form since the task was loaded: theirs is gone on with. */
  private async findStarted(task: Task): Promise<Task> {
    if (!this.store.getState().networkStatus || !task.bulletinId) return task;
    const reply = await this.answerOf(this.tasksService.askForTasks(task.bulletinId).pipe(timeout(LOOK_LIMIT_MS)));
    return reply?.[0] ?? task;
  }

  private async answerOf<Reply>(reply$: Observable<Reply>): Promise<Reply | null> {
    this.appActions.showLoading();
    const reply = await firstValueFrom(reply$).catch(() => null);
    this.appActions.hideLoading();
    return reply;
  }

  /** By the link the task learns of the form that is filled in for it. */
  private openingFor({ bulletinId, parentTypeId, parentId }: Task): Opening {
    return {
      link: {
        ...(parentTypeId && parentId && { parentTypeId, parentId }),
        sourceTypeId: Configuration.ACTION_PARENT_TYPE_ID,
        sourceId: bulletinId,
      },
      previousPage: this.router.url,
    };
  }

  private refuse(message: string, header = 'Network required'): void {
    this.appActions.showAlertMessage(message, header);
  }
}

const isStarted = ({ completedFormInstanceId, completedFormInstanceLocalId }: Task): boolean =>
  !!(completedFormInstanceId || completedFormInstanceLocalId);
