import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { DatePipe } from '@angular/common';
import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import dayjs from 'dayjs';
import { filter, merge, skip, type Subscription } from 'rxjs';
import { BulletinActions } from '../../bulletins/bulletin-actions';
import { withoutWorkflows } from '../../bulletins/bulletin-list';
import { AnalyticService } from '../../notifications/analytic-service';
import { EventService } from '../../services/event-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { SelectedSiteLabelComponent } from '../../sites/selected-site-label.component';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { editionOf } from '../../store/edition';
import { toSearchText } from '../../store/search-by';
import { FirstRowsDirective } from '../../ui/first-rows.directive';
import { justChanged } from '../../ui/just-changed';
import { LinkedTextComponent } from '../../ui/linked-text.component';
import { LoadingSkeletonComponent } from '../../ui/loading-skeleton.component';
import { NoRowsComponent } from '../../ui/no-rows.component';
import { StaffNamePipe } from '../../ui/staff-name.pipe';
import { readZoomScale } from '../../ui/zoom-scale';
import { isToBeSubmitted } from '../../workflow/workflow-container';
import type { Answer, FormAndInstance, QuestionAndAnswer } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { isHeaderQuestion } from '../engine/form-logic';
import { addRepeatButtons, type RepeatButton } from '../engine/form-question-helper';
import { FormService } from '../engine/form-service';
import { isSameInstance } from '../engine/instance-identity';
import { rowKey, rowKeyOfAnswer, sectionAround } from '../engine/question-rows';
import { type CardSettings, QuestionRowComponent } from '../inline/question-row.component';
import { countAttachments, FormAnswering, hasTooManyAttachments } from './form-answering';
import { FormMenu } from './form-menu';
import { FormSignOff } from './form-sign-off';
import { rootPageOf } from './root-page';

/** Cards are 120 px high and 12 px apart; rugged tablets with large type have more room. */
const ROW_HEIGHT = 132;
const LARGE_ROW_HEIGHT = 152;

/** The note on the form as a whole, which stands first. */
interface NoteRow {
  answerType: typeof Configuration.FORM_ACTION_REQUIRED;
  text: string;
}

type ListedRow = QuestionAndAnswer | RepeatButton | NoteRow;

const isButton = (row: ListedRow): row is RepeatButton => 'repeated' in row;
const isNote = (row: ListedRow): row is NoteRow => row.answerType === Configuration.FORM_ACTION_REQUIRED;

function keyOf(row: ListedRow): string {
  if (isNote(row)) return row.answerType;
  return isButton(row) ? row.answerType + rowKey(row.repeated) : rowKey(row);
}

/** One may still slide out while the next one opens. */
let pagesOpen = 0;

/** Where a form is filled in. */
@Component({
  selector: 'app-dynamic-form',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    DatePipe,
    FirstRowsDirective,
    IonBackButton,
    IonButton,
    IonButtons,
    IonFooter,
    IonHeader,
    IonIcon,
    IonSearchbar,
    IonTitle,
    IonToolbar,
    LinkedTextComponent,
    LoadingSkeletonComponent,
    NoRowsComponent,
    QuestionRowComponent,
    SelectedSiteLabelComponent,
    StaffNamePipe,
  ],
  providers: [FormAnswering, FormMenu, FormSignOff],
  templateUrl: './dynamic-form.page.html',
  styleUrl: './dynamic-form.page.scss',
})
export class DynamicFormPage {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly store = inject(AppStore);
  protected readonly answering = inject(FormAnswering);
  protected readonly menu = inject(FormMenu);
  protected readonly signOff = inject(FormSignOff);

  /** The form opened next belongs to another page, also while this one still slides out. */
  private readonly hasEnded = signal(false);
  private readonly opened = this.store.selectSignal(state => state.formState.selectedFormAndInstance);
  private readonly selected = computed(() => (this.hasEnded() ? null : this.opened()));
  /** Stays when the selection is lost. */
  protected readonly formAndFI = linkedSignal<FormAndInstance | null, FormAndInstance | null>({
    source: this.selected,
    computation: (selected, former) => selected ?? former?.value ?? null,
  });
  protected readonly isOZT = this.store.selectSignal(state => editionOf(state) === 'ostrel');
  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  private readonly selectedDate = this.store.selectSignal(state => state.selectedDate);
  private readonly isSigning = this.store.selectSignal(state => state.formState.isSigning);
  private readonly workflowContainers = this.store.selectSignal(
    state => state.workflowContainerState.workflowContainers,
  );
  protected readonly currentDate = this.store.selectSignal(state => state.currentDate);

