import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { findBy } from '../../store/find-by';
import type { Site } from '../../sites/site';
import { FormIconComponent } from '../../ui/form-icon.component';
import { StaffNamePipe } from '../../ui/staff-name.pipe';
import { SignedForms } from '../../workflow/signed-forms';
import type { WorkflowContainer } from '../../workflow/workflow-container';
import { WorkflowUtil } from '../../workflow/workflow-util';
import { momentOf } from '../engine/scheduled-forms';
import { hasAction, hasNote, type SavedForm } from './saved-form-list';

const findSite = findBy<Site, 'siteId'>('siteId');
const findWorkflow = findBy<WorkflowContainer, 'workflowContainerId'>('workflowContainerId');

/** One filled-in form of a list. */
@Component({
  selector: 'saved-form-instance',
  imports: [DatePipe, FormIconComponent, IonIcon, StaffNamePipe],
  template: `
    <span class="kind" [style.--colour]="instance().formTypeColour">
      <app-form-icon [icon]="instance().formTypeIcon" />
    </span>
    <span class="lines">
      <small>
        @if (instance().workflowContainerId) {
          <ion-icon src="assets/icon/mdi/folder.svg" aria-hidden="true" />
          <span>{{ workflow() }}</span>
        } @else {
          <span>{{ moment() | date: 'EEE, d MMM yy - h:mm a' }}</span>
        }
        @if (hasNote()) {
          <ion-icon class="note" src="assets/icon/mdi/sticky_note_2.svg" role="img" aria-label="Has a note" />
        }
        @if (hasAction()) {
          <ion-icon class="task" src="assets/icon/mdi/assignment_late.svg" role="img" aria-label="Has a task" />
        }
      </small>
      <b>
        <span>{{ name() }}</span>
        @if (instance().isSavedOffline) {
          <ion-icon src="assets/icon/mdi/cloud_off.svg" role="img" aria-label="Waits on this device" />
        }
      </b>
      <small>
        <span>{{ (instance().lastModifiedByStaffId | staffName) || '—' }}</span>
        @if (instance().whenDeleted) {
          <span class="signed">{{ instance().formInstanceId ? 'Deleted by somebody else' : 'Not sent' }}</span>
        } @else if (state() === 'signed') {
          <span class="signed">Not sent for approval</span>
        }
      </small>
    </span>
    <ion-icon
      class="state {{ state() }}"
      [src]="'assets/icon/mdi/' + icons[state()] + '.svg'"
      role="img"
      [attr.aria-label]="state()"
    />
  `,
  styleUrl: './saved-form-instance.component.scss',
  host: { '[class.mismatch]': 'versionMismatch()' },
})
export class SavedFormInstanceComponent {
  private readonly signedForms = inject(SignedForms);
  private readonly store = inject(AppStore);

  readonly instance = input.required<SavedForm>();
  /** In place of the form's name, where all are of one form. */
  readonly showSiteName = input(false);
  /** Of another version than the one that is asked for. */
  readonly versionMismatch = input(false);

  private readonly siteList = this.store.selectSignal(state => state.siteState.siteList);
  protected readonly name = computed(() => {
    const { formName, siteId, siteName } = this.instance();
    if (!this.showSiteName()) return formName;
    const hasSites = editionOf(this.store.getState()) === 'kelvo';
    return hasSites ? (findSite(this.siteList(), siteId ?? 0)?.name ?? siteName) : '';
  });
  private readonly workflows = this.store.selectSignal(state => state.workflowContainerState.workflowContainers);
  /** By its name, else by the reference that people quote. */
  protected readonly workflow = computed(() => {
    const { workflowContainerId, workflowName } = this.instance();
    const workflow = workflowName ? undefined : findWorkflow(this.workflows(), workflowContainerId ?? 0);
    return workflow ? WorkflowUtil.makeWorkflowLabel(workflow.numberPrefix, workflow.workflowNumber) : workflowName;
  });
  protected readonly moment = computed(() => momentOf(this.instance()) || null);
  protected readonly hasNote = computed(() => hasNote(this.instance()));
  protected readonly hasAction = computed(() => hasAction(this.instance()));
  protected readonly state = computed(() => {
    const { answerDate, isComplete } = this.instance();
    if (!answerDate) return 'not started';
    if (!isComplete) return 'incomplete';
    return this.signedForms.isUnsent(this.instance()) ? 'signed' : 'complete';
  });
  protected readonly icons = {
    'not started': 'circle-fill',
    incomplete: 'pause_circle',
    signed: 'error',
    complete: 'check_circle-fill',
  };
}
