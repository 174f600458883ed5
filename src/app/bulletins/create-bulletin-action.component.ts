import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import dayjs from 'dayjs';
import { AnswerPopup } from '../forms/answers/answer-popup';
import type { Form } from '../forms/engine/form';
import { FormOpening } from '../forms/engine/form-opening';
import type { Resource } from '../library/resource';
import { StaffModel } from '../people/staff-model';
import { ConnectionCheck } from '../services/connection-check';
import { PopUpService } from '../services/pop-up-service';
import type { Site } from '../sites/site';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { findBy } from '../store/find-by';
import { findByStaffId } from '../tasks/assignees';
import { OpenTaskWork } from '../tasks/open-task-work';
import { findTask, TaskPriorityEnum } from '../tasks/task';
import { TaskPriorityLabelPipe } from '../tasks/task-priority-label.pipe';
import { knownTasks } from '../tasks/tasks-reducer';
import { FormListInputComponent } from '../ui/form-list-input.component';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import { ActionChanges } from './action-changes';
import { type Bulletin, BulletinStatuses } from './bulletin';
import { LinkedResource } from './linked-resource';
import { OpenFormBehindAction } from './open-form-behind-action';

/** What the modal closes with when something is to be saved. */
export type ActionChange = Pick<Bulletin, 'status' | 'priority' | 'closedNote'>;

const NOTES_MAX_LENGTH = 1000;

const statuses = [
  BulletinStatuses.TODO,
  BulletinStatuses.STARTED,
  BulletinStatuses.BLOCKED,
  BulletinStatuses.DONE,
  BulletinStatuses.CANCELLED,
];
const priorityLabel = new TaskPriorityLabelPipe();

const findResource = findBy<Resource, 'resourceId'>('resourceId');
const findSite = findBy<Site, 'siteId'>('siteId');

/** A corrective action as the work lists open it: how it stands can be changed, what it asks for cannot. */
@Component({
  selector: 'app-create-bulletin',
  imports: [FormListInputComponent, IonButton, IonContent, IonFooter, IonIcon, IonToolbar, ModalHeadComponent],
  templateUrl: './create-bulletin-action.component.html',
  styleUrls: ['../ui/form-field.scss', './create-bulletin-action.component.scss'],
})
export class CreateBulletinActionComponent implements OnInit {
  private readonly actionChanges = inject(ActionChanges);
  private readonly answerPopup = inject(AnswerPopup);
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly formOpening = inject(FormOpening);
  private readonly linkedResource = inject(LinkedResource);
  private readonly openFormBehindAction = inject(OpenFormBehindAction);
  private readonly openTaskWork = inject(OpenTaskWork);
  private readonly ownModal = inject(IonModalToken);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly unsavedChanges = inject(UnsavedChanges);

  readonly bulletin = input.required<Bulletin>();
  /** Known only from its form: nothing can be changed. */
  readonly isDummyAction = input(false);
  readonly showLinkToAttachedFI = input(false);
  /** Where it is shown with changes that the server has not taken: without them. */
  readonly opened = input<Bulletin>();

  protected readonly statusOptions = statuses.map(value => ({ value, label: value }));
  protected readonly priorityOptions = Object.values(TaskPriorityEnum).map(value => ({
    value,
    label: priorityLabel.transform(value),
  }));
  protected readonly form = new FormGroup({
    status: new FormControl<Bulletin['status']>(null),
    priority: new FormControl<Bulletin['priority']>(null),
  });
  protected readonly notes = signal('');
  private readonly haveNotesChanged = signal(false);
  private readonly hasFormChanged = signal(false);
  private readonly isChecking = signal(false);
  protected readonly canSave = computed(() => !this.isChecking() && (this.haveNotesChanged() || this.hasFormChanged()));