  protected readonly settings = signal<CardSettings>({
    enableInlineAnswers: false,
    showInlineDateShortcuts: false,
    showColourCodedDate: false,
  });
  /** The rows that nobody sees yet come after the others. */
  protected readonly hasEntered = signal(false);
  protected readonly showFormDetails = signal(false);
  protected readonly showSearchBar = signal(false);
  protected readonly searchTerm = signal('');
  /** The equipment that the form asks about may be known only after it was opened. */
  protected readonly hasNewRows = justChanged(this.store.selectSignal(state => state.formState.rowsRenewed));
  /** The one answer that a report asks for. */
  private readonly reportedAnswer = signal<Answer | null>(null);

  protected readonly rowHeight =
    (document.body.classList.contains('et51FontSize') ? LARGE_ROW_HEIGHT : ROW_HEIGHT) * readZoomScale();
  /** As many as there is room for under the head of the page. */
  protected readonly firstRows = Math.floor((innerHeight - 200) / this.rowHeight);
  protected readonly keyOf = (_: number, row: ListedRow) => keyOf(row);
  protected readonly isButton = isButton;
  protected readonly isNote = isNote;
  protected readonly repeatQuestion = Configuration.FORM_REPEAT_QUESTION;
  protected readonly isSection = ({ answerType }: ListedRow) => answerType === Configuration.SECTION_ANSWER_TYPE;
  protected readonly isActive = (row: QuestionAndAnswer) => this.answering.activeKey() === rowKey(row);

  private readonly rows = computed((): ListedRow[] => {
    const rows = this.formAndFI()?.questionsAndAnswers ?? [];
    const reported = this.reportedAnswer();
    const asked = reported && rowsAround(rows, rowKeyOfAnswer({ ...reported, repeatId: reported.repeatId ?? 0 }));
    if (asked) return addRepeatButtons(asked, true);
    const term = toSearchText(this.searchTerm());
    if (term) return rows.filter(row => !row.shouldHide && textOf(row).includes(term));
    return addRepeatButtons(rows).filter(row => isButton(row) || !row.shouldHide);
  });
  protected readonly listed = computed((): ListedRow[] => {
    const text = this.formAndFI()?.actionRequired;
    const isWanted = text && toSearchText(text).includes(toSearchText(this.searchTerm()));
    return isWanted ? [{ answerType: Configuration.FORM_ACTION_REQUIRED, text }, ...this.rows()] : this.rows();
  });
  protected readonly isReadOnly = computed(() => !!this.formAndFI()?.showCorrectAnswers);
  protected readonly attachmentCount = computed(() => countAttachments(this.formAndFI()?.questionsAndAnswers ?? []));
  protected readonly hasTooManyAttachments = computed(() => hasTooManyAttachments(this.attachmentCount()));
  /** Of an instance that was filled in for another day than the one on show. */
  protected readonly completedFor = computed(() => {
    const { answerDate, whenCreated } = this.formAndFI() ?? {};
    const isOnShow = dayjs(Number(answerDate)).isSame(dayjs(this.selectedDate() ?? undefined), 'day');
    return answerDate && whenCreated && !isOnShow ? Number(answerDate) : null;
  });
  /** A reminder also opens a form for another day than the one on show. */
  protected readonly day = computed(() => {
    const answerDate = this.formAndFI()?.answerDate;
    return answerDate ? dayjs(Number(answerDate)).format('YYYY-MM-DD') : this.selectedDate();
  });
  private readonly dailyChecklists = this.store.selectSignal(state => state.formState.scheduledForms.daily);
  /** Of a checklist that is due at several times, the one under which the list has it. */
  protected readonly dueTime = computed(() => {
    const open = this.formAndFI();
    if (!open?.form.isCheckList || open.form.formFrequencyIdentifier !== 'Daily') return null;
    return this.dailyChecklists().find(listed => isSameInstance(listed, open))?.form.timesOfDay ?? open.timesOfDay;
  });
  protected readonly isComplete = computed(() => {
    const open = this.formAndFI();
    return !!open && open.numAnsweredQuestions >= open.numMandatoryQuestions;
  });
  protected readonly isQuiz = computed(() => this.formAndFI()?.form.formPurpose === 'Quiz');
  protected readonly canSave = computed(() => {
    const open = this.formAndFI();
    if (!open || this.isReadOnly() || this.isSigning()) return false;
    if (!this.isComplete()) return !this.isQuiz() && open.isDirty;
    return open.isDirty || !open.numMandatoryQuestions || !open.isComplete || this.isToBeSubmitted();
  });
  /** Saving it again leads to its approval, also when there is nothing to correct. */
  private readonly isToBeSubmitted = computed(() => {
    const { formInstanceId, workflowContainerId } = this.formAndFI() ?? {};
    const container = this.workflowContainers()?.find(held => held.workflowContainerId === workflowContainerId);
    return isToBeSubmitted(container, formInstanceId);
  });
  protected readonly hasFormNote = computed(() => {
    const open = this.formAndFI();
    return !!open && !!(open.actionRequired || open.createBulletin || withoutWorkflows(open.bulletins).length);
  });

