import { inject, Injectable } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { WorkflowContainer } from './workflow-container';

@Injectable({ providedIn: 'root' })
export class WorkflowActions {
  private readonly store = inject(AppStore);

  workflowContainerLoaded(workflowContainer: WorkflowContainer) {
    return this.store.dispatch({ type: 'WORKFLOW_CONTAINER_LOADED', workflowContainer } as const);
  }

  workflowContainerSelectFromEpic(workflowContainer: WorkflowContainer, formInstanceId?: number, formId?: number) {
    return { type: 'WORKFLOW_CONTAINER_SELECT', workflowContainer, formInstanceId, formId } as const;
  }

  workflowContainerSelected(workflowContainerId: number) {
    return this.store.dispatch(this.workflowContainerSelectedFromEpic(workflowContainerId));
  }

  workflowContainerSelectedFromEpic(workflowContainerId: number) {
    return { type: 'WORKFLOW_CONTAINER_SELECTED', workflowContainerId } as const;
  }

  workflowContainerSelectError(errorMessage: string) {
    return { type: 'WORKFLOW_CONTAINER_SELECT_ERROR', errorMessage } as const;
  }

  retrieveAndSelectWorkflowContainer(
    workflowContainerId: number,
    formInstanceId: number | undefined,
    formId: number | undefined,
    forceReloadContainer: boolean,
  ) {
    return this.store.dispatch({
      type: 'WORKFLOW_RETRIEVE_AND_SELECT_WORKFLOW_CONTAINER',
      workflowContainerId,
      forceReloadContainer,
      formInstanceId,
      formId,
    } as const);
  }

  workflowApprovalUpdateError(errorMessage: string, errorTitle: string) {
    return this.store.dispatch({ type: 'WORKFLOW_APPROVAL_UPDATE_ERROR', errorMessage, errorTitle } as const);
  }

  workflowApprovalUpdated(workflowContainer: WorkflowContainer) {
    return this.store.dispatch({ type: 'WORKFLOW_APPROVAL_UPDATED', workflowContainer } as const);
  }
}
