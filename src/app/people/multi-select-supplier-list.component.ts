import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import type { Site } from '../sites/site';
import { AppStore } from '../store/app-store';
import { UnsavedChanges } from '../ui/unsaved-changes';
import type { Supplier } from './supplier';

/** Picks the suppliers that may access a site; the modal closes with them. */
@Component({
  selector: 'app-multi-select-supplier-list',
  imports: [
    IonButton,
    IonButtons,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonList,
    IonTitle,
    IonToolbar,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title
          ><span>Access to {{ site()?.name }}</span></ion-title
        >
        <ion-buttons slot="end">
          <ion-button aria-label="Close" (click)="close()">
            <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <ion-list>
        @for (supplier of suppliers(); track supplier.supplierId; let isLast = $last) {
          <ion-item [lines]="isLast ? 'none' : 'full'">
            <ion-checkbox
              justify="space-between"
              [checked]="selected().includes(supplier)"
              (ionChange)="selectSupplier(supplier)"
            >
              {{ supplier.name }}
            </ion-checkbox>
          </ion-item>
        } @empty {
          <p>Your organisation has no suppliers yet</p>
        }
      </ion-list>
    </ion-content>
    <ion-footer>
      <ion-toolbar>
        <div class="actions">
          <ion-button fill="outline" (click)="close()">Cancel</ion-button>
          <ion-button [disabled]="!unsavedChanges()" (click)="save()">Save</ion-button>
        </div>
      </ion-toolbar>
    </ion-footer>
  `,
  styles: `
    ion-list {
      padding: 0;
      background: none;
    }
    ion-item {
      --min-height: 56px;
    }
    ion-checkbox::part(label) {
      margin-block: 12px;
      white-space: normal;
    }
    p {
      margin: 0;
      padding: 48px 24px;
      color: var(--app-muted);
      text-align: center;
    }
  `,
})
export class MultiSelectSupplierListComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  readonly selectedSite = input<Pick<Site, 'name' | 'allowedSupplierIds'> | null>(null);

  private readonly currentSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly site = computed(() => this.selectedSite() ?? this.currentSite());
  protected readonly suppliers = this.store.selectSignal(state => state.supplierState.supplierList ?? []);
  /** In the order of the site's list, those that were ticked last at its end. */
  protected readonly selected = linkedSignal(() => {
    const ids = this.site()?.allowedSupplierIds?.split(',').map(Number) ?? [];
    return ids.flatMap(id => this.suppliers().find(({ supplierId }) => supplierId === id) ?? []);
  });
  protected readonly unsavedChanges = signal(false);

  constructor() {
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'save' || !this.unsavedChanges() || this.unsaved.mayBeLost();
  }

  protected selectSupplier(supplier: Supplier): void {
    this.selected.update(selected =>
      selected.includes(supplier) ? selected.filter(other => other !== supplier) : [...selected, supplier],
    );
    this.unsavedChanges.set(true);
  }

  protected close(): void {
    void this.ownModal.dismiss(null, 'cancel');
  }

  protected save(): void {
    void this.ownModal.dismiss(this.selected(), 'save');
  }
}
