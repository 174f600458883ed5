import { afterNextRender, Component, inject, input, type OnDestroy } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { BarcodeScannerService } from '../services/barcode-scanner-service';

/** Scans as soon as it is open, and closes with the text. As a modal it keeps taps off the page until the camera is there. */
@Component({ selector: 'barcode-scanner', template: '' })
export class BarcodeScannerComponent implements OnDestroy {
  readonly returnOnScannerUnavailable = input<string | null>(null);
  readonly returnOnCancel = input<string | null>(null);

  private readonly ownModal = inject(IonModalToken);
  private readonly scanner = inject(BarcodeScannerService);

  constructor() {
    afterNextRender(() => void this.scan());
  }

  ngOnDestroy(): void {
    this.scanner.stopScan();
  }

  private async scan(): Promise<void> {
    const text = await this.scanner.scan(this.returnOnScannerUnavailable(), this.returnOnCancel());
    // the modal may still be opening
    setTimeout(() => void this.ownModal.dismiss(text), 100);
  }
}