  private readonly viewport = viewChild(CdkVirtualScrollViewport);
  private readonly searchbar = viewChild(IonSearchbar);
  private readonly listHeight = signal(0);
  /** Longer than the page. */
  protected readonly isLong = computed(() => this.listed().length * this.rowHeight > this.listHeight());
  /** Shown once it has been drawn. */
  private rowToShow = '';
  private handedOver: Partial<Pick<FormService, 'answerToHighlight' | 'selectedRepeatedAnswer'>> = {};
  private leaving?: Subscription;

  constructor() {
    inject(AnalyticService).setPageName('Form Page');
    pagesOpen += 1;
    this.formActions.editingForm();
    void this.readSettings();
    this.followCards();
    this.followNavigation();
    this.readHandedOver();
    effect(() => {
      const open = this.selected();
      if (!open) return;
      untracked(() => {
        // an answer that was on its way before the signature may land now
        if (!this.isSigning()) this.appActions.hideLoading();
        if (open.showScore) void this.menu.presentScore(open);
      });
      if (this.rowToShow) setTimeout(() => this.showRow(), 500);
    });
    effect(onCleanup => {
      const list = this.viewport()?.elementRef.nativeElement;
      if (!list) return;
      const resizes = new ResizeObserver(() => this.listHeight.set(list.clientHeight));
      resizes.observe(list);
      onCleanup(() => resizes.disconnect());
    });
    effect(async () => (await this.searchbar()?.getInputElement())?.focus());
    inject(DestroyRef).onDestroy(() => this.close());
  }

  ionViewWillEnter(): void {
    this.leaving?.unsubscribe();
    if (this.hasEnded()) this.readHandedOver();
    this.hasEnded.set(false);
    this.appActions.setCurrentPage('formPage');
  }

  /** What is opened from now on is another page's, unless this one is entered again. */
  ionViewWillLeave(): void {
    // whoever leaves a form while it is saved does not wait for it
    if (this.isSigning()) this.appActions.hideLoading();
    this.leaving = this.store
      .select(state => state.formState.formsOpened)
      .pipe(skip(1))
      .subscribe(() => this.hasEnded.set(true));
  }

  ionViewDidEnter(): void {
    this.hasEntered.set(true);
  }

  /** Also asked for when the user leaves. */
  sign(): void {
    void this.signOff.saveFromButton();
  }

  protected async openMoreMenu(tap: Event): Promise<void> {
    const part = await this.menu.openMoreMenu(tap);
    if (part === 'details') this.showFormDetails.update(isShown => !isShown);
    if (part === 'search') this.toggleSearch();
  }

  protected async repeatSection(section: QuestionAndAnswer): Promise<void> {
    if (this.isReadOnly()) return;
    this.rowToShow = rowKey({ ...section, repeatId: (section.repeatId ?? 0) + 1 });
    const preventAutoTimeAnswers = !!(await this.localSettingsService.getChangeAutoTimeSettings());
    this.formActions.dynamicFormSectionRepeat(section, preventAutoTimeAnswers);
  }

  protected repeat({ answerType, repeated }: RepeatButton): void {
    if (answerType === Configuration.FORM_REPEAT_SECTION) void this.repeatSection(repeated);
    else if (!this.isReadOnly()) this.formActions.dynamicFormQuestionRepeat(repeated);
  }

