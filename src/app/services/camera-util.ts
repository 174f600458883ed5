import { Camera, CameraResultType, CameraSource } from '@capacitor/camera';
import { Capacitor } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { ScreenOrientation, type ScreenOrientationResult } from '@capacitor/screen-orientation';
import type { AttachmentSourceType } from './attachment';
import { fetchBlob, FileService } from './file-service';
import { Logger, LogLevel } from './logger';
import type { PopUpService } from './pop-up-service';

export interface CameraResult {
  /** Shows the picture in the page. */
  value: string;
  /** Its path on the device. */
  rawValue: string;
  sourceType: AttachmentSourceType;
}

/** A file chosen in a browser, ready to be shown and uploaded. */
export interface PreparedFile extends File {
  /** Shows it in the page; whoever has no more use for the file revokes it. */
  objectUrl: string;
  /** True for a PDF. */
  nonPicture: boolean;
}

const LONGEST_SIDE = 1280;
const SMALLER = { quality: 90, width: LONGEST_SIDE, height: LONGEST_SIDE };
/** The user has changed their mind in front of the camera. */
const CANCELLED = 'OS-PLUG-CAMR-0006';

/** By how much an ET51 tablet's camera is out, by how the tablet is held. */
const et51Angles: Partial<Record<ScreenOrientationResult['type'], number>> = {
  'landscape-primary': 180,
  'portrait-primary': 270,
  'portrait-secondary': 90,
};

/** Pictures from the device's camera and library, and files chosen in a browser. */
export class CameraUtil {
  /** Null when the user took none; fails where the camera does. `autorotate` corrects the pictures of ET51 tablets. */
  static async takePicture(autorotate = true): Promise<CameraResult | null> {
    try {
      const size = { targetWidth: LONGEST_SIDE, targetHeight: LONGEST_SIDE };
      const { uri, webPath } = await Camera.takePhoto({ quality: 90, ...size });
      return await makeFit({ path: uri, webPath }, 'camera', autorotate ? await et51Angle() : 0);
    } catch (error) {
      if (logFailure('takePicture', error) === 'cancelled') return null;
      throw error;
    }
  }

  /** Several from the library; none when the user chose none, null when the library failed. */
  static async pickImages(): Promise<CameraResult[] | null> {
    try {
      // the call that is to replace it hands out what the library holds, such as HEIC; Android scales photos badly
      const { photos } = await Camera.pickImages(Capacitor.getPlatform() === 'ios' ? SMALLER : { quality: 90 });
      const pictures: CameraResult[] = [];
      // one after the other, since a large one takes 200 MB
      for (const photo of photos) pictures.push(await makeFit(photo, 'gallery'));
      return pictures;
    } catch (error) {
      return logFailure('pickImages', error) === 'cancelled' ? [] : null;
    }
  }

  /** One from the library; null when the user chose none. */
  static async pickImage(): Promise<CameraResult | null> {
    try {
      const choice = { ...SMALLER, source: CameraSource.Photos, resultType: CameraResultType.Uri };
      return describe(await Camera.getPhoto(choice), 'gallery');
    } catch (error) {
      if (logFailure('pickImage', error) === 'cancelled') return null;
      throw error;
    }
  }

  /** The middle of a picture as a square JPEG in a data URL. */
  static async cutSquare(address: string, side: number): Promise<string> {
    const photo = await createImageBitmap(await fetchBlob(address));
    const edge = Math.min(photo.width, photo.height);
    const [left, top] = [(photo.width - edge) / 2, (photo.height - edge) / 2];
    const square = await draw(side, side, 1, context => {
      context.drawImage(photo, left, top, edge, edge, 0, 0, side, side);
      photo.close();
    });
    return CameraUtil.convertBlobToBase64(square);
  }

  static showUnsupportedFileTypeError(popUpService: PopUpService): void {
    void popUpService.showAlert({
      header: 'Unable to add photo(s)',
      message:
        'Some file types (like SVG) may not be supported on this device.' +
        // an Android phone asks nobody: it hands out what its owner chooses
        (Capacitor.getPlatform() === 'ios' ? ' Or its settings keep your photos from this app.' : ''),
      buttons: ['OK'],
    });
  }

  /** Keeps a picture that the user has changed; the answer shows it in the page. */
  static async savePhoto(picture: Blob): Promise<string> {
    if (!Capacitor.isNativePlatform()) return URL.createObjectURL(picture);
    return (await FileService.savePicture(await CameraUtil.convertBlobToBase64(picture))).webviewPath;
  }

