import type { CapacitorBarcodeScannerPlugin } from '@capacitor/barcode-scanner';
import { install, type Native, NativeError } from './android-bridge.ts';
import { circumstances } from './circumstances.ts';

const codes: (string | null)[] = [];

export const scan = (text: string | null) => void codes.push(text);

const scanner: Native<CapacitorBarcodeScannerPlugin> = {
  scanBarcode: ({ hint }) => {
    if (!circumstances.camera) {
      throw new NativeError("Couldn't scan because camera access wasn't provided.", 'OS-PLUG-BARC-0007');
    }
    const text = codes.length ? codes.shift() : prompt('Which text does the code before the camera hold?');
    if (text == null) {
      throw new NativeError("Couldn't scan because the process was cancelled.", 'OS-PLUG-BARC-0006');
    }
    return { ScanResult: text, format: hint };
  },
};
install('CapacitorBarcodeScanner', scanner);
