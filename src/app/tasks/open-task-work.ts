import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { FormOpening, type Opening } from '../forms/engine/form-opening';
import { type Resource, RESOURCES_UNKNOWN } from '../library/resource';
import { ResourceActions } from '../library/resource-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { findBy } from '../store/find-by';
import type { Task } from './task';

export const findByResourceId = findBy<Resource, 'resourceId'>('resourceId');

/** Opens the form or the resource that a task asks to be completed. */
@Injectable({ providedIn: 'root' })
export class OpenTaskWork {
  private readonly appActions = inject(AppActions);
  private readonly formOpening = inject(FormOpening);
  private readonly navController = inject(NavController);
  private readonly resourceActions = inject(ResourceActions);
  private readonly router = inject(Router);
  private readonly store = inject(AppStore);

  /** The one that was begun for the task, or a new one. */
  openForm(task: Task): void {
    const isStarted = task.completedFormInstanceId || task.completedFormInstanceLocalId;
    if (isStarted && task.completedFormId) return this.openStartedForm(task, task.completedFormId);
    const { opensInitialFormId, opensFormId, workflowContainerId } = task;
    this.formOpening.openFormFromFormId(opensInitialFormId, opensFormId, workflowContainerId, this.openingFor(task));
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

  private openStartedForm(task: Task, formId: number): void {
    const { completedFormInstanceId: id, completedFormInstanceLocalId: localId } = task;
    const { formState, networkStatus, offlineState } = this.store.getState();
    const isOnDevice = [...offlineState, ...(formState.formInstances ?? [])].some(
      instance => (id && instance.formInstanceId === id) || (localId && instance.localId === localId),
    );
    const isFormOnDevice = formState.availableForms?.some(form => form.formId === formId);
    // the server knows nothing of local ids: under the same number it may have somebody else's form
    if (!isOnDevice && !(networkStatus && id)) return this.refuse('A network connection is required to load this form');
    if (!isFormOnDevice && !networkStatus) return this.refuse('A network connection is required to load this form');
    void this.formOpening.open(
      { formId, formInstanceId: id, localId, workflowContainerId: task.workflowContainerId },
      { ...this.openingFor(task), forceFormInstanceLoad: networkStatus && !!id },
    );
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
