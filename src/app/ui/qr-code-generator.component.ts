import { Component, input, resource } from '@angular/core';
import { toString as draw } from 'qrcode';

/** A text as a QR code, drawn so that it stays sharp at any size; dark on white whatever the theme, as scanners want it. */
@Component({
  selector: 'app-qr-code-generator',
  template: `
    @if (image.value(); as image) {
      <img [src]="image" alt="QR code" />
    }
  `,
  host: { '[style.width.px]': 'imageWidth()' },
  styles: `
    :host {
      display: block;
      max-width: 100%;
      aspect-ratio: 1;
    }
    img {
      display: block;
      width: 100%;
      border-radius: 8px;
    }
  `,
})
export class QrCodeGeneratorComponent {
  readonly url = input.required<string>();
  readonly imageWidth = input(256);

  protected readonly image = resource({
    params: this.url,
    loader: async ({ params: url }) => {
      // the renderer refuses an empty text
      const svg = await draw(url || ' ', { type: 'svg', errorCorrectionLevel: 'M', margin: 4 });
      return `data:image/svg+xml,${encodeURIComponent(svg)}`;
    },
  });
}
