import { inject, Injectable } from '@angular/core';
import { catchError, map, type Observable, switchMap, tap, timeout } from 'rxjs';
import { BulletinActions } from '../bulletins/bulletin-actions';
import type { ApprovalStatus } from '../library/resource';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { isRefusal } from '../services/saving';
import { ServerOrDevice } from '../services/server-or-device';
import { inShape } from '../services/shape';
import { storedShapes } from '../services/stored-values';
import { Turns } from '../services/turns';
import { AppStore } from '../store/app-store';
import { upsert } from '../store/upsert';
import { whileSignedIn } from '../store/while-signed-in';
import { approvalsOf } from './approvals';
import { WorkflowActions } from './workflow-actions';
import {
  type ApprovalTask,
  WorkflowChildDetailsStates,
  type WorkflowContainer,
  WorkflowContainerStates,
} from './workflow-container';

const LOAD_LIMIT_MS = 20_000;
/** Nobody guesses what the server has while it may still say so. */
const LOOK_LIMIT_MS = 60_000;
/** The record stays closed to other changes for as long. */
const CHANGE_LIMIT_MS = 60_000;

/** A change that the server may have made: no reply came, and nothing else tells. */
export class UnknownOutcome extends Error {}

/** Sets up approvals, loads them, and tells the server what was decided. */
@Injectable({ providedIn: 'root' })
export class WorkflowService {
  private readonly bulletinActions = inject(BulletinActions);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);

  private readonly turns = new Turns();

  /** Sets from when and for how long a new workflow runs; a duration of -1 never ends. */
  updateWorkflowContainer(
    workflowContainerId: number,
    startDate: number,
    duration: number,
    durationUnits: string | undefined,
    additionalApproverIds: number[] | null,
    initiatingFormInstanceId: number,
  ): Observable<WorkflowContainer | null> {
    const settings = {
      organisationId: this.store.getState().userState.user?.organisationId,
      workflowContainerId,
      startDate,
      duration,
      durationUnits,
      additionalApproverIds,
      whenLastUpdated: Date.now(),
      initiatingFormInstanceId,
    };
    const findChange = (container: WorkflowContainer): unknown => {
      const form = container.childDetails.find(({ formInstanceId }) => formInstanceId === initiatingFormInstanceId);
      const isSetUp = form?.status !== WorkflowChildDetailsStates.NEW && Number(container.startDate) === startDate;
      return isSetUp ? container : undefined;
    };
    const path = '/api/workflowContainer?includeChildren=true';
    return this.change(path, settings, workflowContainerId, findChange).pipe(
      whileSignedIn(this.store),
      switchMap(async reply => (reply ? inShape(records.workflowContainer, reply, 'the updated workflow') : null)),
      tap(container => {
        if (!container) return;
        this.workflowActions.workflowApprovalUpdated(container);
        void this.keepOnDevice(container);
      }),
    );
  }

  /** With the device's copy where the server does not say how it stands. */
  getWorkflowContainerById(workflowContainerId: number): Observable<WorkflowContainer | null> {
    return this.askForWorkflowContainer(workflowContainerId, LOAD_LIMIT_MS).pipe(
      catchError(async (noNews: unknown) => {
        const copy = await this.findOnDevice(workflowContainerId);
        if (!copy) throw noNews;
        return copy;
      }),
    );
  }

  /** As the server has it now, null when there is no such workflow; fails when the server does not say. */
  askForWorkflowContainer(workflowContainerId: number, limit = LOOK_LIMIT_MS): Observable<WorkflowContainer | null> {
    const organisationId = this.store.getState().userState.user?.organisationId;
    const path = `/api/workflowContainer?id=${workflowContainerId}&organisationId=${organisationId}`;
    return this.serverOrDevice.ask(path, storedShapes.workflowContainers, { limit, copyAfter: 'any' }).pipe(
      whileSignedIn(this.store),
      map(containers => {
        if (!containers) throw new Error('The server does not say how the workflow stands');
        const container = containers[0] ?? null;
        if (container) {
          this.workflowActions.workflowContainerLoaded(container);
          void this.keepOnDevice(container);
        }
        return container;
      }),
    );
  }

  /** What the server told when it refused a change: somebody else may have been faster. */
  latest(read: WorkflowContainer): WorkflowContainer {
    const { workflowContainers } = this.store.getState().workflowContainerState;
    return workflowContainers?.find(held => held.workflowContainerId === read.workflowContainerId) ?? read;
  }

  /** `read` is the workflow as the approver has it before them. */
  approveWorkflow(
    approve: boolean,
    approvalTaskId: number,
    comments: string | undefined,
    internalApproverId: number,
    approverName: string,
    read: WorkflowContainer,
  ): Observable<ApprovalTask | null> {
    const approvalStatus = (approve ? 'Approved' : 'Rejected') satisfies ApprovalStatus;
    const body = {
      id: approvalTaskId,
      internalApproverId,
      externalApproverId: null,
      approvalStatus,
      comments,
      approverName,
    };
    const findTask = ({ childApprovalTasks }: WorkflowContainer) =>
      childApprovalTasks.find(task => task.approvalTaskId === approvalTaskId);
    return this.change('/api/approvalTasks/approve', body, read.workflowContainerId, container => {
      const task = findTask(container);
      const decisions = approvalsOf(task);
      const last = decisions.at(-1);
      const isNew = decisions.length > approvalsOf(findTask(read)).length;
      return isNew && last?.approverName === approverName && last.approvalStatus === approvalStatus ? task : undefined;
    });
  }

  voidOrCloseWorkflowContainer(
    workflowContainerId: number,
    organisationId: number,
    isVoid: boolean,
    reason: string,
    userId: number,
  ): Observable<unknown> {
    const currentState = isVoid ? WorkflowContainerStates.VOID : WorkflowContainerStates.CLOSED;
    const body = { workflowContainerId, organisationId, currentState, reason, userId };
    return this.change('/api/workflowContainer/status', body, workflowContainerId, container =>
      container.currentState === currentState ? container : undefined,
    );
  }

  /** When no reply comes, the workflow itself shows whether it was changed. */
  private change<Reply>(
    path: string,
    body: unknown,
    workflowContainerId: number,
    findChange: (container: WorkflowContainer) => Reply | undefined,
  ): Observable<Reply | null> {
    return this.post<Reply>(path, body).pipe(
      catchError((error: unknown) =>
        this.askForWorkflowContainer(workflowContainerId).pipe(
          catchError(() => {
            throw isRefusal(error) ? error : new UnknownOutcome();
          }),
          map(container => {
            const changed = container && findChange(container);
            if (!changed) throw error;
            return changed;
          }),
        ),
      ),
    );
  }

  private async findOnDevice(id: number): Promise<WorkflowContainer | null> {
    const containers = await this.offlineService.getWorkflowContainers();
    return containers?.find(({ workflowContainerId }) => workflowContainerId === id) ?? null;
  }

  /** One after the other, since several may arrive at once. */
  private keepOnDevice(container: WorkflowContainer): Promise<void> {
    return this.turns.take(async () => {
      const kept = await this.offlineService.getWorkflowContainers();
      void this.offlineService.saveWorkflowContainers(upsert(kept, 'workflowContainerId', container));
    });
  }

  private post<Reply>(path: string, body: unknown): Observable<Reply | null> {
    const renewLists = () => {
      const { networkStatus, organisationState } = this.store.getState();
      if (networkStatus) this.bulletinActions.loadBulletins(organisationState?.organisationId ?? 0, 0, true);
    };
    return this.networkService.post<Reply>(this.networkService.serverUrl + path, body).pipe(
      timeout(CHANGE_LIMIT_MS),
      // what they say of the workflow is out of date now, perhaps also when no reply has come
      tap({ next: renewLists, error: renewLists }),
    );
  }
}
