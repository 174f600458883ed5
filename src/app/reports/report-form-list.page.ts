/*
 * Shows a user's reports as a searchable list, with each filter put into words, and leads on to
 * one report or to a new one. Loading asks the actions to fetch; the rows are computed from store
 * signals, the reports and the available forms, then narrowed by the search term. The chosen
 * report travels through the shared ReportService: opening a row sets it before navigating, and
 * entering this page clears it.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import type { Form } from '../forms/engine/form';
import { OpenSavedForm } from '../forms/screens/open-saved-form';
import { AnalyticService } from '../notifications/analytic-service';
import { ConnectionCheck } from '../services/connection-check';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';
import { searchBy } from '../store/search-by';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { SearchFieldComponent } from '../ui/search-field.component';
import { AddFormButtonComponent } from '../work/add-form-button.component';
import type { FormReport } from './form-report';
import { FormReportActions } from './form-report-actions';
import { ReportService } from './form-report-service';

interface ListedReport {
  report: FormReport;
  formName: string;
  formCategory?: string | null;
  filters: { question: string; filter: string }[];
}

const findForm = findBy<Form, 'formId'>('formId');
const search = searchBy<ListedReport>(({ formName }) => formName);

/** The user's reports, each on one form. */
@Component({
  selector: 'app-report-form-list',
  imports: [AddFormButtonComponent, IonContent, IonIcon, NoRowsComponent, PageHeadComponent, SearchFieldComponent],
  templateUrl: './report-form-list.page.html',
  styleUrl: './report-form-list.page.scss',
})
export class ReportFormListPage {
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly navController = inject(NavController);
  private readonly openSavedForm = inject(OpenSavedForm);
  private readonly reportActions = inject(FormReportActions);
  private readonly reportService = inject(ReportService);
  private readonly store = inject(AppStore);

  private readonly formReportList = this.store.selectSignal(state => state.formReportState.formReportList);
  private readonly availableForms = this.store.selectSignal(state => state.formState.availableForms);
  protected readonly searchTerm = signal('');
  protected readonly loadFailed = this.store.selectSignal(state => state.formReportState.loadFailed);
  /** Null until the reports and the forms that they are about are known. */
  protected readonly reports = computed(() => {
    // Without the forms nothing is mapped: a form that is merely not loaded yet would otherwise be
    // listed as no longer available.
    const forms = this.availableForms();
    return forms && this.formReportList()?.map(report => listed(report, findForm(forms, report.reportDetail.formId)));
  });
  protected readonly filteredReports = computed(() => search(this.reports() ?? [], this.searchTerm()));

  constructor() {
    inject(AnalyticService).setPageName('Report List Page');
    // once the page has come to rest
    const timer = setTimeout(() => this.load(), 500);
    // A page destroyed within the 500 ms never loads; once the timer has fired, clearing it does
    // nothing.
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  }

  /**
   * Ionic runs this on each entry, also on a return to a page kept in the stack, where the
   * constructor does not run again.
   */
  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('Report Detail Page');
    // a browser's Forward opens none again: it may be about forms that only some may see
    this.reportService.selectedReport = null;
  }

  /**
   * A refusal leaves the service untouched. Otherwise selectedStaff is emptied along with the new
   * choice, so that a person chosen earlier does not carry over to this report.
   */
  protected async open({ report, formCategory }: ListedReport): Promise<void> {
    if (!(await this.openSavedForm.mayOpenReport(formCategory))) return;
    Object.assign(this.reportService, { selectedReport: report, selectedStaff: null });
    await this.navController.navigateForward('report-form-instance-list');
  }

  protected readonly add = (): void => {
    if (this.connectionCheck.mayUseFeature()) void this.navController.navigateForward('report-add');
  };

  /**
   * Takes one snapshot of the store: if the organisation or the user is absent, nothing is
   * requested and nothing is scheduled to try again.
   */
  protected load(): void {
    const { organisationState, userState } = this.store.getState();
    if (!organisationState || !userState.user) return;
    this.reportActions.loadFormReportList(organisationState.organisationId, userState.user.userId);
  }
}

/**
 * A report whose form is not among the available ones keeps its row, with a substitute name, no
 * category and blank question texts.
 */
function listed(report: FormReport, form: Form | undefined): ListedReport {
  const { answerDateOption, selectedQuestions } = report.reportDetail;
  const textOf = (questionId: number) =>
    form?.questions.find(question => question.questionId === questionId)?.questionText ?? '';
  // The answer date joins as one more question, so its filter is worded by the same code and comes
  // last.
  const selections = [
    ...selectedQuestions.map(selection => ({ ...selection, text: textOf(selection.question.questionId) })),
    { ...answerDateOption, text: 'Answer Date' },
  ];
  // A selection without a condition adds no filter. Labels Equals and Today read as Equals Today;
  // a condition without a value is its label alone.
  return {
    report,
    formName: form?.name ?? 'No longer Available',
    formCategory: form?.formCategory,
    filters: selections.flatMap(({ filtering, text }) =>
      filtering?.condition
        ? { question: text, filter: [filtering.condition.label, filtering.value?.label].filter(Boolean).join(' ') }
        : [],
    ),
  };
}
