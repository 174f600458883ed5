import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { Keyboard } from '@capacitor/keyboard';
import { TextZoom } from '@capacitor/text-zoom';
import { Platform } from '@ionic/angular/platform';

/** Devices with small, dense screens that need larger type. */
const largeTypeDevices = { ET5: 'et51FontSize', TC5: 'tc52FontSize' };

/** Of a browser, in pixels. */
const USUAL_TEXT_SIZE = 16;
const browserTextSize = () => parseFloat(getComputedStyle(document.documentElement).fontSize);

/** Fits the app to the device's screen and to the text size that its owner has chosen. */
@Injectable({ providedIn: 'root' })
export class Display {
  private readonly isTablet = inject(Platform).is('tablet');

  async setFontSizeForET51(force = false): Promise<void> {
    const model = force ? 'ET51' : (await Device.getInfo()).model;
    const large = Object.entries(largeTypeDevices).find(([series]) => model.startsWith(series));
    if (large) document.body.classList.add(large[1]);
  }

  /** Lists with rows of a fixed height multiply it by `--zoom-scale`. */
  async updateZoomLevel(force = false): Promise<void> {
    // on an iPhone, the page's own text size is already the one that its owner has chosen
    if (Capacitor.getPlatform() !== 'android') return this.setZoomScale(browserTextSize() / USUAL_TEXT_SIZE);
    const [{ value: preferred }, { value: applied }] = await Promise.all([TextZoom.getPreferred(), TextZoom.get()]);
    if (applied === preferred && !force) return;
    await TextZoom.set({ value: Math.min(preferred, this.isTablet ? 1.5 : 1) });
    this.setZoomScale((await TextZoom.get()).value);
  }

  /** The number pad of an iPhone has no key that closes it; the bar above it has one. */
  async showKeyboardBar(): Promise<void> {
    if (Capacitor.getPlatform() === 'ios') await Keyboard.setAccessoryBarVisible({ isVisible: true });
  }

  private setZoomScale(scale: number): void {
    document.documentElement.style.setProperty('--zoom-scale', String(scale));
  }
}
