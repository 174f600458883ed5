/*
 * Drafts a new report on one page in two steps. Taps on questions fill the list of chosen ones,
 * next() turns these into selections that can carry a filter, and addFilter() writes the outcome
 * of a modal back into them. The draft lives in signals, and the definition is computed from them,
 * so that what is sent is also what is compared afterwards. Saving only hands the definition to an
 * action; an effect leaves the page once the reports in the store include an equal one.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import type { Form, Question } from '../forms/engine/form';
import { AnalyticService } from '../notifications/analytic-service';
import { ConnectionCheck } from '../services/connection-check';
import { Modals } from '../services/modals';
import { isSame } from '../services/same-list';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { PageHeadComponent } from '../ui/page-head.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import { ANSWER_DATE_ID, type ReportDefinition, type ReportFilter, type ReportQuestionSelection } from './form-report';
import { FormReportActions } from './form-report-actions';
import {
  canAddFilter,
  formsToReportOn,
  MAX_QUESTION_SELECTIONS,
  selectableSections,
  selectQuestion,
  type SelectionNotice,
} from './report-questions';

/**
 * Both ends are allowed. The page that shows a report falls back to a week outside this same
 * range, so the two have to change together.
 */
const [FEWEST_DAYS, MOST_DAYS] = [2, 30];

const notices: Record<SelectionNotice, string> = {
  tooMany: `You can only select up to ${MAX_QUESTION_SELECTIONS} Questions.`,
  differentSection: 'You can only select questions in the same section.',
  unselectedOthers: 'We have unselected questions not in the section.',
};

/**
 * Null stands for no filter, and is also what addFilter() puts back when its modal brings no
 * condition.
 */
const newSelection = (questionId: number, canAddFilter: boolean): ReportQuestionSelection => ({
  question: { questionId },
  filtering: null,
  canAddFilter,
});

/** Defines a report: first the form and its questions, then what is left out of them. */
@Component({
  selector: 'app-report-add',
  imports: [IonButton, IonContent, IonFooter, IonIcon, IonSelect, IonSelectOption, IonToolbar, PageHeadComponent],
  templateUrl: './report-add.page.html',
  styleUrl: './report-add.page.scss',
})
export class ReportAddPage {
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly reportActions = inject(FormReportActions);
  private readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  protected readonly selectingQuestionsPage = signal(true);
  /**
   * Read once while the page is created, from the store injected above; forms and reports that
   * arrive later do not change the choice.
   */
  protected readonly availableForms = this.findForms();
  protected readonly selectedForm = signal<Form | null>(null);
  protected readonly sections = computed(() => {
    const form = this.selectedForm();
    return form ? selectableSections(form) : [];
  });
  /** As they were tapped. */
  protected readonly chosen = signal<readonly Question[]>([]);
  protected readonly notice = signal<SelectionNotice | undefined>(undefined);
  protected readonly notices = notices;
  protected readonly heading = `Select up to ${MAX_QUESTION_SELECTIONS} Questions whose answers are displayed in this report`;

  /**
   * Follows the chosen questions in two ways: one that is unselected leaves at once, while a new
   * one only joins with next().
   */
  protected readonly selectedQuestions = signal<readonly ReportQuestionSelection[]>([]);
  protected readonly answerDateOption = signal(newSelection(ANSWER_DATE_ID, true));
  /**
   * The answer date is kept apart from the questions and put last here, so it takes none of their
   * places.
   */
  protected readonly selections = computed(() => [
    ...this.selectedQuestions().map(selection => ({ selection, text: this.getQuestion(selection)?.questionText })),
    { selection: this.answerDateOption(), text: 'Answer Date' },
  ]);
  protected readonly historicDaysToLoad = signal(7);

  protected readonly isSaving = this.store.selectSignal(state => state.formReportState.isAddingReport);
  private readonly reports = this.store.selectSignal(state => state.formReportState.formReportList ?? []);
  /**
   * Without this, an equal report that is already in the list would count as saved before anything
   * was sent.
   */
  private readonly isSent = signal(false);
  /** As the server keeps it, in JSON. */
  private readonly definition = computed(
    () =>
      JSON.parse(
        JSON.stringify({
          formId: this.selectedForm()?.formId,
          selectedQuestions: this.selectedQuestions(),
          answerDateOption: this.answerDateOption(),
          historicDaysToLoad: this.historicDaysToLoad(),
        }),
      ) as ReportDefinition,
  );
  /**
   * No id is known for the new report here, so it is recognised by its definition.
   */
  private readonly isSaved = computed(
    () => this.isSent() && this.reports().some(({ reportDetail }) => isSame(reportDetail, this.definition())),
  );

