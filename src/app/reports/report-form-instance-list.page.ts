/*
 * Shows the instances of one form as a grid that can be searched, sorted and changed in bulk. Rows
 * pass through a chain of computed signals: instances from the store are narrowed to form and
 * site, built into a grid, sorted, searched, and cut to the part that is drawn. Loading only asks
 * an action to fill the store; the periods listed there tell whether the report's days are
 * covered. A new grid resets the sorting but carries the ticks over. The bulk change waits several
 * times for people and the server, so it looks its rows up again before it saves.
 */
import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Capacitor } from '@capacitor/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import { merge, skip } from 'rxjs';
import { EquipmentCodes } from '../equipment/equipment-codes';
import { AnswerPopup } from '../forms/answers/answer-popup';
import { type AnswerEditResult, fillAnswer } from '../forms/engine/fill-answer';
import type { Form, Question } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { createNewAnswer } from '../forms/engine/form-logic';
import { DAY_COLOURS } from '../forms/inline/date-time.component';
import { isEmpty } from '../forms/screens/form-answering';
import { OpenSavedForm } from '../forms/screens/open-saved-form';
import { AnalyticService } from '../notifications/analytic-service';
import type { Staff } from '../people/staff';
import { StaffModel } from '../people/staff-model';
import { ActionSheet } from '../services/action-sheet';
import { ConnectionCheck } from '../services/connection-check';
import { EventService } from '../services/event-service';
import { Modals } from '../services/modals';
import { PhoneOrientation } from '../services/phone-orientation';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import { findBy } from '../store/find-by';
import { isSaved } from '../store/record-save';
import { searchBy } from '../store/search-by';
import { workWhileSignedIn } from '../store/while-signed-in';
import { MissingPartComponent } from '../ui/missing-part.component';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { SearchFieldComponent } from '../ui/search-field.component';
import { readZoomScale } from '../ui/zoom-scale';
import { SignedForms } from '../workflow/signed-forms';
import type { FormReport, ReportDefinition } from './form-report';
import { FormReportActions } from './form-report-actions';
import { ReportService } from './form-report-service';
import {
  answerDateOf,
  answerToOpen,
  buildGrid,
  columnsOf,
  defaultSortColumn,
  findRows,
  type ReportCell,
  type ReportGridRow,
  type SortColumn,
  sortRows,
} from './report-grid';

/**
 * The drawing of rows relies on each having this height, times the zoom, for the room above and
 * below is counted in rows.
 */
const ROW_HEIGHT = 56;
/** More than any screen shows, with some to spare on both sides. */
const ROWS_DRAWN = 70;
const ROWS_SPARE = 20;
const NARROW_PX = 420;
const A_WEEK = 7;

const findForm = findBy<Form, 'formId'>('formId');
const findReport = findBy<FormReport, 'formReportId'>('formReportId');
/**
 * Searches the text as displayed. The line break keeps the end of one cell and the start of the
 * next from reading as one word.
 */
const search = searchBy<ReportGridRow>(({ answers }) => answers.map(({ displayValue }) => displayValue).join('\n'));

/** The answers to a report's questions side by side: to search, sort, open, and change in bulk. */
@Component({
  selector: 'app-report-form-instance-list',
  imports: [
    IonButton,
    IonFooter,
    IonIcon,
    IonToolbar,
    MissingPartComponent,
    NoRowsComponent,
    PageHeadComponent,
    SearchFieldComponent,
  ],
  templateUrl: './report-form-instance-list.page.html',
  styleUrl: './report-form-instance-list.page.scss',
})
export class ReportFormInstanceListPage {
  private readonly actionSheet = inject(ActionSheet);
  private readonly alertController = inject(AlertController);
  private readonly answerPopup = inject(AnswerPopup);
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly equipmentCodes = inject(EquipmentCodes);
  private readonly formActions = inject(FormActions);
  private readonly formReportActions = inject(FormReportActions);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly openSavedForm = inject(OpenSavedForm);
  private readonly orientation = inject(PhoneOrientation);
  private readonly reportService = inject(ReportService);
  private readonly signedForms = inject(SignedForms);
  /**
   * Fields are initialised from top to bottom: the report, its definition and the days below need
   * this one and the report service to be there already.
   */
  private readonly store = inject(AppStore);

