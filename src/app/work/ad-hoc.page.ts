import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { FormActions } from '../forms/engine/form-actions';
import { rootPageOf } from '../forms/screens/root-page';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { groupBy } from '../store/group-by';
import { searchBy } from '../store/search-by';
import { FormIconComponent } from '../ui/form-icon.component';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { MenuSheet } from '../ui/menu-sheet';
import { NoRowsComponent } from '../ui/no-rows.component';
import { openedWith } from '../ui/opened-with';
import { PageHeadComponent } from '../ui/page-head.component';
import { RowIconComponent } from '../ui/row-icon.component';
import { SearchFieldComponent } from '../ui/search-field.component';
import { FavouriteForms } from './favourite-forms';
import { findLibraryEntries, keyOf, type LibraryEntry } from './form-library';

/** What a form that is started here belongs to, as the page before says. */
interface Association {
  associatedWorkflowContainerId?: number | null;
  associatedParentTypeId?: number | null;
  associatedParentId?: number | null;
  sourceTypeId?: number | null;
  sourceId?: number | null;
}

interface Section {
  heading: string;
  entries: readonly LibraryEntry[];
}

const ALL = 'All';

/** The forms that may be started at any time. */
@Component({
  selector: 'app-ad-hoc',
  imports: [
    FormIconComponent,
    GrowingListDirective,
    IonContent,
    IonIcon,
    NoRowsComponent,
    PageHeadComponent,
    RowIconComponent,
    SearchFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './ad-hoc.page.html',
  styleUrl: './ad-hoc.page.scss',
})
export class AdHocPage {
  private readonly appActions = inject(AppActions);
  private readonly favourites = inject(FavouriteForms);
  private readonly formActions = inject(FormActions);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly store = inject(AppStore);
  private readonly translate = inject(TranslateService);

  private readonly association = openedWith<Association>();
  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  private readonly forms = this.store.selectSignal(state => state.formState.availableForms);
  protected readonly isLoading = this.store.selectSignal(state => state.formState.isLoadingData.loadingForms);
  protected readonly categories = this.store.selectSignal(state => state.formState.formCategoryList);

  protected readonly searchTerm = signal('');
  protected readonly selectedCategory = signal(ALL);

  private readonly search = searchBy<LibraryEntry>(({ form }) => form.name);
  private readonly entries = computed(() => findLibraryEntries(this.forms() ?? [], this.categories()));
  private readonly found = computed(() => this.search(this.entries(), this.searchTerm()));
  protected readonly sections = computed<Section[]>(() => {
    const category = this.selectedCategory();
    const favourites = this.found().filter(entry => this.isFavourite(entry));
    const groups = [...groupBy(this.found(), ({ formCategory }) => formCategory)]
      .filter(([heading]) => category === ALL || heading === category)
      .map(([heading, entries]) => ({ heading, entries }));
    return favourites.length ? [{ heading: 'My Favorites', entries: favourites }, ...groups] : groups;
  });
  protected readonly hasForms = computed(() => this.forms() !== null);

  private mayBeOutdated = true;

  constructor() {
    void this.favourites.load();
    if (!this.hasForms()) this.loadForms();
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('ad-hoc');
  }

  /** The forms that are there are renewed once the page has come to rest, which their arrival would delay. */
  ionViewDidEnter(): void {
    if (this.mayBeOutdated) this.loadForms();
  }

  ionViewWillLeave(): void {
    void this.localSettingsService.sendChanges();
  }

  protected loadForms(): void {
    this.mayBeOutdated = false;
    this.formActions.loadAvailableFormList(this.store.getState().organisationState!.organisationId, false, false, true);
  }

  /** As much of the list as its reader has come to. */
  protected firstOf(sections: Section[], count: number): Section[] {
    return sections.flatMap(({ heading, entries }) => {
      const drawn = entries.slice(0, Math.max(0, count));
      count -= drawn.length;
      return drawn.length ? { heading, entries: drawn } : [];
    });
  }

  protected isFavourite({ form: { formId }, formCategory }: LibraryEntry): boolean {
    return this.favourites.keys().has(keyOf({ formId, formCategory }));
  }

  protected toggleFavourite(entry: LibraryEntry): void {
    void this.favourites.toggle(entry);
  }

  protected async chooseCategory(): Promise<void> {
    const items = (this.categories() ?? []).map(({ name }) => ({
      label: name,
      selected: name === this.selectedCategory(),
    }));
    const chosen = await this.menuSheet.choose(this.translate.instant('adHocPage.formCategory'), items);
    if (chosen) this.selectedCategory.set(chosen.label);
  }

  protected startForm({ form: { formId, initialFormId } }: LibraryEntry): void {
    const { associatedParentId, associatedParentTypeId, associatedWorkflowContainerId, sourceId, sourceTypeId } =
      this.association();
    this.formActions.startFormWithOptions({
      formId,
      initialFormId,
      previousPage: 'ad-hoc',
      associatedWorkflowContainerId,
      associatedParentTypeId,
      associatedParentId,
      associatedSourceTypeId: sourceTypeId,
      associatedSourceId: sourceId,
      // a form that joins a workflow leads back to that
      skipSettingPreviousPage: !!associatedWorkflowContainerId,
    });
  }
}
