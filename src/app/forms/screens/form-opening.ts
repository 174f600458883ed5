import { inject, Injectable } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { AlertController } from '@ionic/angular/alert-controller';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import { firstValueFrom } from 'rxjs';
import type { Bulletin } from '../../bulletins/bulletin';
import { BulletinActions } from '../../bulletins/bulletin-actions';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import type { Task } from '../../tasks/task';
import { selectedDayNow } from '../engine/automatic-answers';
import type { Form, FormInstance } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { FormService, isDeleted } from '../engine/form-service';

/** What the user chose for a form whose day has ended while the app stayed open. */
export const DateMismatchChoice = { COMPLETE_FOR_YESTERDAY: 0, LOAD_TODAY: 1, CANCEL: 2, NO_MISMATCH: 3 } as const;
export type DateMismatchChoice = (typeof DateMismatchChoice)[keyof typeof DateMismatchChoice];

/** Whether a copy of another version goes on, and whether its answers move to the present one. */
export interface VersionChoice {
  proceed: boolean;
  merge: boolean;
}

/** Leads to the form page from wherever a form is asked for. */
@Injectable({ providedIn: 'root' })
export class FormOpening {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);

  /** The form behind a corrective action or a task, with the answer that it is about. */
  async openFIFromAction(bulletin: Bulletin | null, task: Task | null): Promise<void> {
    const { id, answerId, actionId } = targetOf(bulletin, task);
    if (!id) return;
    this.appActions.showLoading();
    const { currentPage, formState, networkStatus, userState } = this.store.getState();
    const instance = networkStatus
      ? await firstValueFrom(this.formService.retrieveAndSaveFormInstanceDetail(id)).catch(() => null)
      : formState.formInstances?.find(({ formInstanceId, localId }) => formInstanceId === id || localId === id);
    const now = this.store.getState();
    if (now.userState.user?.userId !== userState.user?.userId) return;
    // after a long wait, the user may be filling in another form
    if (now.currentPage === 'formPage' && currentPage !== 'formPage') return void this.appActions.hideLoading();
    if (!instance || isDeleted(instance)) {
      this.appActions.hideLoading();
      const reason = instance
        ? 'This form instance seems to no longer be available'
        : 'This form could not be loaded. Please try again.';
      this.appActions.showAlertMessage(networkStatus ? reason : 'Please connect to internet');
      return;
    }
    this.appActions.setPreviousPage('corrective-actions');
    if (bulletin?.formInstanceId) this.bulletinActions.selectBulletin(bulletin);
    // also without an answer, since the page may not have read those of a former opening
    const answer = answerId ? instance.answers?.find(answer => answer.answerId === answerId) : null;
    // a record of its own: the former page, which may still close, lets go of what it was handed itself
    this.formService.answerToHighlight = answer ? { ...answer } : null;
    this.formService.relatedActionId = answerId ? actionId : null;
    this.formActions.setFormCategory(instance.formCategory ?? null);
    this.formActions.setAnswerDate(String(Date.now()));
    this.formActions.openFormAndInstance(
      instance.formId,
      instance.formInstanceId || instance.localId,
      instance.timesOfDay ?? null,
      false,
      instance.workflowContainerId ?? null,
    );
    void this.navController.navigateForward('dynamic-form');
  }

  /** A new instance of a form that is in use. */
  openFormFromFormId(
    initialFormId: number | null,
    formId: number | null,
    workflowContainerId: number | null = null,
  ): void {
    if (!(Number(initialFormId) > 0 || Number(formId) > 0)) return;
    const form = this.findForm(initialFormId, formId);
    if (form) this.openForm(form, String(Date.now()), workflowContainerId);
    else this.appActions.showAlertMessage('Sorry, we could not find the Form you want to open');
  }

  /** The version in use of a form, or the one that is named. */
  findForm(initialFormId: number | null | undefined, formId: number | null | undefined): Form | undefined {
    return this.store
      .getState()
      .formState.availableForms?.find(
        form => (initialFormId && form.initialFormId === initialFormId) || (formId && form.formId === formId),
      );
  }

  openForm(form: Form, answerDate: string, workflowContainerId: number | null = null): void {
    this.formActions.setAnswerDate(answerDate);
    this.formActions.setFormCategory(form.formCategory ?? null);
    this.formActions.openFormAndInstance(form.formId, null, form.timesOfDay ?? null, false, workflowContainerId);
    void this.navController.navigateForward('dynamic-form');
  }

  async handleVersionMismatchBeforeDismiss(picked: FormInstance | null, form: Form): Promise<VersionChoice> {
    if (!picked) return { proceed: false, merge: false };
    if (picked.formId === form.formId) return { proceed: true, merge: false };
    const alert = await this.alertController.create({
      header: 'Form has been updated',
      message:
        'The questions in this form have changed. Do you want to apply your previous answers to the new version or fill out the old form?',
      buttons: [
        { text: 'CARRY OVER ANSWERS', role: 'merge' },
        { text: 'FILL OLD FORM', role: 'keep' },
        { text: 'CANCEL', role: 'cancel' },
      ],
    });
    await alert.present();
    const { role } = await alert.onDidDismiss();
    return { proceed: role === 'merge' || role === 'keep', merge: role === 'merge' };
  }

  /** Asks when the day has ended since the app showed it. A form opens only for the first and the last choice. */
  async handleNonHistoryModeDateMismatch(): Promise<DateMismatchChoice> {
    const { currentDate, selectedDate } = this.store.getState();
    const today = dayjs().format('YYYY-MM-DD');
    const choice =
      !selectedDate || selectedDate !== currentDate || selectedDate === today
        ? DateMismatchChoice.NO_MISMATCH
        : await this.showDateMismatchWarning();
    this.performDateMismatchAction(choice);
    return choice;
  }

  private async showDateMismatchWarning(): Promise<DateMismatchChoice> {
    const [selected, today] = [dayjs(this.store.getState().selectedDate), dayjs()].map(day => day.format('ddd DD MMM'));
    const sheet = await this.actionSheetController.create({
      header: `Wow, you've gone past midnight! \nDo you want to complete the form for ${selected} or View ${today} tasks`,
      buttons: [
        { text: `Complete form for ${selected}`, data: DateMismatchChoice.COMPLETE_FOR_YESTERDAY },
        { text: `View ${today} Tasks`, data: DateMismatchChoice.LOAD_TODAY },
        { text: 'Cancel', role: 'cancel', data: DateMismatchChoice.CANCEL },
      ],
    });
    await sheet.present();
    const { data } = await sheet.onDidDismiss<DateMismatchChoice>();
    return data ?? DateMismatchChoice.CANCEL;
  }

  private performDateMismatchAction(choice: DateMismatchChoice): void {
    const { selectedDate } = this.store.getState();
    const today = dayjs().format('YYYY-MM-DD');
    switch (choice) {
      case DateMismatchChoice.NO_MISMATCH:
        this.formActions.setAnswerDate(this.formService.getAnswerDate());
        break;
      case DateMismatchChoice.COMPLETE_FOR_YESTERDAY:
        this.appActions.setSelectedDate(selectedDate ?? today);
        this.appActions.setCurrentDate(today);
        this.formActions.setAnswerDate(String(selectedDayNow(selectedDate).valueOf()));
        break;
      case DateMismatchChoice.LOAD_TODAY:
        this.appActions.setSelectedDate(today);
        this.appActions.setCurrentDate(today);
        break;
    }
  }
}

/** The instance, the answer and the task itself, as far as they are known. */
function targetOf(bulletin: Bulletin | null, task: Task | null) {
  const nothing = { id: null, answerId: null, actionId: null };
  if (bulletin?.formInstanceId) {
    return { id: bulletin.formInstanceId, answerId: bulletin.answerId ?? null, actionId: bulletin.bulletinId };
  }
  if (!task) return nothing;
  const actionId = task.bulletinId ?? null;
  switch (task.parentTypeId) {
    case Configuration.ANSWER_PARENT_TYPE_ID:
      return { id: task.formInstanceId, answerId: task.parentId, actionId };
    case Configuration.FORM_INSTANCE_PARENT_TYPE_ID:
      return { id: task.parentId, answerId: null, actionId };
    default:
      return nothing;
  }
}
