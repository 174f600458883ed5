import { Component, computed, DestroyRef, inject, input, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { AnswerPopup } from '../forms/answers/answer-popup';
import { ResourceAttachmentListComponent } from '../library/resource-attachment-list.component';
import type { Supplier } from '../people/supplier';
import { admitSuppliers } from '../people/supplier-access';
import type { AddressChange } from '../services/map-service';
import { ConnectionCheck } from '../services/connection-check';
import { Modals } from '../services/modals';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { isSaved } from '../store/record-save';
import { AddressComponent } from '../ui/address.component';
import { ModalHeadComponent } from '../ui/modal-head.component';
import { PluralPipe } from '../ui/plural.pipe';
import { UnsavedChanges } from '../ui/unsaved-changes';
import type { NewSite, Site } from './site';
import { SiteActions } from './site-actions';
import { type AddressField, type SiteField, siteSections } from './site-fields';
import { SiteMapComponent } from './site-map.component';

/** One site: where it is, whom to call, who is there. Edits a copy, which the server takes or refuses as a whole. */
@Component({
  selector: 'app-add-edit-site',
  imports: [
    AddressComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    ModalHeadComponent,
    PluralPipe,
    ResourceAttachmentListComponent,
    SiteMapComponent,
    TranslatePipe,
  ],
  templateUrl: './add-edit-site.page.html',
  styleUrl: './add-edit-site.page.scss',
})
export class AddEditSitePage {
  private readonly alertController = inject(AlertController);
  private readonly answerPopup = inject(AnswerPopup);
  private readonly connectionCheck = inject(ConnectionCheck);
  private readonly destroyRef = inject(DestroyRef);
  private readonly modals = inject(Modals);
  private readonly ownModal = inject(IonModalToken);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);
  private readonly unsaved = inject(UnsavedChanges);

  readonly site = input.required<Site | NewSite>();
  protected readonly siteModel = linkedSignal(this.site);
  protected readonly unsavedChanges = signal(false);
  protected readonly isSaving = this.store.selectSignal(state => state.siteState.siteSave === 'saving');

  protected readonly sections = siteSections;
  /** The field that was edited last. */
  protected readonly selectedAnswer = signal<string | null>(null);

  protected readonly organisation = this.store.selectSignal(state => state.organisationState);
  protected readonly siteLabel = computed(() => this.organisation()?.sitePageName || 'Site');
  protected readonly networkAvailable = this.store.selectSignal(state => state.networkStatus);
  protected readonly canEditSite = this.store.selectSignal(state => state.userState.userFeatures.editSite);
  protected readonly dragSitePinOnMap = this.store.selectSignal(state => state.userState.userFeatures.dragSitePinOnMap);
  protected readonly showVisitorRegisterQR = computed(() => !!this.site().siteCode?.trim());
  protected readonly sitesParentTypeName = Configuration.SITES_PARENT_TYPE_NAME;

  constructor() {
    // whichever way the user leaves
    this.ownModal.canDismiss = async (_data, role) =>
      role === 'confirm' || !this.unsavedChanges() || this.unsaved.mayBeLost();
  }

  protected async editInfo({ key, answerType, questionText }: SiteField): Promise<void> {
    if (!this.connectionCheck.mayEdit()) return;
    if (!this.canEditSite()) {
      return this.tell('Sorry', `You do not have permission to edit this ${this.siteLabel()}`);
    }
    this.selectedAnswer.set(key);
    const { siteList } = this.store.getState().siteState;
    const fieldData = this.siteModel()[key];
    const value = await this.answerPopup.editText({ answerType, questionText, fieldData }, { backdropDismiss: false });
    // the Enter key also gives back what was there
    if (value === undefined || value === (fieldData ?? '')) return;
    this.unsavedChanges.set(true);
    if (key === 'name' && siteList?.some(({ name }) => name.toLowerCase() === value.toLowerCase())) {
      return this.tell('Duplicate Name', `You already have a ${this.siteLabel()} with the name ${value}`);
    }
    this.change({ [key]: value });
  }

  protected onAddressChange({ address, pinLocation }: AddressChange): void {
    const position = pinLocation && { latitude: pinLocation.lat, longitude: pinLocation.lng };
    this.change({ address, ...position });
  }

  protected onFieldAddressChange(key: AddressField['key'], change: AddressChange): void {
    if (key === 'address') this.onAddressChange(change);
    else this.change({ [key]: change.address });
  }

  protected async showCheckinUsers(): Promise<void> {
    const load = async () => (await import('./checkin-users.component')).CheckinUsersComponent;
    await this.modals.open('People on site', load, { selectedSite: this.siteModel() });
  }

  protected async showSupplierAccess(): Promise<void> {
    const load = async () =>
      (await import('../people/multi-select-supplier-list.component')).MultiSelectSupplierListComponent;
    const { data: suppliers } = await this.modals.open<Supplier[]>('Supplier access', load, {
      selectedSite: this.siteModel(),
    });
    const { supplierList } = this.store.getState().supplierState;
    if (suppliers) this.change({ allowedSupplierIds: admitSuppliers(this.siteModel(), suppliers, supplierList ?? []) });
  }

  protected async showVisitorRegisterQRModal(): Promise<void> {
    const { publicRegisterUrl } = this.store.getState().globalConstant ?? {};
    if (!publicRegisterUrl) {
      return this.tell('QR Code Unavailable', 'Visitor register is not configured for this organisation.');
    }
    const { name: siteName, siteCode } = this.siteModel();
    const load = async () => (await import('./visitor-register-qr.component')).VisitorRegisterQrComponent;
    await this.modals.open('Visitor Register QR Code', load, {
      qrCodeUrl: `${publicRegisterUrl}?s=${encodeURIComponent(siteCode!)}`,
      siteName,
      siteCode,
    });
  }

  protected cancel(): void {
    void this.ownModal.dismiss(undefined, 'cancel');
  }

  /** The page stays until the server has the site, so that nothing typed is lost when it refuses. */
  protected async confirm(): Promise<void> {
    if (this.isSaving() || !this.connectionCheck.isOnline(`save this ${this.siteLabel()}`)) return;
    this.siteActions.saveSite(this.siteModel(), this.site());
    const save$ = this.store.select(state => state.siteState.siteSave);
    const hasSaved = await isSaved(save$.pipe(takeUntilDestroyed(this.destroyRef)));
    if (!hasSaved) return;
    this.unsaved.withdraw();
    await this.ownModal.dismiss(undefined, 'confirm');
  }

  private change(changes: Partial<Site>): void {
    this.siteModel.update(site => ({ ...site, ...changes }) as Site | NewSite);
    this.unsavedChanges.set(true);
  }

  private async tell(header: string, message: string): Promise<void> {
    const alert = await this.alertController.create({ header, message, backdropDismiss: false, buttons: ['OK'] });
    await alert.present();
  }
}