  constructor() {
    inject(AnalyticService).setPageName('Add Report Page');
    // the definition stays on the screen until the server has it
    effect(() => {
      // Untracked, so that nothing the navigation reads can make the effect run again.
      if (this.isSaved()) untracked(() => void this.navController.navigateBack('report-form-list'));
    });
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('Add Report Page');
  }

  /** Whichever way the user leaves. */
  async mayLeave(): Promise<boolean> {
    // Only chosen questions are worth asking about, not a form or a number of days alone. Once the
    // user has signed out, nobody is asked.
    const isLost = this.chosen().length && !this.isSaved() && this.store.getState().userState.user;
    return !isLost || this.unsaved.mayBeLost();
  }

  /**
   * Questions belong to one form, so they go together with their filters; the number of days
   * stays.
   */
  protected formChange(form: Form): void {
    this.selectedForm.set(form);
    this.chosen.set([]);
    this.selectedQuestions.set([]);
    this.notice.set(undefined);
  }

  protected onQuestionSelect(question: Question): void {
    const { selected, notice } = selectQuestion(this.sections(), this.chosen(), question);
    this.chosen.set(selected);
    this.notice.set(notice);
    const ids = new Set(selected.map(({ questionId }) => questionId));
    // A question that was unselected loses its filter as well. With selections for 4 and 7 and
    // only 7 still chosen, 4 is dropped, and starts without a filter if it is chosen again.
    this.selectedQuestions.update(selections => selections.filter(selection => ids.has(selection.question.questionId)));
  }

  /** Questions that were there before keep their places and filters. */
  protected next(): void {
    const known = new Set(this.selectedQuestions().map(selection => selection.question.questionId));
    // New questions follow the order of the form, not of the taps: 3 and then 1 are added as 1, 3.
    // If 3 was there before, the result is 3, 1. Chosen questions are compared by identity, so
    // they must be the form's own objects.
    const added = this.selectedForm()!
      .questions.filter(question => this.chosen().includes(question) && !known.has(question.questionId))
      .map(question => newSelection(question.questionId, canAddFilter(question)));
    this.selectedQuestions.update(selections => [...selections, ...added]);
    this.answerDateOption.set(newSelection(ANSWER_DATE_ID, true));
    this.selectingQuestionsPage.set(false);
  }

  /**
   * Chosen questions and filters stay, for next() to build on.
   */
  protected back(): void {
    this.selectingQuestionsPage.set(true);
  }

  protected async addFilter(selection: ReportQuestionSelection): Promise<void> {
    const load = async () => (await import('./report-filter-option.component')).ReportFilterOptionComponent;
    // No question has the id of the answer date, so the lookup fails for it and the fallback names
    // its type.
    const answerType = this.getQuestion(selection)?.answerType ?? 'answerDate';
    const { data } = await this.modals.open<Partial<ReportFilter>>('Filter', load, { answerType });
    // a second tap on the button is answered at once, and has made the record another one by now
    const { questionId } = selection.question;
    const filter = (one: ReportQuestionSelection) =>
      one.question.questionId === questionId
        ? { ...one, filtering: data?.condition ? (data as ReportFilter) : null }
        : one;
    // The same function runs over both, and the id decides which one changes: -1 matches the
    // answer date alone. A changed selection is a new object, so that the signals notice it.
    this.selectedQuestions.update(all => all.map(filter));
    this.answerDateOption.update(filter);
  }

  /**
   * Typing 1 gives 2, 45 gives 30 and 12 stays. An emptied field keeps the former number.
   */
  protected onDaysToLoadChange(field: HTMLInputElement): void {
    const days = parseInt(field.value, 10);
    if (field.value) {
      this.historicDaysToLoad.set(days <= MOST_DAYS ? Math.max(days, FEWEST_DAYS) : MOST_DAYS);
    }
    // Written by hand, because a signal set to the value it already has tells nobody: with 2
    // stored, a typed 1 would stay in the field.
    field.value = String(this.historicDaysToLoad());
  }

  protected save(): void {
    const { organisationState, userState } = this.store.getState();
    if (this.isSaving() || !organisationState || !userState.user || !this.connectionCheck.mayUseFeature()) return;
    // Set before the action, so that the effect can react as soon as the report appears. If it
    // never does, the page and the draft stay.
    this.isSent.set(true);
    this.reportActions.addFormReport(organisationState.organisationId, userState.user.userId, this.definition());
  }

  private findForms(): Form[] {
    const { formReportState, formState } = this.store.getState();
    return formsToReportOn(formState.availableForms ?? [], formReportState.formReportList ?? []);
  }

  /**
   * Undefined for the answer date, and as long as no form is selected.
   */
  private getQuestion({ question: { questionId } }: ReportQuestionSelection): Question | undefined {
    return this.selectedForm()?.questions.find(question => question.questionId === questionId);
  }
}
