import { inject, Injectable } from '@angular/core';
import { catchError, map, type Observable, switchMap, tap, timeout } from 'rxjs';
import { BulletinActions } from '../bulletins/bulletin-actions';
import type { ApprovalStatus } from '../library/resource';
import { NetworkService } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import * as records from '../services/records';
import { ServerOrDevice } from '../services/server-or-device';
import { inShape } from '../services/shape';
import { storedShapes } from '../services/stored-values';
import { AppStore } from '../store/app-store';
import { upsert } from '../store/upsert';
import { whileSignedIn } from '../store/while-signed-in';
import { WorkflowActions } from './workflow-actions';
import { type ApprovalTask, type WorkflowContainer, WorkflowContainerStates } from './workflow-container';

const LOAD_LIMIT_MS = 20_000;
/** The record stays closed to other changes for as long. */
const CHANGE_LIMIT_MS = 60_000;

/** Sets up approvals, loads them, and tells the server what was decided. */
@Injectable({ providedIn: 'root' })
export class WorkflowService {
  private readonly bulletinActions = inject(BulletinActions);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly serverOrDevice = inject(ServerOrDevice);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);

  /** Sets from when and for how long a new workflow runs; a duration of -1 never ends. */
  updateWorkflowContainer(
    workflowContainerId: number,
    startDate: number,
    duration: number,
    durationUnits: string | undefined,
    additionalApproverIds: number[] | null,
    initiatingFormInstanceId: number,
  ): Observable<WorkflowContainer | null> {
    return this.post<unknown>('/api/workflowContainer?includeChildren=true', {
      organisationId: this.store.getState().userState.user?.organisationId,
      workflowContainerId,
      startDate,
      duration,
      durationUnits,
      additionalApproverIds,
      whenLastUpdated: Date.now(),
      initiatingFormInstanceId,
    }).pipe(
      whileSignedIn(this.store),
      switchMap(async reply => (reply ? inShape(records.workflowContainer, reply, 'the updated workflow') : null)),
      tap(container => {
        if (container) this.workflowActions.workflowApprovalUpdated(container);
      }),
    );
  }

  /** The device's copy when there is no news from the server; null when there is no such workflow. */
  getWorkflowContainerById(workflowContainerId: number): Observable<WorkflowContainer | null> {
    const organisationId = this.store.getState().userState.user?.organisationId;
    const path = `/api/workflowContainer?id=${workflowContainerId}&organisationId=${organisationId}`;
    const terms = { limit: LOAD_LIMIT_MS, copyAfter: 'any' } as const;
    return this.serverOrDevice.ask(path, storedShapes.workflowContainers, terms).pipe(
      whileSignedIn(this.store),
      switchMap(async containers => {
        if (!containers) return this.findOnDevice(workflowContainerId);
        const container = containers[0] ?? null;
        if (container) {
          this.workflowActions.workflowContainerLoaded(container);
          void this.keepOnDevice(container);
        }
        return container;
      }),
    );
  }

  approveWorkflow(
    approve: boolean,
    approvalTaskId: number,
    comments: string | undefined,
    internalApproverId: number,
    approverName: string,
  ): Observable<ApprovalTask | null> {
    return this.post('/api/approvalTasks/approve', {
      id: approvalTaskId,
      internalApproverId,
      externalApproverId: null,
      approvalStatus: (approve ? 'Approved' : 'Rejected') satisfies ApprovalStatus,
      comments,
      approverName,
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
    return this.post('/api/workflowContainer/status', body).pipe(
      catchError((error: unknown) =>
        this.getWorkflowContainerById(workflowContainerId).pipe(
          map(container => {
            // only the reply was lost
            if (container?.currentState === currentState) return container;
            throw error;
          }),
        ),
      ),
    );
  }

  private async findOnDevice(id: number): Promise<WorkflowContainer | null> {
    const containers = await this.offlineService.getWorkflowContainers();
    return containers?.find(({ workflowContainerId }) => workflowContainerId === id) ?? null;
  }

  private async keepOnDevice(container: WorkflowContainer): Promise<void> {
    const kept = await this.offlineService.getWorkflowContainers();
    void this.offlineService.saveWorkflowContainers(upsert(kept, 'workflowContainerId', container));
  }

  private post<Reply>(path: string, body: unknown): Observable<Reply | null> {
    const renewLists = () => {
      const { networkStatus, organisationState } = this.store.getState();
      if (networkStatus) this.bulletinActions.loadBulletins(organisationState?.organisationId ?? 0, 0);
    };
    return this.networkService.post<Reply>(this.networkService.serverUrl + path, body).pipe(
      timeout(CHANGE_LIMIT_MS),
      // what they say of the workflow is out of date now, perhaps also when no reply has come
      tap({ next: renewLists, error: renewLists }),
    );
  }
}