  /** Not one that was deleted, nor that of another user. */
  private readonly selectedReport = findReport(
    this.store.getState().formReportState.formReportList,
    this.reportService.selectedReport?.formReportId ?? -1,
  );
  /**
   * Undefined when the report was not found. The signals below have to bear that, because the page
   * is still built while the constructor sends the user back.
   */
  private readonly definition = this.selectedReport?.reportDetail;
  /** Whoever signed the first bulk change signs the next ones, too. */
  private selectedStaff: Staff | null = this.reportService.selectedStaff;

  private readonly availableForms = this.store.selectSignal(state => state.formState.availableForms);
  private readonly formInstances = this.store.selectSignal(state => state.formState.formInstances);
  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly isAnyListLoading = this.store.selectSignal(
    ({ formState }) => formState.isLoadingData.loadingFormInstances,
  );
  protected readonly isSaving = this.store.selectSignal(state => state.formReportState.bulkSave === 'saving');

  /**
   * The id is that of a version, so a newer version of the same form does not match.
   */
  protected readonly matchingForm = computed(() => findForm(this.availableForms(), this.definition?.formId ?? -1));
  /** The form has new versions, or is gone. */
  protected readonly isFormMissing = computed(() => !!this.availableForms() && !this.matchingForm());
  protected readonly columns = computed(() => {
    const form = this.matchingForm();
    return form && this.definition ? columnsOf(form, this.definition) : [];
  });
  /** Long lists bring instances without answers, which say nothing here. */
  private readonly instances = computed(
    () => {
      // Without a selected site, the instances of all sites are shown.
      const site = this.selectedSite();
      return (this.formInstances() ?? []).filter(
        ({ answers, formId, siteId }) =>
          formId === this.definition?.formId && answers && (!site || siteId === site.siteId),
      );
    },
    // what happens to other forms leaves the grid alone, with all that is ticked
    { equal: (one, other) => one.length === other.length && one.every((instance, place) => instance === other[place]) },
  );
  /**
   * A new grid may bring other row objects for the same records, so rows kept from a former one
   * are matched with findRows() and not looked up directly.
   */
  private readonly grid = computed(() =>
    buildGrid(
      this.instances(),
      this.columns(),
      this.definition?.answerDateOption?.filtering,
      this.store.getState().staffState.staffList,
      this.matchingForm(),
    ),
  );

  protected readonly sorting = linkedSignal<ReportGridRow[], { column: SortColumn; isAscending: boolean }>({
    source: this.grid,
    // Untracked, so that the grid alone decides when the sorting starts over.
    computation: rows => ({ column: defaultSortColumn(rows, untracked(this.columns)), isAscending: true }),
  });
  /**
   * Taken out on its own, so that turning the direction, which leaves the column as it is, does
   * not sort the rows again.
   */
  private readonly sortColumn = computed(() => this.sorting().column);
  private readonly ascending = computed(() => sortRows(this.grid(), this.sortColumn(), this.columns()));
  /**
   * Reverses a copy: reversing in place would turn round the sorted rows that the computed signal
   * above keeps.
   */
  private readonly displayData = computed(() =>
    this.sorting().isAscending ? this.ascending() : this.ascending().toReversed(),
  );
  protected readonly searchTerm = signal('');
  protected readonly filteredDisplayData = computed(() => search(this.displayData(), this.searchTerm()));

  /**
   * Kept apart from the ticks, because it also decides whether they stay after a bulk change.
   */
  protected readonly masterSelected = signal(false);
  /** Rows that arrive after "Select all" were not meant by it. */
  protected readonly selectedData = linkedSignal<ReportGridRow[], ReadonlySet<ReportGridRow>>({
    source: this.grid,
    // There is no former value on the first run. Ticked rows that the new grid no longer has are
    // dropped.
    computation: (rows, former) => new Set(findRows(rows, former?.value ?? [])),
  });
  /** Nobody changes what a search hides from them. */
  protected readonly selectedInSight = computed(() =>
    this.filteredDisplayData().filter(row => this.selectedData().has(row)),
  );

