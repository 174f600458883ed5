import { CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { filter, merge, skip } from 'rxjs';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { SelectedSiteLabelComponent } from '../../sites/selected-site-label.component';
import { type DateRangeKey, type DateRangeSelection, DateRangeService } from '../../ui/date-range-service';
import { MenuSheet } from '../../ui/menu-sheet';
import { NoRowsComponent } from '../../ui/no-rows.component';
import { PageHeadComponent } from '../../ui/page-head.component';
import { RowHeightsDirective } from '../../ui/row-heights.directive';
import { SelectDateRangeButtonComponent } from '../../ui/select-date-range-button.component';
import { readZoomScale } from '../../ui/zoom-scale';
import { AddFormButtonComponent } from '../../work/add-form-button.component';
import { SignedForms } from '../../workflow/signed-forms';
import { FormActions } from '../engine/form-actions';
import { sourceOf } from '../engine/listed-periods';
import { OpenSavedForm } from './open-saved-form';
import { SavedFormInstanceComponent } from './saved-form-instance.component';
import { buildSavedFormRows, type SavedForm, type SavedFormRow, toSavedForm } from './saved-form-list';

const DAY = 24 * 60 * 60_000;

/** What "Edit existing" opens the page for; the menu asks for nothing. */
interface Opening {
  titleOverride?: string;
  searchPrefill?: string;
}

/** The forms that were filled in during a period at the selected site. */
@Component({
  selector: 'app-saved-form-instances',
  imports: [
    AddFormButtonComponent,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    IonButton,
    IonIcon,
    IonSearchbar,
    NoRowsComponent,
    PageHeadComponent,
    RowHeightsDirective,
    SavedFormInstanceComponent,
    SelectDateRangeButtonComponent,
    SelectedSiteLabelComponent,
  ],
  templateUrl: './saved-form-instances.page.html',
  styleUrl: './saved-form-instances.page.scss',
})
export class SavedFormInstancesPage {
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly menuSheet = inject(MenuSheet);
  private readonly navController = inject(NavController);
  private readonly openSavedForm = inject(OpenSavedForm);
  private readonly popoverController = inject(PopoverController);
  private readonly signedForms = inject(SignedForms);
  private readonly store = inject(AppStore);

  private readonly circumstances = this.store.getState();
  private readonly startOfWeekDay = this.circumstances.organisationState?.startOfWeekDay ?? 0;
  private readonly dateRanges = inject(DateRangeService);
  /** The page may stay open over night. */
  private readonly day = this.store.selectSignal(state => state.selectedDate ?? undefined);
  private readonly weeks = computed(() => ({
    startOfWeek: Number(this.dateRanges.computePeriodRange(this.day(), 'thisWeek', this.startOfWeekDay)[0]),
    startOfLastWeek: Number(this.dateRanges.computePeriodRange(this.day(), 'lastWeek', this.startOfWeekDay)[0]),
  }));

  /** Each opening begins anew; whoever comes back finds the page as it was left. */
  private readonly opening = signal<Opening>(history.state ?? {});
  protected readonly title = computed(() => this.opening().titleOverride ?? 'Saved Forms');
  protected readonly searchTerm = linkedSignal(() => this.opening().searchPrefill ?? '');
  private readonly rangeKey = this.atFirst((): DateRangeKey => 'last7');
  protected readonly range = computed(() =>
    this.dateRanges.getInitialPayload(this.day(), this.rangeKey(), this.startOfWeekDay),
  );
  protected readonly category = this.atFirst(() => 'All');
  private readonly showMyFormOnly = this.atFirst(() => editionOf(this.circumstances) === 'kelvo');
  private readonly showIncompleteOnly = this.atFirst(() => false);
  /** Complete forms come back week by week. */
  private readonly hidesComplete = this.atFirst(() => ({
    thisWeek: false,
    lastWeek: false,
    older: false,
    month: false,
  }));

  private readonly categories = this.store.selectSignal(state => state.formState.formCategoryList);
  private readonly loaded = this.store.selectSignal(state => state.formState.formInstances);
  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  private readonly checkInFormId = this.store.selectSignal(state => state.globalConstant?.checkInCheckOutInitialFormId);
  private readonly listedPeriods = this.store.selectSignal(state => state.formState.listedPeriods);
  /** Whether the server has listed the period; undefined while it is asked. */
  private readonly isKnown = computed(() => {
    const { startDate, endDate } = this.range();
    // of a whole period the device knows only what somebody has looked at
    const heard = this.listedPeriods().filter(({ source }) => source !== 'device');
    const source = sourceOf(heard, Number(startDate), Number(endDate));
    return source === undefined ? undefined : source === 'server';
  });
  protected readonly isLoading = computed(() => this.isKnown() === undefined);
  private readonly isOnline = this.store.selectSignal(state => state.networkStatus);
  protected readonly failure = computed(() =>
    this.isOnline() ? 'The list could not be loaded.' : 'No network: some forms may be missing here.',
  );
  /** The page lies under another one: its rows stay as they are, for the user to come back to the same place. */
  private readonly isCovered = signal(false);

  protected readonly rows = linkedSignal<SavedFormRow[] | null, SavedFormRow[]>({
    source: () => (this.isCovered() ? null : this.buildRows()),
    computation: (rows, former) => rows ?? former?.value ?? [],
  });
  private readonly zoom = readZoomScale();
  protected readonly heights = computed(() =>
    this.rows().map(row => ('header' in row ? 31 : 'nothing' in row ? 49 : 'rest' in row ? 184 : 101) * this.zoom),
  );
  protected readonly keyOf = (place: number, row: SavedFormRow) =>
    'form' in row ? (row.form.formInstanceId ?? -row.form.localId) : 'header' in row ? row.header : `other ${place}`;

  constructor() {
    this.load();
    this.followOpenings();
    merge(
      this.store.select(state => state.siteState.selectedSite?.siteId).pipe(skip(1)),
      this.store.select(state => state.selectedDate).pipe(skip(1)),
    )
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.load());
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('saved-form-instance-list');
    void this.signedForms.readCopies();
    // the site may have been opened anew since
    if (this.isCovered() && this.isLoading()) this.load();
    this.isCovered.set(false);
  }

  ionViewDidLeave(): void {
    this.isCovered.set(true);
  }

  protected chooseRange({ range }: DateRangeSelection): void {
    if (range === this.rangeKey()) return;
    this.rangeKey.set(range);
    this.load();
  }

  protected async chooseCategory(): Promise<void> {
    const items = (this.categories() ?? []).map(({ name }) => ({ label: name, selected: name === this.category() }));
    const chosen = await this.menuSheet.choose('Form Category', items);
    if (chosen) this.category.set(chosen.label);
  }

  protected async presentOptions(event: Event): Promise<void> {
    const { SavedFormsOptionComponent } = await import('./saved-forms-option.component');
    const popover = await this.popoverController.create({
      component: SavedFormsOptionComponent,
      componentProps: {
        showIncompleteOnly: this.showIncompleteOnly(),
        showMyFormOnly: this.showMyFormOnly(),
        showMyFormToggle: this.store.getState().userState.userFeatures.viewOtherUsersSavedForms,
      },
      cssClass: 'popover-width',
      event,
      htmlAttributes: { 'aria-label': 'Options' },
    });
    await popover.present();
    const { data } = await popover.onDidDismiss<{ showMyFormOnly: boolean; showIncompleteOnly: boolean }>();
    if (!data) return;
    this.showMyFormOnly.set(data.showMyFormOnly);
    this.hideComplete(data.showIncompleteOnly);
  }

  protected open(form: SavedForm): void {
    void this.openSavedForm.open(form);
  }

  protected upload(tap: Event, form: SavedForm): void {
    tap.stopPropagation();
    if (!this.store.getState().networkStatus) {
      this.appActions.showAlertMessage('Please connect to network to upload the form');
      return;
    }
    this.appActions.showLoadingWithMessage('Uploading the form...');
    this.appActions.uploadOfflineData(form);
  }

  protected openReports(): void {
    void this.navController.navigateForward('report-form-list');
  }

  private atFirst<Value>(computation: () => Value) {
    return linkedSignal({ source: this.opening, computation });
  }

  /** The menu and "Edit existing" hand over a state, be it an empty one; a way back has none. */
  private followOpenings(): void {
    const router = inject(Router);
    router.events
      .pipe(
        filter(event => event instanceof NavigationEnd || event instanceof NavigationSkipped),
        filter(({ url }) => url === '/saved-form-instance-list'),
        skip(1),
        takeUntilDestroyed(),
      )
      .subscribe(() => {
        const { trigger, extras } = router.currentNavigation() ?? {};
        if (trigger !== 'imperative' || !extras?.state) return;
        this.opening.set({ ...extras.state });
        this.load();
      });
  }

  private buildRows(): SavedFormRow[] {
    const site = this.selectedSite();
    const forms = (this.loaded() ?? [])
      .filter(
        form =>
          !form.pinnedInstance &&
          (!form.initialFormId || form.initialFormId !== this.checkInFormId()) &&
          (!site || form.siteId === site.siteId),
      )
      .map(form => toSavedForm(form, this.categories()));
    return buildSavedFormRows(forms, {
      ...this.weeks(),
      range: this.range(),
      category: this.category(),
      searchTerm: this.searchTerm(),
      createdByStaffId: this.showMyFormOnly() ? (this.circumstances.userState.user?.staffId ?? -1) : null,
      hidesComplete: this.hidesComplete(),
      isKnown: !!this.isKnown(),
    });
  }

  private hideComplete(isHidden: boolean): void {
    this.showIncompleteOnly.set(isHidden);
    const set = (change: Partial<Record<'thisWeek' | 'lastWeek' | 'older' | 'month', boolean>>) =>
      this.hidesComplete.update(groups => ({ ...groups, ...change }));
    set({ thisWeek: isHidden, month: isHidden, ...(isHidden && { lastWeek: true, older: true }) });
    if (isHidden) return;
    setTimeout(() => set({ lastWeek: this.showIncompleteOnly() }), 400);
    setTimeout(() => set({ older: this.showIncompleteOnly() }), 800);
  }

  protected load(): void {
    const { organisationState, siteState } = this.store.getState();
    const { startDate, endDate } = this.range();
    // long periods come without answers
    const isLong = Math.floor((Number(endDate) - Number(startDate)) / DAY) > 7;
    this.formActions.loadFormInstanceList(
      startDate,
      endDate,
      organisationState?.organisationId ?? -1,
      null,
      siteState.selectedSite?.siteId ?? -1,
      null,
      null,
      0,
      isLong,
    );
  }
}
