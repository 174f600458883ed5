import { CdkVirtualForOf, CdkVirtualScrollableElement, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { ConnectionCheck } from '../services/connection-check';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { searchBy } from '../store/search-by';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { PluralPipe } from '../ui/plural.pipe';
import { PullToRefreshComponent } from '../ui/pull-to-refresh.component';
import { RowHeightsDirective } from '../ui/row-heights.directive';
import { SearchFieldComponent } from '../ui/search-field.component';
import { readZoomScale } from '../ui/zoom-scale';
import { createSupplier, type Supplier } from './supplier';
import { SupplierActions } from './supplier-actions';

const LETTER_HEIGHT = 40;
const SUPPLIER_HEIGHT = 60;

const search = searchBy<Supplier>(({ name }) => name ?? '');

/** Whoever supplies the organisation, by initial. */
@Component({
  selector: 'app-supplier',
  imports: [
    CdkVirtualForOf,
    CdkVirtualScrollableElement,
    CdkVirtualScrollViewport,
    IonButton,
    IonContent,
    IonIcon,
    NoRowsComponent,
    PageHeadComponent,
    PluralPipe,
    PullToRefreshComponent,
    RowHeightsDirective,
    SearchFieldComponent,
  ],
  templateUrl: './supplier.page.html',
  styleUrls: ['./people-list.scss', './supplier.page.scss'],
})
export class SupplierPage {
  private readonly appActions = inject(AppActions);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);
  private readonly supplierActions = inject(SupplierActions);

  protected readonly supplierLabel = this.store.selectSignal(
    ({ organisationState }) => organisationState?.supplierLabel || 'Suppliers',
  );
  protected readonly canAddSupplier = this.store.selectSignal(({ userState }) => userState.userFeatures.editSupplier);
  protected readonly supplierList = this.store.selectSignal(({ supplierState }) => supplierState.supplierList);
  protected readonly isLoading = this.store.selectSignal(({ supplierState }) => supplierState.loadingSupplierData);

  protected readonly searchTerm = signal('');
  /** Each initial before those that share it. */
  protected readonly rows = computed(() => groupSuppliers(search(this.supplierList() ?? [], this.searchTerm())));
  private readonly zoomScale = readZoomScale();
  protected readonly heights = computed(() =>
    this.rows().map(row => (typeof row === 'string' ? LETTER_HEIGHT : SUPPLIER_HEIGHT) * this.zoomScale),
  );
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  constructor() {
    if (!this.supplierList()) this.load();
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('supplier');
  }

  protected load(): void {
    const { organisationState } = this.store.getState();
    if (organisationState) this.supplierActions.loadSupplierList(organisationState.organisationId);
  }

  protected search(term: string): void {
    this.searchTerm.set(term);
    this.viewport()?.scrollToIndex(0);
  }

  protected add(): void {
    if (!this.connectionCheck.isOnline('create a supplier')) return;
    this.open(createSupplier(this.store.getState().organisationState!.organisationId));
  }

  protected open(supplier: Supplier): void {
    this.supplierActions.selectSupplier(supplier);
    void this.navController.navigateForward('/supplierDetail', { state: { supplierId: supplier.supplierId } });
  }
}

function groupSuppliers(suppliers: readonly Supplier[]): (string | Supplier)[] {
  let letter: string | undefined;
  return suppliers.flatMap(supplier => {
    const initial = [...(supplier.name ?? '')][0]?.toUpperCase() ?? '';
    if (initial === letter) return [supplier];
    letter = initial;
    return [initial, supplier];
  });
}
