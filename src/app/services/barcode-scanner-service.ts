import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { Logger, LogLevel } from './logger';
import { CAMERA_PROBLEM } from './pop-up-service';

/** The code of a plugin's failure when the user has closed the scanner. */
const CANCELLED = 'OS-PLUG-BARC-0006';

/** Reads one barcode or QR code with the camera of a phone. */
@Injectable({ providedIn: 'root' })
export class BarcodeScannerService {
  private readonly alertController = inject(AlertController);

  private scanning = false;

  /** The text of the code, or one of the two values: for a device that cannot scan, and for a user who did not want to. */
  async scan(
    returnOnScannerUnavailable: string | null = null,
    returnOnCancel: string | null = null,
  ): Promise<string | null> {
    if (!Capacitor.isNativePlatform()) {
      const message = 'Barcode scanner not available in web';
      Logger.log(LogLevel.INFO, 'barcode-scanner.service', 'checkPermission', message);
      return returnOnScannerUnavailable;
    }
    if (this.scanning) return returnOnScannerUnavailable;
    this.scanning = true;
    try {
      const scanner = await import('@capacitor/barcode-scanner');
      const { ScanResult, format } = await scanner.CapacitorBarcodeScanner.scanBarcode({
        hint: scanner.CapacitorBarcodeScannerTypeHint.ALL,
        android: { scanningLibrary: scanner.CapacitorBarcodeScannerAndroidScanningLibrary.ZXING },
      });
      const { EAN_13, UPC_A } = scanner.CapacitorBarcodeScannerTypeHint;
      // an iPhone puts a zero before the twelve digits of a North American product
      const isLonger = Capacitor.getPlatform() === 'ios' && (format === EAN_13 || format === UPC_A);
      return (isLonger ? ScanResult.replace(/^0(?=\d{12}$)/, '') : ScanResult) || returnOnScannerUnavailable;
    } catch (error) {
      if ((error as { code?: string }).code === CANCELLED) return returnOnCancel;
      const notice = await this.alertController.create(CAMERA_PROBLEM);
      await notice.present();
      // whoever asked may open a page next, which would cover it
      await notice.onDidDismiss();
      return returnOnScannerUnavailable;
    } finally {
      this.scanning = false;
    }
  }

  stopScan(): void {
    this.scanning = false;
  }
}
