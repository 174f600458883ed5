import { TestBed } from '@angular/core/testing';
import { firstValueFrom, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FileService, type UploadedFile, type UploadEntry } from './file-service';
import { KeyValueStore } from './key-value-store';
import { NetworkService } from './network-service';

let requests: { url: string; name: string; reply: Subject<UploadedFile[] | null> }[];
let service: FileService;

const photo = (questionId: number): UploadEntry => ({
  formInstanceId: 1,
  questionId,
  repeatId: 0,
  isEquipment: false,
  sourceType: 'camera',
  organisationId: 7,
  imgBlob: new Blob(),
});

function answer(request: number, filepath: string): void {
  requests[request].reply.next([{ filepath, filename: filepath, mimetype: 'image/jpeg' }]);
  requests[request].reply.complete();
}

beforeEach(() => {
  vi.useFakeTimers();
  requests = [];
  const postFile = (url: string, name: string) => {
    const reply = new Subject<UploadedFile[] | null>();
    requests.push({ url, name, reply });
    return reply;
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: KeyValueStore, useValue: {} },
      { provide: NetworkService, useValue: { serverUrl: 'https://server.example', postFile } },
    ],
  });
  service = TestBed.inject(FileService);
});
afterEach(() => vi.useRealTimers());

it('uploads a few photos at a time, each with its own time, and answers in their order', async () => {
  const results = firstValueFrom(service.uploadFiles([1, 2, 3, 4, 5, 6].map(photo)));
  expect(requests).toHaveLength(4);
  await vi.advanceTimersByTimeAsync(11_000);
  [3, 2, 1, 0].forEach(request => answer(request, `${request}.jpg`));
  await vi.advanceTimersByTimeAsync(11_000);
  answer(5, '5.jpg');
  answer(4, '4.jpg');
  expect((await results).map(result => result?.filename)).toEqual([
    '0.jpg',
    '1.jpg',
    '2.jpg',
    '3.jpg',
    '4.jpg',
    '5.jpg',
  ]);
});

it('fails when one photo gets no answer in time, or the server is under maintenance', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const late = expect(firstValueFrom(service.uploadFiles([photo(1), photo(2)]))).rejects.toThrow('Timeout');
  answer(0, '0.jpg');
  await vi.advanceTimersByTimeAsync(12_000);
  await late;
  const unsaved = firstValueFrom(service.uploadFile(photo(3)));
  requests[2].reply.next(null);
  await expect(unsaved).rejects.toThrow('did not take the file');
});

it('sends a file of a browser under its own name, however long it takes', async () => {
  const file = Object.assign(new File([], 'Plan & view.pdf'), { objectUrl: '', nonPicture: true });
  const result = firstValueFrom(service.uploadFile({ ...photo(1), file }));
  await vi.advanceTimersByTimeAsync(60_000);
  answer(0, '0.pdf');
  expect(await result).toMatchObject({ filename: '0.pdf', questionId: 1 });
  expect(requests[0]).toMatchObject({
    url: 'https://server.example/api/upload?fileName=Plan%20%26%20view&organisationId=7',
    name: 'Plan & view.pdf',
  });
});
