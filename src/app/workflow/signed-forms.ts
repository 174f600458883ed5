import { computed, inject, Injectable, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { filter, first, firstValueFrom, from, map, mergeMap, timeout, toArray } from 'rxjs';
import { signedOn } from '../forms/engine/audit-entry';
import type { FormAndInstance, FormInstance, Sparse } from '../forms/engine/form';
import { findInstance, type Identity } from '../forms/engine/instance-identity';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { replyUnless } from '../store/while-signed-in';
import { accessTo } from './child-access';
import {
  childOf,
  isLockedIn,
  isUnsentIn,
  type WorkflowChildDetail,
  WorkflowChildDetailsStates,
  type WorkflowContainer,
} from './workflow-container';
import { WorkflowService } from './workflow-service';

const UPLOAD_PATIENCE_MS = 10_000;
/** A browser sends few requests at a time, and each has its own time limit. */
const LOOKS_AT_A_TIME = 5;

export type SignedForm = Sparse<
  Pick<FormInstance, 'formInstanceId' | 'isComplete' | 'whenLastModifiedInMobile' | 'workflowContainerId'>
>;

/** What has become of a form since it was signed: it may wait to be approved, or be approved by now. */
@Injectable({ providedIn: 'root' })
export class SignedForms {
  private readonly appActions = inject(AppActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);
  private readonly workflowService = inject(WorkflowService);

  /** The declined form that was opened last, by somebody who has only an action on it. */
  private helpedForm?: number | null;

  /** As the device has known them since an earlier run of the app. */
  private readonly copies = signal<WorkflowContainer[]>([]);
  private readonly loaded = this.store.selectSignal(state => state.workflowContainerState.workflowContainers);
  private readonly known = computed(() => {
    const containers = [...this.copies(), ...(this.loaded() ?? [])];
    return new Map(containers.map(container => [container.workflowContainerId, container]));
  });

  /** Whether nobody has been asked to approve it, as far as is known here once the copies have been read. */
  isUnsent(form: SignedForm): boolean {
    const container = this.known().get(form.workflowContainerId ?? 0);
    return !!container && isUnsentIn(container, form);
  }

  async readCopies(): Promise<void> {
    this.copies.set((await this.offlineService.getWorkflowContainers()) ?? []);
  }

  /** Also those that were signed here, and of whose workflow the device has learned nothing before the app was closed. */
  async findUnsent(): Promise<SignedForm[]> {
    const [held] = await Promise.all([this.offlineService.getInstances(), this.readCopies()]);
    const { deviceDetails } = this.store.getState();
    const known = this.known();
    const isUnheardOf = (form: FormInstance) =>
      form.isComplete && form.workflowContainerId && !known.has(form.workflowContainerId);
    return [
      ...[...known].flatMap(([workflowContainerId, container]) =>
        container.childDetails
          .map(({ formInstanceId }) => ({
            ...findInstance(held, { formInstanceId }),
            formInstanceId,
            workflowContainerId,
          }))
          .filter(form => isUnsentIn(container, form)),
      ),
      ...(held ?? []).filter(form => isUnheardOf(form) && signedOn(form) === deviceDetails?.deviceId),
    ];
  }

  /**
   * Whether it may only be read, as one may of which neither the server nor the device can tell. A declined one is
   * corrected by those who have it to do, and by whoever has a corrective action on it.
   */
  isLocked(form: SignedForm, isForAction = false): Promise<boolean> {
    this.helpedForm = undefined;
    return this.isLockedUnless(form, (declined, container) => {
      const { staffState, userState } = this.store.getState();
      const { user, userFeatures } = userState;
      const isToCorrect = accessTo(declined, container, user, userFeatures, staffState.staffList) === 'fill in';
      if (isForAction && !isToCorrect) this.helpedForm = form.formInstanceId;
      return isForAction || isToCorrect;
    });
  }

  /**
   * Whether others correct the open form and sign it for approval: what the user has done there is saved, and their
   * signature would take the decline away. Where food is handled, answers need that signature.
   */
  isOnlyHelped({ formInstanceId, questionsAndAnswers }: FormAndInstance): boolean {
    const isKept = Capacitor.isNativePlatform() || !questionsAndAnswers.some(({ isDirty }) => isDirty);
    const isHelped = !!formInstanceId && formInstanceId === this.helpedForm;
    return isHelped && isKept && editionOf(this.store.getState()) === 'kelvo';
  }

  /** Whether nobody may change the server's record any more; fails where the server does not tell. */
  async isClosed(
    { formInstanceId, isComplete, workflowContainerId }: SignedForm,
    signal: AbortSignal,
    limit: number,
  ): Promise<boolean> {
    if (!isComplete || !workflowContainerId) return false;
    const container$ = this.workflowService.askForWorkflowContainer(workflowContainerId, limit);
    const container = await replyUnless(signal, container$);
    return !!container && isLockedIn(container, formInstanceId);
  }

  /** Those that nobody changes along with others. */
  findLocked<Signed extends SignedForm>(forms: readonly Signed[]): Promise<Signed[]> {
    const looks$ = from(forms).pipe(
      mergeMap(async form => ({ form, isLocked: await this.isLockedUnless(form, () => false) }), LOOKS_AT_A_TIME),
      filter(({ isLocked }) => isLocked),
      map(({ form }) => form),
      toArray(),
    );
    return firstValueFrom(looks$);
  }

  private async isLockedUnless(
    { formInstanceId, isComplete, workflowContainerId }: SignedForm,
    mayCorrect: (declined: WorkflowChildDetail, container: WorkflowContainer) => boolean,
  ): Promise<boolean> {
    if (!isComplete || !workflowContainerId) return false;
    const container$ = this.workflowService.getWorkflowContainerById(workflowContainerId);
    const container = await firstValueFrom(container$).catch(() => null);
    if (!container || isLockedIn(container, formInstanceId)) return true;
    const child = childOf(container, formInstanceId);
    return child?.status === WorkflowChildDetailsStates.DECLINED && !mayCorrect(child, container);
  }

  /** The record that waits here, signed without a network, of a form that somebody has yet to be asked to approve. */
  findToSend(signed: Identity): FormInstance | undefined {
    const { formState, networkStatus, offlineState } = this.store.getState();
    const waiting = networkStatus ? findInstance(offlineState, signed) : undefined;
    const form = formState.availableForms?.find(form => form.formId === waiting?.formId);
    return waiting?.isComplete && form?.approvalTemplate?.isActive && !form.isDraft ? waiting : undefined;
  }

  /** Answers the form as the server has it, in its workflow; nothing when that takes too long. */
  async send(waiting: FormInstance): Promise<FormInstance | undefined> {
    const sent$ = this.store
      .select(state => findInstance(state.formState.formInstances, waiting))
      .pipe(
        first(held => !!held?.workflowContainerId && !held.isSavedOffline),
        timeout(UPLOAD_PATIENCE_MS),
      );
    const upload = this.store
      .select(state => state.offlineUploadInProgress)
      .pipe(first(isBusy => !isBusy))
      .subscribe(() => this.appActions.uploadOfflineData(waiting, true));
    return firstValueFrom(sent$)
      .catch(() => undefined)
      .finally(() => upload.unsubscribe());
  }
}
