import type { CameraResult, PreparedFile } from './camera-util';
import type { CapturedImage } from './file-service';

export const fromDevice = ({ value, rawValue, sourceType }: CameraResult): CapturedImage => ({
  displayUrl: value,
  content: { type: 'uri', value: rawValue },
  sourceType,
  originalFileName: rawValue.slice(rawValue.lastIndexOf('/') + 1),
});

export const fromBrowser = ({ name, objectUrl }: PreparedFile): CapturedImage => ({
  displayUrl: objectUrl,
  content: { type: 'dataUrl', value: objectUrl },
  sourceType: 'file',
  originalFileName: name,
});

/** None when the user closes the browser's window. */
export const chooseFiles = (accept: string, multiple = true) =>
  new Promise<File[]>(resolve => {
    const picker = Object.assign(document.createElement('input'), { type: 'file', multiple, accept });
    picker.addEventListener('change', () => resolve([...(picker.files ?? [])]));
    picker.addEventListener('cancel', () => resolve([]));
    picker.click();
  });
