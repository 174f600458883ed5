import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { DeepLinkEntityType, DeepLinkService } from '../links/deep-link-service';
import { Modals } from '../services/modals';
import type { Equipment } from './equipment';

/** The QR codes on equipment. */
@Injectable({ providedIn: 'root' })
export class EquipmentCodes {
  private readonly deepLinkService = inject(DeepLinkService);
  private readonly modals = inject(Modals);

  /** Hands over the code on an item; it is an error to scan anything else, and none to scan nothing. */
  async scanQRCode(onParsed: (code: string) => void, onError: () => void): Promise<void> {
    const load = async () => (await import('../ui/barcode-scanner.component')).BarcodeScannerComponent;
    const answers = { returnOnCancel: null, returnOnScannerUnavailable: '' };
    const { data: text } = await this.modals.open<string | null>('Scan QR Code', load, answers, {
      cssClass: 'transparent-modal',
    });
    if (!text) return;
    let code: string;
    try {
      code = this.deepLinkService.parseFullDeepLink(text);
    } catch {
      return onError();
    }
    onParsed(code);
  }

  /** Null when the code is on no item. The server notes that the item was seen here. */
  async getLinkedEquipment(code: string): Promise<Equipment | null> {
    const detail$ = this.deepLinkService.retrieveDeepLinkEntityDetail(code, DeepLinkEntityType.EQUIPMENT, true);
    return (await firstValueFrom(detail$)).equipment ?? null;
  }
}
