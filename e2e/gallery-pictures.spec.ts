import { type CDPSession, expect, type Page } from '@playwright/test';
import { test } from './sandbox-test.ts';

test.use({ hasTouch: true, contextOptions: { reducedMotion: 'reduce' } });

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

type Point = [x: number, y: number];

/** Fingers on an element, each by its place between 0 and 1. */
async function touch(device: CDPSession, page: Page, selector: string, ...steps: Point[][]): Promise<void> {
  // an overlay that has just opened takes no taps yet
  await page.locator(selector).click({ trial: true });
  const { x, y, width, height } = (await page.locator(selector).boundingBox())!;
  for (const [index, fingers] of steps.entries()) {
    const touchPoints = fingers.map(([left, top], id) => ({ x: x + left * width, y: y + top * height, id }));
    await device.send('Input.dispatchTouchEvent', { type: index ? 'touchMove' : 'touchStart', touchPoints });
  }
  await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** Colours of the edited photo at some places, each as red, green and blue. */
const colors = (page: Page, ...places: Point[]) =>
  page.getByAltText('The edited photo').evaluate(async (photo: HTMLImageElement, places) => {
    await photo.decode();
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [photo.naturalWidth, photo.naturalHeight];
    const context = canvas.getContext('2d')!;
    context.drawImage(photo, 0, 0);
    const colorAt = ([left, top]: number[]) => {
      const [red, green, blue] = context.getImageData(left * canvas.width, top * canvas.height, 1, 1).data;
      return red > 200 && green < 80 && blue < 80 ? 'red' : red > 200 && green > 200 && blue < 120 ? 'yellow' : 'photo';
    };
    return [`${canvas.width} x ${canvas.height}`, ...places.map(colorAt)];
  }, places);

async function chooseColor(page: Page, name: string): Promise<void> {
  await button(page, 'Colour').click();
  await page.locator('ion-popover').getByRole('button', { name }).click();
  await expect(page.locator('ion-popover:visible')).toHaveCount(0);
}

test('a photo of the phone is made smaller, and keeps the lines that a finger, a mouse and a turn leave on it', async ({
  page,
  addresses,
}) => {
  await page.goto(`${addresses.kelvo.phone}/gallery/pictures`);
  const device = await page.context().newCDPSession(page);
  await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [4000, 3000];
    window.phone.picture(null);
    window.phone.picture(canvas.toDataURL('image/jpeg'));
  });
  await button(page, 'Take a photo').click();
  await expect(page.getByText('No photo')).toBeVisible();
  await button(page, 'Take a photo').click();
  await button(page, 'Draw on it').click();

  await chooseColor(page, 'red');
  // a second finger changes nothing
  await touch(
    device,
    page,
    'canvas',
    [[0.1, 0.25]],
    [[0.5, 0.25]],
    [
      [0.9, 0.25],
      [0.5, 0.9],
    ],
  );
  await button(page, 'Turn upside down').click();

  await touch(device, page, 'canvas', [[0.1, 0.5]], [[0.9, 0.5]]);
  // with a finger too: the browser must not have taken the line for a swipe, which would swallow the tap
  await button(page, 'Remove the drawing').tap();

  await chooseColor(page, 'yellow');
  const { x, y, width, height } = (await page.locator('canvas').boundingBox())!;
  await page.mouse.move(x + width * 0.25, y + height * 0.1);
  await page.mouse.down();
  await page.mouse.move(x + width * 0.25, y + height * 0.9, { steps: 5 });
  await page.mouse.up();

  await button(page, 'Save').click();
  await expect(page.getByText('Changed')).toBeVisible();
  const places: Point[] = [
    [0.6, 0.75],
    [0.6, 0.25],
    [0.6, 0.5],
    [0.25, 0.3],
  ];
  expect(await colors(page, ...places)).toEqual(['1280 x 960', 'red', 'photo', 'photo', 'yellow']);
});

test('two fingers enlarge a picture around the point between them', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/pictures`);
  const device = await page.context().newCDPSession(page);
  await button(page, 'With a title').click();
  const picture = page.getByAltText('North wall');
  const before = (await picture.boundingBox())!;
  await touch(
    device,
    page,
    'app-zoom',
    [
      [0.4, 0.5],
      [0.6, 0.5],
    ],
    [
      [0.3, 0.5],
      [0.7, 0.5],
    ],
  );
  const after = (await picture.boundingBox())!;
  expect(after.width / before.width).toBeCloseTo(2, 1);
  expect(after.x + after.width / 2).toBeCloseTo(before.x + before.width / 2, 0);
});

test('a browser takes pictures, videos and PDF files up to the limit', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/pictures`);
  await button(page, 'For an answer').click();
  await page.locator('app-file-drop').evaluate(dialog => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['?'], 'broken.jpg', { type: 'image/jpeg' }));
    dataTransfer.items.add(new File([], 'letter.docx', { type: 'application/msword' }));
    dataTransfer.items.add(new File([new Uint8Array(50 * 1024 ** 2)], 'short.mp4', { type: 'video/mp4' }));
    dataTransfer.items.add(new File([new Uint8Array(50 * 1024 ** 2 + 1)], 'long.mp4', { type: 'video/mp4' }));
    dialog.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true }));
  });
  await expect(page.getByText('Only images, videos, and PDFs are supported.')).toBeVisible();
  await button(page, 'OK').click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Too large' })).toHaveText(/long\.mp4/);
  await button(page, 'Ok').click();
  await expect(page.getByText('Files: broken.jpg, short.mp4')).toBeVisible();
});

test('a phone scans a code, unless its user closes the scanner or refuses the camera; a browser has none', async ({
  page,
  addresses,
}) => {
  const scan = () => button(page, 'Scan a code').click();
  await page.goto(`${addresses.kelvo.phone}/gallery/pictures`);
  await page.evaluate(() => [null, 'EX-204'].forEach(window.phone.scan));
  await scan();
  await expect(page.getByText('No code')).toBeVisible();
  await scan();
  await expect(page.getByText('EX-204')).toBeVisible();
  await page.evaluate(() => window.phone.camera(false));
  await scan();
  await page.getByRole('alertdialog', { name: 'Camera not available' }).getByRole('button').click();
  await page.goto(`${addresses.kelvo.browser}/gallery/pictures`);
  await scan();
  await expect(page.getByText('This device has no scanner')).toBeVisible();
});
