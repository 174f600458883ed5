import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import { upsert } from '../store/upsert';
import type { WorkflowContainer } from './workflow-container';

export interface WorkflowContainerState {
  /** Those that the server has sent since sign-in. */
  workflowContainers: WorkflowContainer[] | null;
  selectedWorkflowContainerId: number | null;
  /** Null until one is first opened. */
  loadingWorkflowContainer: boolean | null;
}

export const workflowReducer = combineReducers({
  workflowContainers: leafReducer<WorkflowContainerState['workflowContainers']>(null, {
    WORKFLOW_APPROVAL_UPDATED: (workflowContainers, { workflowContainer }) =>
      upsert(workflowContainers, 'workflowContainerId', workflowContainer),
    WORKFLOW_CONTAINER_LOADED: (workflowContainers, { workflowContainer }) =>
      upsert(workflowContainers, 'workflowContainerId', workflowContainer),
    USER_LOGOUT: () => null,
  }),
  selectedWorkflowContainerId: leafReducer<WorkflowContainerState['selectedWorkflowContainerId']>(null, {
    WORKFLOW_RETRIEVE_AND_SELECT_WORKFLOW_CONTAINER: (_, { workflowContainerId }) => workflowContainerId,
    USER_LOGOUT: () => null,
  }),
  loadingWorkflowContainer: leafReducer<WorkflowContainerState['loadingWorkflowContainer']>(null, {
    WORKFLOW_RETRIEVE_AND_SELECT_WORKFLOW_CONTAINER: () => true,
    WORKFLOW_CONTAINER_SELECTED: () => false,
    WORKFLOW_CONTAINER_SELECT_ERROR: () => false,
    USER_LOGOUT: () => null,
  }),
});
