import { inject, Injectable } from '@angular/core';
import { filter, firstValueFrom, of, timeout } from 'rxjs';
import type { Bulletin } from '../bulletins/bulletin';
import { BulletinActions } from '../bulletins/bulletin-actions';
import { bulletinsOf } from '../bulletins/bulletin-list';
import { OpenAction } from '../bulletins/open-action';
import { chosenDay } from '../forms/engine/automatic-answers';
import type { Form, FormAndInstance, FormInstance, ScheduledForms } from '../forms/engine/form';
import { createPinnedInstance } from '../forms/engine/form-instance-factory';
import { instanceOf } from '../forms/engine/form-and-instance';
import { FormOpening, type Opening } from '../forms/engine/form-opening';
import { FormService, isDeleted } from '../forms/engine/form-service';
import { FormsBeingSaved } from '../forms/engine/forms-being-saved';
import { freeLocalId } from '../forms/engine/instance-identity';
import { isCopyOf } from '../forms/engine/registers';
import { SecondLook } from '../forms/waiting/second-look';
import { isOwnQuiz } from '../forms/engine/schedule-filter';
import { getAnswerDateRange } from '../forms/engine/scheduled-forms';
import { OpenSavedForm } from '../forms/screens/open-saved-form';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { OpenTask } from '../tasks/open-task';
import type { Task } from '../tasks/task';
import { WorkflowActions } from '../workflow/workflow-actions';
import { DateMismatchChoice, MidnightQuestion } from './midnight-question';

/** Whoever waits longer for a reply sees that there is one to come. */
const PATIENCE = 500;
/** Nobody expects a form to open by itself after that. */
const LIST_LIMIT = 5000;

/** Whoever looks up a register does not wait longer for its newest state. */
const REGISTER_LIMIT = 3000;

/** What tells the form page which form to open, and with which answers. */
type Filling = Partial<FormInstance> & Pick<FormInstance, 'formId'>;

const isBegun = ({ formInstanceId, localId }: FormAndInstance) => !!(formInstanceId || localId);

/** The form that fills the tapped place by now, else the next one to begin. */
function findPlace(tapped: FormAndInstance, slots: readonly FormAndInstance[]): FormAndInstance {
  const places = slots.filter(({ form }) => form.initialFormId === tapped.form.initialFormId);
  const place = places.find(({ form }) => form.timesOfDay === tapped.form.timesOfDay);
  if (place && isBegun(place)) return place;
  return places.find(place => !isBegun(place)) ?? places.at(-1) ?? tapped;
}

const fillingOf = ({ form, ...instance }: FormAndInstance): Filling => ({
  ...instance,
  formId: form.formId,
  formCategory: form.formCategory,
  timesOfDay: form.timesOfDay,
});

