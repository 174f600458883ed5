import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonModalToken } from '@ionic/angular/common';
import { IonContent } from '@ionic/angular/ion-content';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { catchError, of, type Subscription } from 'rxjs';
import type { NewSite, Site } from '../../sites/site';
import { SelectSiteButtonComponent } from '../../sites/select-site-button.component';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { type DateRangeSelection, DateRangeService } from '../../ui/date-range-service';
import { ModalHeadComponent } from '../../ui/modal-head.component';
import { MissingPartComponent } from '../../ui/missing-part.component';
import { NoRowsComponent } from '../../ui/no-rows.component';
import { PullToRefreshComponent } from '../../ui/pull-to-refresh.component';
import { SelectDateRangeButtonComponent } from '../../ui/select-date-range-button.component';
import { readZoomScale } from '../../ui/zoom-scale';
import type { Form, FormInstance } from '../engine/form';
import { isPrivate } from '../engine/form-logic';
import { FormService } from '../engine/form-service';
import { momentOf } from '../engine/scheduled-forms';
import type { PickedForm } from './completed-form-picker';
import { SavedFormInstanceComponent } from './saved-form-instance.component';
import { type SavedForm, toSavedForm } from './saved-form-list';
import { VersionQuestion } from './version-question';

/** The completed instances of all versions of a form; it closes with the one that the user takes. */
@Component({
  selector: 'completed-form-picker-modal',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    IonContent,
    IonToolbar,
    MissingPartComponent,
    ModalHeadComponent,
    NoRowsComponent,
    PullToRefreshComponent,
    SavedFormInstanceComponent,
    SelectDateRangeButtonComponent,
    SelectSiteButtonComponent,
  ],
  template: `
    <app-modal-head [heading]="form().name || 'Completed forms'" (closed)="close()">
      <ion-toolbar>
        <div class="filters">
          @if (hasSites) {
            <app-select-site-button
              [todoPageStyle]="true"
              [emitOnly]="true"
              [includeAllSites]="true"
              [buttonLabel]="siteName()"
              (selectedSiteChange)="onSitePicked($event)"
            />
          }
          <app-select-date-range-button
            [minimal]="true"
            [label]="range().label"
            [selectedRange]="range().range"
            (dateRangeChange)="onDateRangeSelected($event)"
          />
        </div>
        @if (instances().length && isKnown() === false) {
          <missing-part text="Not all forms could be loaded" (retry)="fetchFromService()" />
        }
      </ion-toolbar>
    </app-modal-head>
    <ion-content [scrollY]="false">
      <pull-to-refresh (pulled)="fetchFromService()" />
      @if (instances().length) {
        <cdk-virtual-scroll-viewport class="ion-content-scroll-host" [itemSize]="rowHeight">
          <button
            *cdkVirtualFor="let instance of instances()"
            type="button"
            [style.height.px]="rowHeight"
            (click)="selectInstance(instance)"
          >
            <saved-form-instance
              [showSiteName]="true"
              [instance]="instance"
              [versionMismatch]="instance.formId !== form().formId"
            />
          </button>
        </cdk-virtual-scroll-viewport>
      } @else {
        <no-rows
          text="No completed forms found"
          [failure]="failure()"
          [isKnown]="!!isKnown()"
          [isLoading]="isKnown() === undefined"
          (retry)="fetchFromService()"
        />
      }
    </ion-content>
  `,
  styles: `
    .filters {
      display: flex;
      flex-wrap: wrap;
    }
    .filters > * {
      flex: 1;
    }
    /* leaves the site's name what it can */
    .filters > app-select-date-range-button {
      flex: none;
      padding-inline-end: 16px;

      &:only-child {
        padding-inline-start: 20px;
      }
    }
    missing-part {
      margin: 8px 14px;
    }
    cdk-virtual-scroll-viewport {
      height: 100%;
    }
    button {
      display: block;
      box-sizing: border-box;
      width: 100%;
      padding: 8px 16px 0;
      border: 0;
      background: none;
      font: inherit;
    }
  `,
})
export class CompletedFormPickerModalComponent implements OnInit {
  private readonly alertController = inject(AlertController);
  private readonly formService = inject(FormService);
  private readonly ownModal = inject(IonModalToken);
  private readonly store = inject(AppStore);
  private readonly versionQuestion = inject(VersionQuestion);