  protected deleteSection(tap: Event, section: QuestionAndAnswer): void {
    tap.stopPropagation();
    const open = this.formAndFI();
    if (open && !this.isReadOnly()) this.formActions.deleteDynamicFormSection(open.questionsAndAnswers, section);
  }

  protected showWhole({ questionText }: QuestionAndAnswer): void {
    this.appActions.showAlertMessage(' ', questionText);
  }

  protected goToBottom(): void {
    this.viewport()?.scrollTo({ bottom: 0, behavior: 'smooth' });
  }

  protected toggleSearch(): void {
    this.searchTerm.set('');
    this.showSearchBar.update(isShown => !isShown && !this.reportedAnswer());
  }

  private async readSettings(): Promise<void> {
    const settings = this.localSettingsService;
    const [enableInlineAnswers, showInlineDateShortcuts, showColourCodedDate] = await Promise.all([
      settings.getInlineAnswerSettings(),
      settings.getShowInlineDateShortcutButtons(),
      settings.getColourCodeSettings(),
    ]);
    this.settings.set({
      enableInlineAnswers: !!enableInlineAnswers,
      showInlineDateShortcuts: !!showInlineDateShortcuts,
      showColourCodedDate: !!showColourCodedDate,
    });
  }

  private followCards(): void {
    const events = inject(EventService);
    merge(events.inlineYesNoAnswerValueChangeEvent, events.inlineDefaultAnswerValueChangeEvent)
      .pipe(
        filter(() => !this.hasEnded()),
        takeUntilDestroyed(),
      )
      .subscribe(change => void this.answering.applyChange(change));
    events.inlineDateTimeAnswerValueChangeEvent
      .pipe(
        filter(() => !this.hasEnded()),
        takeUntilDestroyed(),
      )
      .subscribe(({ question }) => question.answer && this.answering.saveAnswer(question, question.answer));
  }

  /** A copy of a form opens on the page that shows it. */
  private followNavigation(): void {
    const router = inject(Router);
    this.menu.readNavigation(router.currentNavigation()?.extras.state ?? null);
    router.events
      .pipe(
        filter(event => event instanceof NavigationEnd && event.url.split('?')[0].endsWith('/dynamic-form')),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.menu.readNavigation(history.state));
  }

  private readHandedOver(): void {
    const { answerToHighlight, selectedRepeatedAnswer } = this.formService;
    this.handedOver = { answerToHighlight, selectedRepeatedAnswer };
    this.reportedAnswer.set(selectedRepeatedAnswer);
    this.rowToShow = answerToHighlight ? rowKeyOfAnswer(answerToHighlight) : '';
  }

  private showRow(): void {
    const place = this.listed().findIndex(row => keyOf(row) === this.rowToShow);
    if (place < 0 || !this.viewport()) return;
    this.rowToShow = '';
    this.viewport()?.scrollToIndex(place, 'smooth');
  }

  private close(): void {
    this.leaving?.unsubscribe();
    pagesOpen -= 1;
    if (!pagesOpen) this.formActions.editingFormDone();
    // the next page may have been handed its own
    const { answerToHighlight, selectedRepeatedAnswer } = this.formService;
    if (answerToHighlight === this.handedOver.answerToHighlight) {
      Object.assign(this.formService, { answerToHighlight: null, relatedActionId: null });
      this.bulletinActions.selectBulletin(null);
    }
    if (selectedRepeatedAnswer === this.handedOver.selectedRepeatedAnswer) {
      this.formService.selectedRepeatedAnswer = null;
    }
    // also one that is still on its way
    if (!this.hasEnded()) this.formActions.unselectFormAndInstance();
  }
}

const textOf = ({ answer }: QuestionAndAnswer) => toSearchText(String(answer?.displayValue ?? ''));

/** The row with its whole section, or else with its repeats; null when the form does not have it. */
function rowsAround(rows: readonly QuestionAndAnswer[], key: string): QuestionAndAnswer[] | null {
  const place = rows.findIndex(row => rowKey(row) === key);
  if (place < 0) return null;
  const { start, end } = sectionAround(rows, place);
  return start < 0
    ? rows.filter(({ questionId }) => questionId === rows[place].questionId)
    : rows.slice(start, end).filter(row => isHeaderQuestion(row.answerType) || !row.shouldHide);
}