  /** Files from a browser, in their order. A JPEG is made to fit 1280 by 1280 pixels; others stay as they are. */
  static async prepareFilesList(files: File[]): Promise<PreparedFile[]> {
    const prepared: PreparedFile[] = [];
    for (const file of files) {
      // one after the other: a photo of 50 megapixels takes 200 MB while it is scaled
      prepared.push(prepare(file, file.type.includes('image/jpeg') ? await fit(file) : file));
    }
    return prepared;
  }

  /** As a data URL. */
  static convertBlobToBase64(blob: Blob): Promise<string> {
    return new Promise((resolve, reject) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result as string);
      reader.onerror = () => reject(reader.error);
      reader.readAsDataURL(blob);
    });
  }
}

/** Where a plugin has put a photo. */
interface Photo {
  path?: string;
  webPath?: string;
}

const describe = ({ path, webPath = '' }: Photo, sourceType: AttachmentSourceType): CameraResult => ({
  value: webPath,
  rawValue: path || webPath,
  sourceType,
});

/**
 * A copy in the app's own folder that fits 1280 by 1280 pixels: an Android phone hands out photos as large as they are.
 * One that the page cannot draw stays as it is.
 */
async function makeFit(photo: Photo, sourceType: AttachmentSourceType, degrees = 0): Promise<CameraResult> {
  try {
    const picture = await redraw(await fetchBlob(photo.webPath!), 0.5, { degrees, enlarges: false });
    const { filepath, webviewPath } = await FileService.savePicture(await CameraUtil.convertBlobToBase64(picture));
    return { value: webviewPath, rawValue: filepath, sourceType };
  } catch (error) {
    Logger.log(LogLevel.ERROR, 'camera-util', 'makeFit', 'the photo stays as it is', error);
    return describe(photo, sourceType);
  }
}

function logFailure(method: string, error: unknown): 'cancelled' | 'failed' {
  const { code, message } = error as { code?: string; message?: string };
  // the text comes from the library, and from a browser
  if (code === CANCELLED || message?.includes('User cancelled photos app')) {
    Logger.log(LogLevel.DEBUG, 'camera-util', method, 'User cancelled');
    return 'cancelled';
  }
  Logger.log(LogLevel.ERROR, 'camera-util', method, 'ERROR', error);
  return 'failed';
}

/** Clockwise degrees; nothing for any other device. */
async function et51Angle(): Promise<number | undefined> {
  const [{ model }, { type }] = await Promise.all([Device.getInfo(), ScreenOrientation.orientation()]);
  return model === 'ET51' ? et51Angles[type] : undefined;
}

async function fit(file: File): Promise<Blob> {
  try {
    return await redraw(file, 0.5);
  } catch (error) {
    Logger.log(LogLevel.ERROR, 'camera-util', 'fit', 'Error processing image:', error);
    return file;
  }
}

/** A copy of the file, since the same one may be chosen twice. */
function prepare({ name, type, lastModified }: File, content: Blob): PreparedFile {
  const file = new File([content], name, { type, lastModified });
  return Object.assign(file, { objectUrl: URL.createObjectURL(file), nonPicture: type.includes('application/pdf') });
}

/** A picture as a JPEG that just fits 1280 by 1280 pixels, turned clockwise by a multiple of 90 degrees. */
async function redraw(picture: Blob, quality: number, { degrees = 0, enlarges = true } = {}): Promise<Blob> {
  const photo = await createImageBitmap(picture);
  const scale = Math.min(LONGEST_SIDE / Math.max(photo.width, photo.height), enlarges ? Infinity : 1);
  const width = Math.round(photo.width * scale);
  const height = Math.round(photo.height * scale);
  const [canvasWidth, canvasHeight] = degrees % 180 ? [height, width] : [width, height];
  return draw(canvasWidth, canvasHeight, quality, context => {
    context.translate(canvasWidth / 2, canvasHeight / 2);
    context.rotate((degrees * Math.PI) / 180);
    context.drawImage(photo, -width / 2, -height / 2, width, height);
    photo.close();
  });
}

/** What is drawn on a canvas of that size, as a JPEG. */
async function draw(
  width: number,
  height: number,
  quality: number,
  paint: (context: CanvasRenderingContext2D) => void,
): Promise<Blob> {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [width, height];
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  paint(context);
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', quality));
  // Safari counts a canvas as used memory until it is collected, and soon gives out no more
  canvas.width = 0;
  if (!blob) throw new Error('The picture cannot be encoded');
  return blob;
}