  // lists that may arrive after the action was opened
  private readonly availableForms = this.store.selectSignal(state => state.formState.availableForms);
  private readonly resourceList = this.store.selectSignal(state => state.resourceState.resourceList);
  private readonly siteList = this.store.selectSignal(state => state.siteState.siteList);
  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);

  protected readonly assignee = computed(() =>
    StaffModel.displayName(findByStaffId(this.staffList(), this.bulletin().staffId ?? 0)),
  );
  protected readonly dueDate = computed(() => {
    const { whenDue } = this.bulletin();
    return whenDue ? dayjs(Number(whenDue)).format('ddd DD MMM YYYY') : '';
  });
  protected readonly colour = computed(() => {
    const { colour } = this.bulletin();
    return colour?.startsWith('marker-') ? `var(--ca-${colour})` : colour;
  });
  protected readonly site = computed(() => findSite(this.siteList(), this.bulletin().siteId ?? 0));
  protected readonly attachedForm = computed(
    () =>
      this.availableForms() &&
      this.formOpening.findForm(this.bulletin().opensInitialFormId, this.bulletin().opensFormId),
  );
  protected readonly attachedResource = computed(() =>
    findResource(this.resourceList(), this.bulletin().opensResourceId ?? 0),
  );

  ngOnInit(): void {
    const { closedNote, priority, status } = this.bulletin();
    this.notes.set(closedNote ?? '');
    this.hasFormChanged.set(!!this.opened());
    this.form.patchValue({ status, priority });
    if (this.isDummyAction()) this.form.disable();
    this.form.valueChanges.subscribe(() => this.hasFormChanged.set(true));
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || !this.haveNotesChanged() || this.unsavedChanges.mayBeLost();
  }

  protected async editNotes(): Promise<void> {
    const notes = await this.answerPopup.editText({
      answerType: Configuration.MULTILINE_TEXT_ANSWER_TYPE,
      questionText: 'Notes',
      fieldData: this.notes(),
      multiLineTextMaxLength: NOTES_MAX_LENGTH,
    });
    if (notes === undefined || notes === this.notes()) return;
    this.notes.set(notes);
    this.haveNotesChanged.set(true);
  }

  protected cancel(): Promise<boolean> {
    return this.ownModal.dismiss(undefined, 'cancel');
  }

  protected async update(): Promise<void> {
    if (this.isChecking() || !this.connectionCheck.isOnline('edit an Action')) return;
    const { priority, status } = this.form.getRawValue();
    const change: ActionChange = {
      priority,
      status: status || BulletinStatuses.TODO,
      closedNote: this.notes() || null,
    };
    const missing = await this.findMissingWork(change);
    if (missing) this.appActions.showAlertMessage(missing, 'Cannot Complete Task');
    else await this.ownModal.dismiss(change, 'confirm');
  }

  /** The change is kept meanwhile: on a slow line, the phone may be in a pocket before the reply. */
  private async findMissingWork(change: ActionChange): Promise<string | undefined> {
    const opened = this.opened() ?? this.bulletin();
    const edit = { opened, edited: { ...opened, ...change } };
    this.isChecking.set(true);
    const loadingId = await this.popUpService.showLoading();
    await this.actionChanges.keep(edit);
    const missing = await this.actionChanges.findMissingWork(edit);
    if (missing) await this.actionChanges.forget(edit);
    await this.popUpService.dismiss(loadingId);
    this.isChecking.set(false);
    return missing;
  }

  protected async openFI(): Promise<void> {
    if (await this.cancel()) await this.openFormBehindAction.openFIFromAction(this.bulletin(), null);
  }

  /** For the action, which learns by the link that it was filled in. */
  protected async openForm(form: Form): Promise<void> {
    if (!(await this.cancel())) return;
    const { bulletinId } = this.bulletin();
    const task = findTask(knownTasks(this.store.getState()), bulletinId ?? 0);
    if (task) return this.openTaskWork.openForm(task);
    const link = bulletinId ? { sourceTypeId: Configuration.ACTION_PARENT_TYPE_ID, sourceId: bulletinId } : undefined;
    await this.formOpening.open(form, { link, previousPage: 'corrective-actions' });
  }

  protected async openResource(resource: Resource): Promise<void> {
    if (!this.connectionCheck.isOnline('view a Resource') || !(await this.cancel())) return;
    await this.linkedResource.open(resource, 'Sorry could not load attachment');
  }
}
