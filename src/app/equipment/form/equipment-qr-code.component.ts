/*
 * Assigns a scanned QR code to the item, or removes the one it has. A scan leads to a lookup of
 * who holds the code; a free code goes into the control "qrCode", anything else leads to a dialog
 * from which the user may scan again. That makes a loop through the scanner, the lookup and the
 * dialog, which ends when a code is accepted or the user declines. Until then the code already in
 * the form is left alone.
 */
import { Component, inject, Injector, type OnInit, type Signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Logger, LogLevel } from '../../services/logger';
import { followForm } from '../../ui/follow-form';
import { EquipmentCodes, QrCodeAssignmentChoice } from '../equipment-codes';
import { EquipmentSection } from './equipment-section';

/** The code on an item. */
@Component({
  selector: 'equipment-qr-code',
  imports: [IonButton, IonIcon],
  template: `
    <h2>Assign QR code</h2>
    <p>Scan a QR Code to assign it to this equipment for quick on-site identification.</p>
    <div class="card">
      @if (linkingCode()) {
        <div class="code">
          <ion-icon src="assets/icon/mdi/qr_code.svg" aria-hidden="true" />
          <strong>{{ linkingCode() }}</strong>
        </div>
      }
      <ion-button expand="block" fill="outline" [disabled]="!isNativePlatform" (click)="openBarcodeScanner()">
        <ion-icon slot="start" src="assets/icon/mdi/qr_code.svg" aria-hidden="true" />
        {{ linkingCode() ? 'Rescan QR code' : 'Scan QR code' }}
      </ion-button>
      @if (linkingCode()) {
        <ion-button expand="block" fill="clear" (click)="set(null)">
          <ion-icon slot="start" src="assets/icon/mdi/close.svg" aria-hidden="true" />
          Remove it
        </ion-button>
      }
    </div>
    @if (!isNativePlatform) {
      <p>QR codes are scanned with the app on a phone or tablet.</p>
    }
  `,
  styleUrls: ['../../tasks/task-editor.scss', './equipment-section.scss'],
  styles: `
    .card {
      padding: 16px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
    .code {
      display: flex;
      align-items: center;
      gap: 16px;
      margin-bottom: 12px;
      font-size: 1.125rem;
      overflow-wrap: anywhere;
    }
    .code ion-icon {
      flex: none;
      font-size: 5rem;
    }
  `,
})
export class EquipmentQrCodeComponent extends EquipmentSection implements OnInit {
  private readonly equipmentCodes = inject(EquipmentCodes);
  private readonly injector = inject(Injector);

  protected readonly isNativePlatform = Capacitor.isNativePlatform();
  /**
   * Assigned in ngOnInit, when the input formGroup can be read; the template shows the code, the
   * label of the scan button and the button for removal according to it.
   */
  protected linkingCode!: Signal<string | null>;

  ngOnInit(): void {
    const { qrCode } = this.formGroup().controls;
    this.linkingCode = followForm(qrCode, () => qrCode.value, this.injector);
  }

  protected openBarcodeScanner(): void {
    // Exactly which callback runs depends on the scan: the first gets the code that was read, the
    // second stands for a scan that gave none. Both start async work that nobody waits for, hence
    // the void.
    void this.equipmentCodes.scanQRCode(
      code => void this.processScannedLinkingCode(code),
      () => void this.offerRescan({ couldNotRead: true }),
    );
  }

  /**
   * Used for a new code and, with null, for removal. Only the form changes here; marking it dirty
   * is what tells a user's change from the initial value.
   */
  protected set(code: string | null): void {
    const { qrCode } = this.formGroup().controls;
    qrCode.setValue(code);
    qrCode.markAsDirty();
  }

  /** Takes a code only when it is on no item yet. */
  private async processScannedLinkingCode(qrCode: string): Promise<void> {
    try {
      const holder = await this.equipmentCodes.getLinkedEquipment(qrCode);
      // A code that is already held is not entered; the dialog gets the holder along with the
      // code.
      if (holder) await this.offerRescan({ qrCode, holder });
      else this.set(qrCode);
    } catch (error) {
      // A failed lookup says nothing about whether the code is free, so it is not entered. The
      // error is logged, and the user gets the same dialog as for an unreadable code.
      Logger.log(LogLevel.ERROR, 'equipment-qr-code.component', 'processScannedLinkingCode', error);
      await this.offerRescan({ couldNotRead: true });
    }
  }

  private async offerRescan(outcome: Parameters<EquipmentCodes['openCouldNotOpenQRCode']>[0]): Promise<void> {
    const choice = await this.equipmentCodes.openCouldNotOpenQRCode(outcome);
    // Any other outcome ends the attempt and keeps the control as it is.
    if (choice === QrCodeAssignmentChoice.rescan) this.openBarcodeScanner();
  }
}