/** Leads from an entry of the day's work to where it is done. What is tapped while another one opens is left alone. */
@Injectable({ providedIn: 'root' })
export class OpenWork {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly midnightQuestion = inject(MidnightQuestion);
  private readonly openAction = inject(OpenAction);
  private readonly openSavedForm = inject(OpenSavedForm);
  private readonly openTask = inject(OpenTask);
  private readonly secondLook = inject(SecondLook);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);

  private isOpening = false;

  /** Of a checklist that is due at several times, the first one that nobody has begun. */
  openOrFindEmptyForm(tapped: FormAndInstance, period: keyof ScheduledForms): Promise<void> {
    return this.openSlot(
      tapped,
      period,
      // a pre-start is each person's own
      ({ isPreStartForm }) => !!this.store.getState().organisationState?.useScheduledFormsInTeamMode && !isPreStartForm,
    );
  }

  /** The same in a kitchen, where people share all checklists, and some are kept in confidence. */
  openSharedForm(tapped: FormAndInstance, period: keyof ScheduledForms): Promise<void> {
    return this.openSlot(
      tapped,
      period,
      () => true,
      filling => this.openSavedForm.mayOpen(filling),
    );
  }

  openFormInstance(instance: FormInstance): Promise<void> {
    return this.open(() => this.openSavedForm.open(instance, this.store.getState().currentPage ?? 'home'));
  }

  /** A fresh copy of what everybody has entered by now; one that this device has not sent yet is gone on with. */
  openPinnedForm(pinned: FormInstance): Promise<void> {
    return this.open(async () => {
      const { currentPage, offlineState } = this.store.getState();
      const waiting = offlineState.find(copy => isCopyOf(copy, pinned));
      if (waiting) return this.openForm(waiting);
      const begun = this.formsBeingSaved.findCopy(pinned);
      if (begun) return this.openForm({ formId: begun.form.formId }, { pinnedFormInstance: instanceOf(begun) });
      const found = await this.findNewestRegister(pinned);
      const newest = this.secondLook.withOwn(found ?? pinned);
      const { currentPage: page, formState } = this.store.getState();
      if (page !== currentPage) return;
      const copy = createPinnedInstance(
        newest,
        this.formService.getAnswerDate(),
        freeLocalId(formState.formInstances, offlineState),
      );
      return this.openForm(
        { ...newest, workflowContainerId: null, timesOfDay: null },
        { pinnedFormInstance: { ...copy, isNewest: found !== null } },
      );
    });
  }

  openApprovalTask({ formInstanceId, opensFormId, workflowContainerId }: Bulletin): Promise<void> {
    return this.open(async () => this.openWorkflow(workflowContainerId, formInstanceId, opensFormId));
  }

  /** One that is known only from its form may have been saved with that by now. */
  openOrFindAction(action: Bulletin): Promise<void> {
    return this.open(async () => {
      const { currentPage } = this.store.getState();
      const saved = action.bulletinId ? action : await this.findSavedAction(action);
      if (this.store.getState().currentPage === currentPage) void this.openAction.editAction(saved ?? action);
    });
  }

  async openTaskDetails(task: Task): Promise<void> {
    this.leavePage();
    await this.openTask.viewTaskDetails(task);
  }

  private async openForm(filling: Filling, special: Opening = {}): Promise<void> {
    const { formId, formInstanceId, isSavedOffline, workflowContainerId } = filling;
    if (workflowContainerId) return this.openWorkflow(workflowContainerId, formInstanceId, formId);
    this.leavePage();
    await this.formOpening.open(filling, {
      // a colleague may have gone on with it
      forceFormInstanceLoad:
        this.store.getState().networkStatus && !special.pinnedFormInstance && !!formInstanceId && !isSavedOffline,
      ...special,
    });
  }

  /** A colleague may have begun or finished a shared one since the list was loaded, which learns of it first. */
  private openSlot(
    tapped: FormAndInstance,
    period: keyof ScheduledForms,
    isShared: (slot: FormAndInstance) => boolean,
    mayOpen = async (_begun: Filling) => true,
  ): Promise<void> {
    return this.open(async () => {
      const { currentPage, userState } = this.store.getState();
      if (!isBegun(tapped)) {
        const meant = await this.findMeant(tapped, period);
        if (!meant) return;
        tapped = meant;
      }
      const isToLookFor = !isBegun(tapped) && isShared(tapped) && !isOwnQuiz(tapped.form, userState.user?.staffId);
      if (isToLookFor) await this.listBegunByOthers(tapped.form, period);
      const slot = isBegun(tapped) ? tapped : findPlace(tapped, this.store.getState().formState.scheduledForms[period]);
      const filling = fillingOf(slot);
      if (isBegun(slot) && !(await mayOpen(filling))) return;
      const state = this.store.getState();
      if (state.currentPage !== currentPage) return;
      await this.openForm(filling, { answerDate: this.formService.getAnswerDate(chosenDay(state)), isDue: true });
    });
  }

  /** Past midnight, a form may be meant for the day before: the list turns there first. Null when none is to open. */
  private async findMeant(tapped: FormAndInstance, period: keyof ScheduledForms): Promise<FormAndInstance | null> {
    const choice = await this.midnightQuestion.handleNonHistoryModeDateMismatch(tapped, period);
    if (choice === DateMismatchChoice.NO_MISMATCH) return tapped;
    if (choice !== DateMismatchChoice.COMPLETE_FOR_YESTERDAY) return null;
    const places = await firstValueFrom(
      this.store
        .select(({ formState }) => formState.scheduledForms[period])
        .pipe(
          filter(({ length }) => length > 0),
          timeout({ first: LIST_LIMIT, with: () => of(null) }),
        ),
    );
    return places && findPlace(tapped, places);
  }

  private async listBegunByOthers({ initialFormId }: Form, period: keyof ScheduledForms): Promise<void> {
    const { organisationState, selectedDate } = this.store.getState();
    const range = getAnswerDateRange(selectedDate, organisationState?.startOfWeekDay);
    const overlay = setTimeout(() => this.appActions.showLoading(), PATIENCE);
    const begun = await firstValueFrom(
      this.formService.findBegun(initialFormId, range[`${period}Start`], range[`${period}End`]),
    ).catch(() => []);
    clearTimeout(overlay);
    this.appActions.hideLoading();
    for (const instance of begun) this.formService.listNews(instance);
  }

  /** Nothing while the server does not say. */
  private async findNewestRegister(pinned: FormInstance): Promise<FormInstance | null | undefined> {
    if (!this.store.getState().networkStatus) return null;
    const overlay = setTimeout(() => this.appActions.showLoading(), PATIENCE);
    const newest$ = this.formService.loadNewestRegister(pinned, REGISTER_LIMIT);
    const newest = await firstValueFrom(newest$).catch(() => null);
    clearTimeout(overlay);
    this.appActions.hideLoading();
    return newest;
  }

  private openWorkflow(
    workflowContainerId: number | null | undefined,
    formInstanceId: number | null | undefined,
    formId: number | null | undefined,
  ): void {
    if (!workflowContainerId) return;
    this.leavePage();
    this.workflowActions.retrieveAndSelectWorkflowContainer(
      workflowContainerId,
      formInstanceId ?? undefined,
      formId ?? undefined,
      true,
    );
  }

  private async findSavedAction({ answerId, formInstanceId }: Bulletin): Promise<Bulletin | undefined> {
    if (!formInstanceId || !this.store.getState().networkStatus) return undefined;
    this.appActions.showLoading();
    const instance = await firstValueFrom(this.formService.retrieveAndSaveFormInstanceDetail(formInstanceId))
      .catch(() => null)
      .finally(() => this.appActions.hideLoading());
    if (!instance || isDeleted(instance)) return undefined;
    const saved = instance.answers?.find(answer => answer.answerId === answerId)?.bulletins?.at(-1);
    if (saved) this.bulletinActions.bulletinLoadedForAnAnswer(bulletinsOf(instance), formInstanceId, answerId ?? null);
    return saved;
  }

  private async open(lead: () => Promise<void>): Promise<void> {
    if (this.isOpening) return;
    this.isOpening = true;
    try {
      await lead();
    } finally {
      this.isOpening = false;
    }
  }

  /** The form leads back to the page that is open now. */
  private leavePage(): void {
    this.appActions.setPreviousPage(this.store.getState().currentPage ?? 'home');
  }
}
