import { Component, inject, type TemplateRef } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { AnalyticService } from '../notifications/analytic-service';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { LocalSettingsService } from '../settings/local-settings-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { AfterPageDirective } from '../ui/after-page.directive';
import { MenuSheet } from '../ui/menu-sheet';
import { PageHeadComponent } from '../ui/page-head.component';
import type { PopoverMenuItem } from '../ui/popover-menu.component';
import { AiBadgeComponent } from './analysis/ai-badge.component';
import { AiService } from './analysis/ai-service';
import type { Equipment } from './equipment';
import { EquipmentActions } from './equipment-actions';
import { EquipmentAnalyticsEvents } from './equipment-analytics-events';
import { EquipmentCodes, QrCodeAssignmentChoice } from './equipment-codes';
import { EquipmentEditor } from './equipment-editor';
import { EquipmentImageCaptureService, PhotoSource } from './equipment-image-capture-service';
import { EquipmentListComponent } from './equipment-list.component';
import { EquipmentPicker } from './equipment-picker';
import { EquipmentService } from './equipment-service';
import { EquipmentUtil } from './equipment-util';

interface AddEquipmentOption extends PopoverMenuItem {
  event?: string;
  /** Of the photo that tells what the item is. */
  photoSource?: PhotoSource;
}

@Component({
  selector: 'app-equipment-page',
  imports: [AfterPageDirective, EquipmentListComponent, IonButton, IonContent, IonIcon, PageHeadComponent],
  templateUrl: './equipment.page.html',
  styleUrl: './equipment.page.scss',
})
export class EquipmentPage {
  private readonly aiService = inject(AiService);
  private readonly analyticService = inject(AnalyticService);
  private readonly appActions = inject(AppActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly equipmentCodes = inject(EquipmentCodes);
  private readonly equipmentEditor = inject(EquipmentEditor);
  private readonly equipmentPicker = inject(EquipmentPicker);
  private readonly equipmentService = inject(EquipmentService);
  private readonly imageCaptureService = inject(EquipmentImageCaptureService);
  private readonly localSettings = inject(LocalSettingsService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modalController = inject(ModalController);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  protected readonly isKelvo = editionOf(this.store.getState()) === 'kelvo';

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('equipment');
  }

  /** With a code that was scanned, the new item gets it. */
  protected async addEquipment(qrCode: string | null = null): Promise<void> {
    const { networkStatus, organisationState } = this.store.getState();
    if (!networkStatus) {
      await this.popUpService.showAlert({
        header: 'No Network connection',
        message: 'You cannot create new equipment without a network connection. Please connect to continue.',
        buttons: ['OK'],
      });
      return;
    }
    const option = await this.menuSheet.choose('Add new equipment', this.listAddOptions());
    if (!option) return;
    const { event, photoSource } = option;
    this.analyticService.logEvent({ name: event! });
    const photo = photoSource && (await this.imageCaptureService.captureImage(photoSource));
    if (photo === null) return this.analyticService.logEvent({ name: EquipmentAnalyticsEvents.CANCEL_AI });
    const equipment = EquipmentUtil.createEquipment(organisationState!.organisationId);
    await this.equipmentEditor.openEquipmentPage(equipment, qrCode, 0, false, { photo, photoSource });
  }

  private listAddOptions(): AddEquipmentOption[] {
    const fromPhoto = this.aiService.isAvailable
      ? { endComponent: AiBadgeComponent }
      : { disabled: true, subtextLabel: 'Not available' };
    const snap: AddEquipmentOption = {
      ...fromPhoto,
      label: 'Snap & autofill',
      icon: 'assets/icon/mdi/photo_camera.svg',
      event: EquipmentAnalyticsEvents.CREATE_SNAP_AI,
      photoSource: PhotoSource.Camera,
    };
    return [
      ...(Capacitor.isNativePlatform() ? [snap] : []),
      {
        ...fromPhoto,
        label: 'Upload & autofill',
        icon: 'assets/icon/mdi/photo_library.svg',
        event: EquipmentAnalyticsEvents.CREATE_UPLOAD_AI,
        photoSource: PhotoSource.Photos,
      },
      { separator: true },
      {
        label: 'Enter manually',
        icon: 'assets/icon/mdi/edit_note.svg',
        event: EquipmentAnalyticsEvents.CREATE_MANUAL,
      },
    ];
  }

  /** Opens the item that a code is on, once the user knows what that is good for. */
  protected async scanQRCode(intro: TemplateRef<unknown>): Promise<void> {
    if (await this.localSettings.getSkipIntroEquipmentQRCode()) return this.openBarcodeScanner();
    await this.menuSheet.choose('Scan QR Code', [], {}, intro);
  }

  protected async continueScanning(skipIntroNextTime = false): Promise<void> {
    if (skipIntroNextTime) await this.localSettings.setSkipIntroEquipmentQRCode(true);
    await this.modalController.dismiss();
    this.openBarcodeScanner();
  }

  private openBarcodeScanner(): void {
    void this.equipmentCodes.scanQRCode(
      code => void this.openLinkedEquipment(code),
      () => void this.reportCode({ couldNotRead: true }),
    );
  }

  private async openLinkedEquipment(qrCode: string): Promise<void> {
    let equipment: Equipment | null;
    try {
      equipment = await this.equipmentCodes.getLinkedEquipment(qrCode);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'equipment.page', 'openLinkedEquipment', error);
      return this.reportCode({ couldNotRead: true });
    }
    if (equipment) return this.showEquipment(equipment, qrCode, false);
    return this.reportCode(this.store.getState().networkStatus ? { qrCode } : { offline: true });
  }

  private async reportCode(outcome: Parameters<EquipmentCodes['openCouldNotOpenQRCode']>[0]): Promise<void> {
    const { qrCode = null } = outcome;
    switch (await this.equipmentCodes.openCouldNotOpenQRCode(outcome)) {
      case QrCodeAssignmentChoice.assignToExisting: {
        const equipment = await this.equipmentPicker.pickEquipment();
        if (equipment) this.showEquipment(equipment, qrCode, true);
        return;
      }
      case QrCodeAssignmentChoice.assignToNew:
        return this.addEquipment(qrCode);
      case QrCodeAssignmentChoice.rescan:
        this.openBarcodeScanner();
    }
  }

  private showEquipment(equipment: Equipment, qrCode: string | null, offersCode: boolean): void {
    this.equipmentActions.editEquipment(equipment);
    this.equipmentService.openEquipmentDetailsPage(equipment, qrCode, offersCode);
  }
}
