/*
 * Takes a screenshot of the QR code, has the browser turn it into RGBA pixels and lets jsQR read
 * the text.
 */
import type { Page } from '@playwright/test';
import read from 'jsqr';

/** What another phone's camera reads off the screen. */
export async function readQrCode(page: Page): Promise<string | undefined> {
  const picture = await page.getByRole('img', { name: 'QR code' }).screenshot();
  const { pixels, width, height } = await page.evaluate(
    async address => {
      const image = new Image();
      image.src = address;
      await image.decode();
      const { width, height } = image;
      const context = new OffscreenCanvas(width, height).getContext('2d')!;
      context.drawImage(image, 0, 0);
      // Spread into a plain array to pass from the page to the test; jsQR gets it back as clamped
      // bytes below.
      return { pixels: [...context.getImageData(0, 0, width, height).data], width, height };
    },
    `data:image/png;base64,${picture.toString('base64')}`,
  );
  return read(Uint8ClampedArray.from(pixels), width, height)?.data;
}
