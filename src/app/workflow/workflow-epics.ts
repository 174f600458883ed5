import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { catchError, EMPTY, ignoreElements, map, mergeMap, of, switchMap } from 'rxjs';
import { FormOpening } from '../forms/engine/form-opening';
import { OfflineServiceProvider } from '../services/offline-service';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { findBy } from '../store/find-by';
import { WorkflowActions } from './workflow-actions';
import type { WorkflowContainer } from './workflow-container';
import { reviewOf, waitsForDecision } from './workflow-review-state';
import { WorkflowService } from './workflow-service';

const findContainer = findBy<WorkflowContainer, 'workflowContainerId'>('workflowContainerId');

/** Opens a workflow from a list: for its approver, the form to decide about; for everybody else, the whole of it. */
@Injectable({ providedIn: 'root' })
export class WorkflowEpics {
  private readonly appActions = inject(AppActions);
  private readonly formOpening = inject(FormOpening);
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);
  private readonly workflowService = inject(WorkflowService);

  readonly retrieveAndSelectWorkflowContainer: Epic = action$ =>
    action$.pipe(
      actionsOfType('WORKFLOW_RETRIEVE_AND_SELECT_WORKFLOW_CONTAINER'),
      switchMap(({ workflowContainerId: id, forceReloadContainer, formInstanceId, formId }) => {
        const { currentPage, networkStatus, workflowContainerState } = this.store.getState();
        if (!networkStatus) {
          void this.offlineService.presentOfflineAlert('You must be online to use workflows.');
          return of(this.workflowActions.workflowContainerSelectError("Offline, can't fetch workflows"));
        }
        this.appActions.showLoading();
        const select = (container: WorkflowContainer) =>
          this.workflowActions.workflowContainerSelectFromEpic(container, formInstanceId, formId);
        const held = forceReloadContainer ? undefined : findContainer(workflowContainerState.workflowContainers, id);
        if (held) return of(select(held));
        return this.workflowService.getWorkflowContainerById(id).pipe(
          map(container => {
            // after a long wait, the user may be at work elsewhere
            if (this.store.getState().currentPage !== currentPage) return this.refuse('Another page was opened');
            if (container) return select(container);
            const reason = `No workflow could be loaded for workflowContainerId${id}`;
            return this.reportFailure(reason, 'This workflow does not exist any more.');
          }),
          catchError((error: Error) =>
            of(
              this.reportFailure(
                error.message || 'there was an error loading workflow container',
                'This workflow could not be loaded. Please try again.',
              ),
            ),
          ),
        );
      }),
    );

  readonly selectWorkflowContainer: Epic = action$ =>
    action$.pipe(
      actionsOfType('WORKFLOW_CONTAINER_SELECT'),
      map(({ workflowContainer, formInstanceId, formId }) => {
        const { workflowContainerId } = workflowContainer;
        const state = reviewOf(workflowContainer, formInstanceId, this.store.getState().userState.user);
        const navigation = { state };
        const opened =
          waitsForDecision(state) && formId && formInstanceId
            ? this.formOpening.open(
                { formId, formInstanceId, workflowContainerId },
                // the answers may have been corrected since somebody last read them here
                { forceFormInstanceLoad: true, page: 'workflow-review', navigation },
              )
            : this.navController.navigateForward('workflow-container', navigation);
        void this.endWaitUnless(opened);
        return this.workflowActions.workflowContainerSelectedFromEpic(workflowContainerId);
      }),
    );

  /** One that was signed without a network may have begun a workflow by going up. Saved Forms says whether it has been sent on. */
  readonly learnOfUploadedForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_UPDATE_FORM_INSTANCE'),
      mergeMap(({ formInstance: { isComplete, workflowContainerId } }) =>
        isComplete && workflowContainerId
          ? this.workflowService.askForWorkflowContainer(workflowContainerId).pipe(catchError(() => EMPTY))
          : EMPTY,
      ),
      ignoreElements(),
    );

  /** The page ends the loading overlay; after a second tap there is none to come. */
  private async endWaitUnless(opened: Promise<boolean>): Promise<void> {
    if (!(await opened)) this.appActions.hideLoading();
  }

  private reportFailure(reason: string, message: string) {
    const refusal = this.refuse(reason);
    this.appActions.showAlertMessage(message);
    return refusal;
  }

  private refuse(reason: string) {
    this.appActions.hideLoading();
    return this.workflowActions.workflowContainerSelectError(reason);
  }
}
