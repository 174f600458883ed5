import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { DeepLinkEntityType, DeepLinkService } from '../links/deep-link-service';
import { Modals } from '../services/modals';
import { FITTED_SHEET } from '../ui/menu-sheet';
import type { Equipment } from './equipment';

export const QrCodeAssignmentChoice = { assignToExisting: 0, assignToNew: 1, rescan: 2, cancel: 3 } as const;
export type QrCodeAssignmentChoice = (typeof QrCodeAssignmentChoice)[keyof typeof QrCodeAssignmentChoice];

/** What a scan led to, where that was not simply an item. */
interface ScanOutcome {
  qrCode?: string | null;
  /** The code stands for nothing, or could not be looked up. */
  couldNotRead?: boolean;
  /** The items on the device do not have it, and there is no network. */
  offline?: boolean;
  /** It is on this item. */
  holder?: Pick<Equipment, 'name' | 'primaryIdValue'>;
}

/** The QR codes on equipment. */
@Injectable({ providedIn: 'root' })
export class EquipmentCodes {
  private readonly deepLinkService = inject(DeepLinkService);
  private readonly modals = inject(Modals);

  /** The text of a code: empty when the device could not scan, null when the user did not want to. */
  async scan(): Promise<string | null | undefined> {
    const load = async () => (await import('../ui/barcode-scanner.component')).BarcodeScannerComponent;
    const answers = { returnOnCancel: null, returnOnScannerUnavailable: '' };
    const options = { cssClass: 'transparent-modal' };
    return (await this.modals.open<string | null>('Scan QR Code', load, answers, options)).data;
  }

  /** Hands over the code on an item; it is an error to scan anything else, and none to scan nothing. */
  async scanQRCode(onParsed: (code: string) => void, onError: () => void): Promise<void> {
    const text = await this.scan();
    if (!text) return;
    let code: string;
    try {
      code = this.deepLinkService.parseFullDeepLink(text);
    } catch {
      return onError();
    }
    onParsed(code);
  }

  /** Says what is the matter with a code, and asks what to do about it. */
  async openCouldNotOpenQRCode({ holder, ...outcome }: ScanOutcome): Promise<QrCodeAssignmentChoice> {
    const load = async () => (await import('./qr-code-assignment.component')).QrCodeAssignmentComponent;
    const props = {
      ...outcome,
      alreadyAssigned: !!holder,
      equipmentName: holder?.name,
      equipmentPrimaryId: holder?.primaryIdValue,
    };
    const options = { ...FITTED_SHEET, backdropDismiss: false };
    const { data } = await this.modals.open<QrCodeAssignmentChoice>('QR code', load, props, options);
    return data ?? QrCodeAssignmentChoice.cancel;
  }

  /** Null when the code is on no item. The server notes that the item was seen here. */
  async getLinkedEquipment(code: string): Promise<Equipment | null> {
    const detail$ = this.deepLinkService.retrieveDeepLinkEntityDetail(code, DeepLinkEntityType.EQUIPMENT, true);
    return (await firstValueFrom(detail$)).equipment ?? null;
  }
}