  /**
   * The zoom is read once, when the page is created.
   */
  protected readonly rowHeight = ROW_HEIGHT * readZoomScale();
  private readonly scroller = viewChild<ElementRef<HTMLElement>>('scroller');
  private readonly firstInSight = signal(0);
  /** The rows in sight and some around them, with the room that the others take. */
  protected readonly drawn = computed(() => {
    const rows = this.filteredDisplayData();
    // Of 500 rows with row 200 in sight, this gives 180: rows 180 to 249 are drawn, with room for
    // 180 above and 250 below. With row 490 in sight it stops at 430, so that the last 70 are
    // drawn. With 30 rows both candidates are negative, and it stays 0.
    const first = Math.max(0, Math.min(this.firstInSight() - ROWS_SPARE, rows.length - ROWS_DRAWN));
    const drawn = rows.slice(first, first + ROWS_DRAWN);
    return {
      first,
      rows: drawn.map(row => ({ row, ...writeMoment(row) })),
      before: first * this.rowHeight,
      after: (rows.length - first - drawn.length) * this.rowHeight,
    };
  });
  protected readonly showColourCodedDate = signal(false);
  protected readonly days = daysOf(this.definition);

  private readonly listedPeriods = this.store.selectSignal(state => state.formState.listedPeriods);
  private readonly selectedDate = this.store.selectSignal(state => state.selectedDate);
  /** The days of the report, which end on the one that the lists show. */
  protected readonly until = this.store.selectSignal(({ currentDate, selectedDate }) =>
    selectedDate === currentDate ? '' : ` until ${dayjs(selectedDate).format('D MMM')}`,
  );
  /** Whether the state holds all days that the report is about. */
  protected readonly isCovered = computed(() => {
    // Without a report there is nothing to wait for or to load.
    if (!this.definition) return true;
    const { formId } = this.definition;
    // Without a selected date, dayjs takes undefined as now.
    const day = dayjs(this.selectedDate() ?? undefined);
    // The last day counts as one of the days: 7 days up to 10 March start on 4 March at midnight.
    const start = day
      .startOf('day')
      .subtract(this.days - 1, 'day')
      .valueOf();
    // A single period has to span all the days; two that adjoin do not add up. One without form
    // ids holds for all forms.
    return this.listedPeriods().some(
      period =>
        period.isWhole &&
        period.start <= start &&
        period.end >= day.endOf('day').valueOf() &&
        (!period.formIds.length || period.formIds.includes(formId)),
    );
  });
  /** Until the server has listed them or could not be asked: other pages ask for lists of their own meanwhile. */
  protected readonly isLoading = computed(() => {
    // The failed request is recognised by its exact bounds, so they must come from the same
    // periodOf() and the same days as in load().
    const { start, end } = this.periodOf(this.days);
    const hasFailed = this.listedPeriods().some(
      period => !period.source && period.start === start && period.end === end,
    );
    return !this.isCovered() && !hasFailed;
  });
  /**
   * Not a signal, as it only keeps a second tap from starting another deletion.
   */
  private isDeleting = false;
  private goingBack?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(AnalyticService).setPageName('Report Detail Page');
    if (!this.selectedReport) void this.navController.navigateBack('report-form-list');
    // Until the setting has been read, dates are shown without colours.
    void inject(LocalSettingsService)
      .getColourCodeSettings()
      .then(isOn => this.showColourCodedDate.set(!!isOn));
    effect(() => {
      // The form only counts as missing once the forms are there, so no message appears while they
      // still load.
      if (!this.selectedReport || !this.isFormMissing()) return;
      this.appActions.showAlertMessage(
        'Sorry we can not load a form report for a historic versions of this form.',
        'No report available',
      );
    });
    // An instance of this form without answers calls for loading even when its days are covered,
    // since the grid leaves such instances out.
    const hasAnswers = !this.formInstances()?.some(
      ({ answers, formId }) => formId === this.definition?.formId && !answers,
    );
    if (!this.isCovered() || !hasAnswers) this.load(this.days);
    // The first value of each stream is the present state, which the line above has already dealt
    // with. After that, a change of network, site or date loads only what is not covered. Taking
    // until destroyed without an argument needs the constructor's injection context.
    merge(
      this.store.select(state => state.networkStatus).pipe(skip(1)),
      // what was listed of the former one is given up
      this.store.select(state => state.siteState.selectedSite?.siteId).pipe(skip(1)),
      this.store.select(state => state.selectedDate).pipe(skip(1)),
    )
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.isCovered() || this.load(this.days));
    // Uploaded forms can be of any kind, so this loads a week of all forms.
    inject(EventService)
      .offlineFormUploadedEvent.pipe(takeUntilDestroyed())
      .subscribe(() => this.load());
    inject(DestroyRef).onDestroy(() => {
      // whoever signs in next signs for themselves
      this.reportService.selectedStaff = null;
      // The grid may have turned the phone, and the next page should not open sideways.
      void this.orientation.lockToPortraitOnPhone();
    });
  }

  /**
   * Also runs on the way back from an opened form, for which open() had turned the phone upright.
   */
  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('Report Detail Page');
    void this.turnToLandscape();
  }

  /** The user may have gone back before a deleted report does. */
  ionViewWillLeave(): void {
    clearTimeout(this.goingBack);
  }

  /** Of the report's form for so many days, or of all forms for a week. */
  protected load(days?: number): void {
    // Without a definition the days count as covered and no instance matches, so the constructor
    // does not ask for days then, and the definition can be relied on below.
    const { start, end } = this.periodOf(days ?? A_WEEK);
    this.formActions.loadFormInstanceList(
      String(start),
      String(end),
      this.store.getState().organisationState?.organisationId ?? -1,
      days ? this.definition!.formId : null,
      null,
      null,
      null,
    );
  }

  protected sortBy(column: SortColumn): void {
    // A new column starts ascending, and the same one turns round: tapping the column already
    // sorted ascending gives descending, and another tap ascending again.
    this.sorting.update(sorting => ({ column, isAscending: sorting.column !== column || !sorting.isAscending }));
  }

  /**
   * Null for the other columns, so that just one carries a direction.
   */
  protected ariaSort(column: SortColumn): 'ascending' | 'descending' | null {
    const sorting = this.sorting();
    return sorting.column === column ? (sorting.isAscending ? 'ascending' : 'descending') : null;
  }

  protected search(term: string): void {
    this.searchTerm.set(term);
    // Found rows are shown from the first one, not from where the longer list had been scrolled
    // to. The scroller must be rendered by then.
    this.scroller()!.nativeElement.scrollTop = 0;
  }

  protected followScroll({ scrollTop }: HTMLElement): void {
    // in steps, so that not each pixel draws anew
    this.firstInSight.set(Math.floor(scrollTop / this.rowHeight / 10) * 10);
  }

  protected dayColour({ answerNumeric, answerTypeIdentifier }: ReportCell): string | null {
    if (!this.showColourCodedDate() || answerTypeIdentifier !== Configuration.DATE_ANSWER_TYPE) return null;
    // A date question without an answer gets 'none', unlike other cells, which get null. The
    // colours are indexed by day(), which counts from Sunday as 0.
    return answerNumeric ? DAY_COLOURS[dayjs(answerNumeric).day()] : 'none';
  }

  protected selectAll(isSelected: boolean): void {
    this.masterSelected.set(isSelected);
    // Ticks only what the search leaves in sight; unticking clears the hidden rows as well.
    this.selectedData.set(new Set(isSelected ? this.filteredDisplayData() : []));
  }

  /** Rows that a search hides are no longer selected then. */
  protected select(row: ReportGridRow, isSelected: boolean): void {
    const rows = this.filteredDisplayData();
    const selected = this.selectedData();
    // Built from the rows in sight, so ticks on hidden rows fall away. With two of three ticked,
    // ticking the third makes the sizes equal and sets "Select all", too.
    this.selectedData.set(new Set(rows.filter(other => (other === row ? isSelected : selected.has(other)))));
    this.masterSelected.set(this.selectedData().size === rows.length);
  }

  /** The box of a row, and the date beside it, are there to tick. */
  protected async open(row: ReportGridRow, { target }: Event): Promise<void> {
    // A tap there still reaches the row, and would open the form as well as tick it.
    if ((target as Element).closest('.check, label')) return;
    await this.orientation.lockToPortraitOnPhone();
    await this.openSavedForm.show(row.fi, 'report-form-instance-list', answerToOpen(row));
  }

  /** Gives all rows that are selected now the same answer to one question, also when others arrive meanwhile. */
  protected async editInBulk(): Promise<void> {
    // Taken before the first wait, so that later ticks or searches do not change what the user
    // meant.
    const selected = this.selectedInSight();
    const form = this.matchingForm()!;
    const questions = this.columns().map(({ question }) => ({ text: question.questionText, data: question }));
    const question = await this.actionSheet.choose(questions, 'Select Answer to Edit');
    // Dismissing the list of questions or the answer ends the change without a message.
    const result = question && (await this.upright(() => this.ask(question)));
    if (!result) return;
    // Read only after the user has answered, so that the lists are those of now.
    const { equipmentState, organisationState, staffState, userState } = this.store.getState();
    const sources = { equipment: equipmentState.equipment, staff: staffState.staffList };
    const answer = fillAnswer(result, createNewAnswer(question), question, sources);
    // A bulk change can fill answers but not clear them.
    if (isEmpty(answer)) return;
    this.selectedStaff ??=
      (await this.upright(() =>
        StaffModel.getStaffPinSigning(this.isPinRequired(), this.modals, staffState.staffList, userState.user?.staffId),
      )) ?? null;
    // Whoever cancels the signing leaves the rows as they are and is asked again next time.
    if (!this.selectedStaff) return;
    const locked = await this.findLocked(findRows(this.grid(), selected));
    if (!locked) return;
    // Looked up a second time, because the grid may have been built anew while the server was
    // asked.
    const found = findRows(this.grid(), selected);
    // The answers of a row stand in the order of the columns, so the column's place finds the
    // answer.
    const place = this.columns().findIndex(column => column.question.questionId === question.questionId);
    // Rows whose section is closed drop out first, then those that are locked. The two steps stay
    // apart because the message and the count below need both numbers.
    const asked = found.filter(({ answers }) => !answers[place]?.isClosed);
    const rows = asked.filter(({ fi }) => !locked.has(fi.formInstanceId));
    if (!rows.length && found.length) {
      // If 5 rows were found and 2 of them closed, 3 were asked; when all 3 are locked, the first
      // text applies. The second is for when no row asks the question.
      const reason = asked.length
        ? 'These records are in approval, declined, approved or closed, and cannot be changed here.'
        : 'These records do not ask this question: its section is closed there.';
      this.appActions.showAlertMessage(reason);
      return;
    }
    // The last argument counts the rows left out as locked: with 5 found, 4 asked and 1 locked, 3
    // are saved and 1 is passed.
    this.formActions.saveBulkAnswers(
      answer,
      rows,
      this.selectedStaff,
      form,
      equipmentState.equipment,
      organisationState?.startOfWeekDay ?? 0,
      organisationState?.ianaTimezone ?? '',
      asked.length - rows.length,
    );
    const hasSaved = await isSaved(this.store.select(state => state.formReportState.bulkSave));
    // After a failure the ticks stay for another try, and after "Select all" they stay for the
    // next question.
    if (!hasSaved || this.masterSelected()) return;
    const stillSelected = this.selectedData();
    // Unticks only what was saved, so rows ticked during the save remain. The saved rows are
    // matched again, as the save can bring a new grid.
    const done = new Set(findRows([...stillSelected], rows));
    this.selectedData.set(new Set([...stillSelected].filter(row => !done.has(row))));
  }

  /** The ids of those that may only be read; nothing once the user has signed out. */
  private async findLocked(rows: ReportGridRow[]): Promise<ReadonlySet<number | null | undefined> | undefined> {
    // Several rows can share one instance, which is asked about once. Instances outside a workflow
    // cannot be locked by it, and if there are no others the server is not asked at all.
    const forms = [...new Set(rows.map(({ fi }) => fi))].filter(form => form.workflowContainerId);
    if (!forms.length) return new Set();
    this.appActions.showLoading();
    const locked = await workWhileSignedIn(this.store, async signal => {
      const locked = await this.signedForms.findLocked(forms);
      // A reply that comes after signing out is dropped, and editInBulk() stops on undefined.
      return signal.aborted ? undefined : new Set(locked.map(({ formInstanceId }) => formInstanceId));
    });
    this.appActions.hideLoading();
    return locked;
  }

  protected async deleteReport(): Promise<void> {
    if (this.isDeleting) return;
    this.isDeleting = true;
    try {
      await this.upright(async () => {
        // The connection is checked after the confirmation, so it is the one at the moment of
        // deleting.
        if (!(await this.confirmDeletion()) || !this.connectionCheck.mayUseFeature()) return;
        const { staffState, userState } = this.store.getState();
        const staff = await StaffModel.getStaffPinDeleting(
          this.isPinRequired(),
          this.modals,
          staffState.staffList,
          userState.user?.staffId,
        );
        if (!staff || !userState.user) return;
        this.formReportActions.formReportDelete(this.selectedReport!.formReportId, userState.user.userId);
        // The timer is kept so that leaving the page can cancel it; otherwise a user who had
        // already gone back would be taken back once more.
        this.goingBack = setTimeout(() => void this.close(), 500);
      });
    } finally {
      // Also reached when the user cancels, so that the button works again.
      this.isDeleting = false;
    }
  }

  /** Back to the form from which the report was opened, or to the other reports. */
  private async close(): Promise<void> {
    // Nothing is popped when the page is the first of its stack, as after a direct start; then the
    // list of reports takes its place.
    if (!(await this.navController.pop())) await this.navController.navigateBack('report-form-list');
  }

  private periodOf(days: number) {
    const day = dayjs(this.selectedDate() ?? undefined);
    // Reaches one day further back than isCovered() demands: 7 days up to 10 March run from 3
    // March at midnight to the end of 10 March.
    return { start: day.startOf('day').subtract(days, 'day').valueOf(), end: day.endOf('day').valueOf() };
  }

  private async ask(question: Question): Promise<AnswerEditResult | undefined> {
    const isScanned = [Configuration.QR_CODE_ANSWER_TYPE, Configuration.BARCODE_CODE_ANSWER_TYPE].includes(
      question.answerType,
    );
    if (!isScanned) {
      // A tap beside the popup does not close it, so a half-given answer is not lost by accident.
      return this.answerPopup.edit({ questionDetail: question, disablePicture: true }, { backdropDismiss: false });
    }
    // Scanning needs the native app; in a browser a message takes its place and the change ends
    // there.
    if (!Capacitor.isNativePlatform()) {
      this.appActions.showAlertMessage('Barcode and QR code questions are not able to be edited on this device');
      return undefined;
    }
    const value = await this.equipmentCodes.scan();
    // A cancelled scan brings no value, which counts as no answer.
    return value ? { value, attachments: [] } : undefined;
  }

  /**
   * Signing a bulk change and deleting a report both ask here, so they follow the same rule.
   */
  private isPinRequired(): boolean {
    return editionOf(this.store.getState()) === 'ostrel';
  }

  private async confirmDeletion(): Promise<boolean> {
    // Ionic keeps an alert open when the handler of a button returns false, so "Yes" without the
    // right word does nothing. Capitals do not matter.
    const alert = await this.alertController.create({
      header: 'Confirmation',
      message: 'Are you sure you want to delete this report?',
      backdropDismiss: false,
      inputs: [{ name: 'word', type: 'text', placeholder: 'Type "delete" to confirm' }],
      buttons: [
        { text: 'No', role: 'cancel' },
        { text: 'Yes', role: 'confirm', handler: ({ word }: { word: string }) => word.toLowerCase() === 'delete' },
      ],
    });
    await alert.present();
    // Any other way of closing, such as the back button of the phone, counts as no.
    return (await alert.onDidDismiss()).role === 'confirm';
  }

  /** What opens over the grid of a phone is made to be read upright. */
  private async upright<Result>(show: () => Promise<Result>): Promise<Result> {
    await this.orientation.lockToPortraitOnPhone();
    try {
      return await show();
    } finally {
      // In finally, so that the grid gets its width back also after a cancelled or failed dialog.
      await this.turnToLandscape();
    }
  }

  private async turnToLandscape(): Promise<void> {
    // Measured at the moment of the call: a page already 420 pixels wide or more, as on a tablet
    // or a phone lying on its side, is left as it is.
    if (this.element.nativeElement.clientWidth < NARROW_PX) await this.orientation.lockToLandscapeOnPhone();
  }
}

/**
 * A missing definition, a missing number and values such as 1 or 45 all give a week; 2 and 30 are
 * kept.
 */
const daysOf = ({ historicDaysToLoad = 0 }: Partial<ReportDefinition> = {}) =>
  historicDaysToLoad >= 2 && historicDaysToLoad <= 30 ? historicDaysToLoad : A_WEEK;

function writeMoment({ fi, answerTime }: ReportGridRow) {
  const date = dayjs(answerDateOf(fi));
  // Day and time can come from different moments: the day is that of the instance, the time that
  // of the answer if it has one. Five past two in the afternoon reads 2:05 PM.
  return { day: date.format('DD/MM/YY'), time: dayjs(answerTime ?? date).format('h:mm A') };
}