  readonly form = input.required<Form>();

  private readonly state = this.store.getState();
  protected readonly hasSites = editionOf(this.state) === 'kelvo';
  private readonly site = signal<Site | NewSite | null>(this.state.siteState.selectedSite);
  protected readonly siteName = computed(() => (this.site()?.siteId ? this.site()!.name : 'All sites'));
  protected readonly range = signal(
    inject(DateRangeService).getInitialPayload(
      this.state.selectedDate ?? undefined,
      'last7',
      this.state.organisationState?.startOfWeekDay,
    ),
  );
  /** Whether the server has listed them; undefined while it is asked. */
  protected readonly isKnown = signal<boolean | undefined>(undefined);
  private readonly isOnline = this.store.selectSignal(state => state.networkStatus);
  protected readonly failure = computed(() =>
    this.isOnline() ? 'The list could not be loaded.' : 'No network: some forms may be missing here.',
  );
  protected readonly instances = signal<SavedForm[]>([]);
  protected readonly rowHeight = 101 * readZoomScale();
  private request?: Subscription;

  ngOnInit(): void {
    this.fetchFromService();
  }

  protected onDateRangeSelected(range: DateRangeSelection): void {
    if (!this.maySearch('Sorry, you need a network connection to search for other completed forms')) return;
    this.range.set(range);
    this.instances.set([]);
    this.fetchFromService();
  }

  protected onSitePicked(site: Site | NewSite): void {
    if ((site.siteId ?? null) === (this.site()?.siteId ?? null)) return;
    if (!this.maySearch('Sorry, you need a network connection to search other sites')) return;
    this.site.set(site);
    this.instances.set([]);
    this.fetchFromService();
  }

  /** Stays open when the user turns back before another version of the form. */
  protected async selectInstance(instance: SavedForm): Promise<void> {
    const { proceed, merge } = await this.versionQuestion.handleVersionMismatchBeforeDismiss(instance, this.form());
    if (proceed) await this.ownModal.dismiss({ instance, merge } satisfies PickedForm);
  }

  protected close(): void {
    void this.ownModal.dismiss();
  }

  protected fetchFromService(): void {
    const { formState, organisationState } = this.store.getState();
    this.isKnown.set(undefined);
    this.request?.unsubscribe();
    this.request = this.formService
      .retrieveFormInstanceList({
        organisationId: organisationState?.organisationId ?? -1,
        periodStart: this.range().startDate,
        periodEnd: this.range().endDate,
        initialFormId: this.form().initialFormId,
        siteId: this.site()?.siteId,
      })
      .pipe(catchError(() => of({ value: formState.formInstances ?? [], isCopy: true })))
      .subscribe(({ value, isCopy }) => {
        const { formCategoryList } = this.store.getState().formState;
        this.instances.set(
          value
            .filter(instance => this.isOffered(instance))
            .map(instance => toSavedForm(instance, formCategoryList))
            .sort((one, other) => momentOf(other) - momentOf(one)),
        );
        this.isKnown.set(!isCopy);
      });
  }

  private isOffered(instance: FormInstance): boolean {
    const { globalConstant, userState } = this.state;
    const { createdByStaffId, formCategory, initialFormId, pinnedInstance, siteId } = instance;
    const time = momentOf(instance);
    return (
      initialFormId === this.form().initialFormId &&
      initialFormId !== globalConstant?.checkInCheckOutInitialFormId &&
      !pinnedInstance &&
      (!this.site()?.siteId || siteId === this.site()?.siteId) &&
      time >= Number(this.range().startDate) &&
      time <= Number(this.range().endDate) &&
      !isPrivate({ formCategory }) &&
      (userState.userFeatures.viewOtherUsersSavedForms || createdByStaffId === userState.user?.staffId)
    );
  }

  private maySearch(message: string): boolean {
    if (this.isOnline()) return true;
    void this.alertController
      .create({ header: 'No Network Connection', message, buttons: ['OK'] })
      .then(alert => alert.present());
    return false;
  }
}
