import { Component, computed, inject, input, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { Site } from '../sites/site';
import { AppStore } from '../store/app-store';
import { ChoiceListComponent } from '../ui/choice-list.component';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { UnsavedChanges } from '../ui/unsaved-changes';
import { listSuppliers } from './listed-person';
import { NoSuppliersComponent } from './no-suppliers.component';
import type { Supplier } from './supplier';
import { admittedSupplierIds } from './supplier-access';

/** Picks the suppliers that may access a site; the modal closes with them. */
@Component({
  selector: 'app-multi-select-supplier-list',
  imports: [ChoiceListComponent, IonButton, IonFooter, IonToolbar, ModalHeadComponent, NoSuppliersComponent],
  template: `
    <app-modal-head heading="Access to {{ site()?.name }}" (closed)="close()" />
    <app-choice-list isMultiple [choices]="choices()" [selectedIds]="selectedIds()" (picked)="selectSupplier($event)">
      <no-suppliers />
    </app-choice-list>
    <ion-footer>
      <ion-toolbar>
        <div class="actions">
          <ion-button fill="outline" (click)="close()">Cancel</ion-button>
          <ion-button [disabled]="!unsavedChanges()" (click)="save()">Save</ion-button>
        </div>
      </ion-toolbar>
    </ion-footer>
  `,
})
export class MultiSelectSupplierListComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  readonly selectedSite = input<Pick<Site, 'name' | 'allowedSupplierIds'> | null>(null);

  private readonly currentSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly site = computed(() => this.selectedSite() ?? this.currentSite());
  private readonly suppliers = this.store.selectSignal(state => state.supplierState.supplierList);
  protected readonly choices = computed(() => this.suppliers() && listSuppliers(this.suppliers()!));
  /** What the user made of them, from the first tap on. */
  private readonly editedIds = signal<number[] | null>(null);
  /** In the order of the site's list, those that were ticked last at its end. */
  protected readonly selectedIds = computed(() => {
    const site = this.site();
    return this.editedIds() ?? (site ? admittedSupplierIds(site, this.suppliers() ?? []) : []);
  });
  protected readonly unsavedChanges = computed(() => !!this.editedIds());

  constructor() {
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'save' || !this.unsavedChanges() || this.unsaved.mayBeLost();
  }

  protected selectSupplier({ supplierId }: Supplier): void {
    const ids = this.selectedIds();
    this.editedIds.set(ids.includes(supplierId) ? ids.filter(id => id !== supplierId) : [...ids, supplierId]);
  }

  protected close(): void {
    void this.ownModal.dismiss(null, 'cancel');
  }

  protected save(): void {
    const suppliers = this.suppliers() ?? [];
    const selected = this.selectedIds().flatMap(id => suppliers.find(({ supplierId }) => supplierId === id) ?? []);
    void this.ownModal.dismiss(selected, 'save');
  }
}
