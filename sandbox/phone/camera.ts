import type { CameraPlugin, GalleryPhoto, MediaResult } from '@capacitor/camera';
import { install, type Native, NativeError } from './android-bridge.ts';
import { circumstances } from './circumstances.ts';
import { filesystem } from './files.ts';

/** Before the camera and in the photo library, in this order. */
const pictures: (string | null)[] = [];

export const show = (picture: string | null) => void pictures.push(picture);

/** As from the camera: a file that the system may delete. */
async function keep(picture: string): Promise<MediaResult> {
  const path = `${crypto.randomUUID()}.jpg`;
  const { uri } = await filesystem.writeFile({ path, directory: 'CACHE' as never, data: picture }, '');
  return { type: 0, uri: uri.replace('file://', ''), webPath: window.Capacitor.convertFileSrc(uri), saved: false };
}

async function choose(picture: string): Promise<GalleryPhoto> {
  const { uri, webPath } = await keep(picture);
  return { path: `file://${uri}`, webPath: webPath!, format: 'jpeg' };
}

const camera: Native<Pick<CameraPlugin, 'takePhoto' | 'getPhoto' | 'pickImages'>> = {
  takePhoto: async () => {
    if (!circumstances.camera) {
      throw new NativeError(
        "Couldn't access camera. Check your camera permissions and try again.",
        'OS-PLUG-CAMR-0003',
      );
    }
    const picture = pictures.length ? pictures.shift() : snapshot();
    if (!picture) {
      throw new NativeError("Couldn't take photo because the process was canceled.", 'OS-PLUG-CAMR-0006');
    }
    return keep(picture);
  },
  // the library
  getPhoto: async () => {
    const picture = pictures.length ? pictures.shift() : snapshot();
    if (!picture) throw new NativeError('User cancelled photos app');
    return { ...(await choose(picture)), saved: false };
  },
  pickImages: async () => {
    const chosen = pictures.length ? pictures.splice(0) : [snapshot()];
    if (chosen.includes(null)) throw new NativeError('User cancelled photos app');
    return { photos: await Promise.all(chosen.map(picture => choose(picture!))) };
  },
};
install('Camera', camera);

/** What the camera sees when nobody holds anything before it: the sky over a hill, and the time. */
function snapshot(): string {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = innerWidth > innerHeight ? [1280, 960] : [960, 1280];
  const { width, height } = canvas;
  const context = canvas.getContext('2d')!;
  const sky = context.createLinearGradient(0, 0, 0, height);
  sky.addColorStop(0, '#5b93c4');
  sky.addColorStop(1, '#f3dcc0');
  context.fillStyle = sky;
  context.fillRect(0, 0, width, height);
  context.fillStyle = '#4c6b3f';
  context.ellipse(width * 0.4, height * 1.3, width, height * 0.6, 0, 0, Math.PI * 2);
  context.fill();
  context.fillStyle = 'white';
  context.font = '600 64px sans-serif';
  context.fillText(new Date().toLocaleTimeString(), 48, height - 48);
  return canvas.toDataURL('image/jpeg', 0.5);
}
