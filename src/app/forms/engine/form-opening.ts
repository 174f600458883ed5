import { inject, Injectable } from '@angular/core';
import { type NavigationExtras, Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { workWhileSignedIn } from '../../store/while-signed-in';
import { SignedForms } from '../../workflow/signed-forms';
import { WorkflowActions } from '../../workflow/workflow-actions';
import type { Form, FormInstance, Sparse } from './form';
import { FormActions, type OpeningMode } from './form-actions';
import { FormService } from './form-service';
import { findInstance } from './instance-identity';

/** A form, of which a new instance begins, or the instance to go on with. */
export type FormOrInstance = Pick<FormInstance, 'formId'> &
  Sparse<
    Pick<
      FormInstance,
      'formCategory' | 'formInstanceId' | 'isComplete' | 'localId' | 'timesOfDay' | 'workflowContainerId'
    >
  >;

/** What a new instance belongs to, and what it was started from. */
export type InstanceLink = Pick<FormInstance, 'parentTypeId' | 'parentId' | 'sourceTypeId' | 'sourceId'>;

/** What is special about one opening; most need none of it but the way back. */
export interface Opening extends OpeningMode {
  /** Of a new instance, as text in epoch milliseconds; without it, this time of the selected day. */
  answerDate?: string;
  /** It was asked for on the form itself, which is corrected for it also after a decline. */
  isForAction?: boolean;
  link?: InstanceLink;
  /** Where the form leads back to; without it, where the last one did. */
  previousPage?: string;
  /** Null where the page on show waits for the form. */
  page?: 'dynamic-form' | 'read-only-dynamic-form' | 'workflow-review' | null;
  navigation?: NavigationExtras;
}

/** The one way into a form. */
@Injectable({ providedIn: 'root' })
export class FormOpening {
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly navController = inject(NavController);
  private readonly router = inject(Router);
  private readonly signedForms = inject(SignedForms);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);

  /** A signed one of which nobody knows yet how it may be opened. */
  private awaited: FormOrInstance | null = null;

  /**
   * One that somebody has deleted may only be read. So may a signed one once it is in approval; it is sent first where it
   * waits here for that.
   */
  async open(form: FormOrInstance, opening: Opening = {}): Promise<boolean> {
    const { formInstanceId, isComplete, localId, workflowContainerId } = form;
    // a second tap
    if (this.awaited && formInstanceId === this.awaited.formInstanceId && localId === this.awaited.localId)
      return false;
    this.awaited = null;
    const isToFillIn = opening.page === undefined || opening.page === 'dynamic-form';
    const identity = { formInstanceId, localId: localId ?? undefined };
    if (isToFillIn && findInstance(this.store.getState().offlineState, identity)?.whenDeleted) {
      return this.show(form, { ...opening, page: 'read-only-dynamic-form' });
    }
    if (!isComplete || !isToFillIn) return this.show(form, opening);
    const waiting = this.signedForms.findToSend(identity);
    if (!waiting && !workflowContainerId) return this.show(form, opening);

    this.awaited = form;
    const { url } = this.router;
    this.appActions.showLoading();
    const { isLocked, isSignedIn, sent } = await workWhileSignedIn(this.store, async signal => {
      const sent = waiting && (await this.signedForms.send(waiting));
      const isLocked = !sent && (await this.signedForms.isLocked(form, opening.isForAction));
      return { isLocked, isSignedIn: !signal.aborted, sent };
    });
    // the user has gone on to another one, or elsewhere
    if (this.awaited !== form) return false;
    this.awaited = null;
    if (!isSignedIn || this.router.url !== url) {
      this.appActions.hideLoading();
      return false;
    }
    if (sent) return this.openWorkflow(sent, opening);
    if (!isLocked) return this.show(form, opening);
    return this.show(form, { ...opening, page: 'read-only-dynamic-form', navigation: { state: { isLocked } } });
  }

  /** For what opens by itself, as after a scan or a notification: the user then knows why it does not. */
  isFillingInAnother(): boolean {
    if (this.store.getState().currentPage !== 'formPage') return false;
    this.appActions.showAlertMessage("Please complete the form you're filling first", 'Complete Form');
    return true;
  }

  private openWorkflow(
    { formId, formInstanceId, workflowContainerId }: FormInstance,
    { previousPage }: Opening,
  ): boolean {
    if (previousPage) this.appActions.setPreviousPage(previousPage);
    this.workflowActions.retrieveAndSelectWorkflowContainer(workflowContainerId!, formInstanceId!, formId, true);
    return true;
  }

  /** Says all that a new instance starts with, so that none takes over what was meant for another. */
  private async show(
    { formCategory, formId, formInstanceId, localId, timesOfDay, workflowContainerId }: FormOrInstance,
    { answerDate, isForAction: _, link, navigation, page = 'dynamic-form', previousPage, ...special }: Opening = {},
  ): Promise<boolean> {
    // a second tap may find the form's own page on show
    if (previousPage && previousPage !== `/${page}`) this.appActions.setPreviousPage(previousPage);
    this.formActions.setAnswerDate(answerDate ?? this.formService.getAnswerDate());
    if (formCategory) this.formActions.setFormCategory(formCategory);
    this.formActions.setNewInstanceParentLink(link?.parentTypeId ?? null, link?.parentId ?? null);
    this.formActions.setNewInstanceSourceLink(link?.sourceTypeId ?? null, link?.sourceId ?? null);
    this.formActions.openFormAndInstance({
      formId,
      formInstanceId: formInstanceId || localId || null,
      timesOfDay: timesOfDay ?? null,
      attachedToWorkflowContainerId: workflowContainerId ?? null,
      setFormCategoryFromRetrievedForm: !formCategory,
      ...special,
    });
    if (page === 'read-only-dynamic-form') {
      // the next form to be filled in would take them for its own
      Object.assign(this.formService, { answerToHighlight: null, relatedActionId: null, selectedRepeatedAnswer: null });
    }
    return !!page && this.navController.navigateForward(page, navigation);
  }

  /** A new instance of a form in use, for today. */
  openFormFromFormId(
    initialFormId: number | null | undefined,
    formId: number | null | undefined,
    workflowContainerId: number | null | undefined,
    opening: Opening = {},
  ): void {
    if (!(Number(initialFormId) > 0 || Number(formId) > 0)) return;
    const form = this.findForm(initialFormId, formId);
    if (form) void this.open({ ...form, workflowContainerId }, { answerDate: String(Date.now()), ...opening });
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
}
