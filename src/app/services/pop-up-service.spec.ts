import { TestBed } from '@angular/core/testing';
import { LoadingController } from '@ionic/angular/loading-controller';
import { provideIonicAngular } from '@ionic/angular/provide';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PopUpService } from './pop-up-service';

/** The spinners on the screen. */
const shown = new Set<{ backdropDismiss: boolean }>();
let tapBeside: () => void;
let service: PopUpService;

beforeEach(() => {
  vi.useFakeTimers();
  shown.clear();
  const create = async (options: { backdropDismiss: boolean }) => {
    const loading = {
      ...options,
      onWillDismiss: () => new Promise(resolve => (tapBeside = () => resolve({ role: 'backdrop' }))),
      present: async () => shown.add(loading),
      dismiss: async () => shown.delete(loading),
      remove: () => undefined,
    };
    return loading;
  };
  TestBed.configureTestingModule({
    providers: [provideIonicAngular(), { provide: LoadingController, useValue: { create } }],
  });
  service = TestBed.inject(PopUpService);
});
afterEach(() => vi.useRealTimers());

it('shows one loading overlay for all, as long as the last of them needs', async () => {
  const id = await service.showLoading('Logging In');
  await vi.advanceTimersByTimeAsync(4000);
  expect(await service.showLoading('Loading')).toBe(id);
  expect([...shown]).toMatchObject([{ message: 'Logging In' }]);
  await vi.advanceTimersByTimeAsync(9999);
  expect(shown.size).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(shown.size).toBe(0);
});

it('keeps the loading overlay up for its minimum time', async () => {
  await service.showLoading('Creating new form...', 10_000, 1500);
  expect(await service.dismissCurrentLoading()).toBe(true);
  await vi.advanceTimersByTimeAsync(1499);
  expect(shown.size).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(shown.size).toBe(0);
});

it('stays when it is asked for again before it has closed, and then closes in time', async () => {
  await service.showLoading(null, 180_000);
  await service.dismissCurrentLoading();
  await service.showLoading(null, 10_000);
  await vi.advanceTimersByTimeAsync(9999);
  expect(shown.size).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(shown.size).toBe(0);
});

it('shows a bare spinner only when there is something to wait for', async () => {
  await service.showLoading();
  await vi.advanceTimersByTimeAsync(299);
  await service.dismissCurrentLoading();
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown.size).toBe(0);

  await service.showLoading();
  await vi.advanceTimersByTimeAsync(300);
  await service.dismissCurrentLoading();
  expect(shown.size).toBe(1);
  await vi.advanceTimersByTimeAsync(200);
  expect(shown.size).toBe(0);
});

it('shows no overlay that was dismissed before it existed', async () => {
  const opening = service.showLoading('Logging In', 0, 0);
  await service.dismissCurrentLoading();
  await opening;
  expect(shown.size).toBe(0);
});

it('lets people go on while something takes minutes, unless something else needs them to wait', async () => {
  const id = await service.showLoading('Uploading', 180_000);
  expect([...shown]).toMatchObject([{ backdropDismiss: true }]);
  await vi.advanceTimersByTimeAsync(1000);
  tapBeside();
  await vi.advanceTimersByTimeAsync(0);
  expect(service.isActive(id)).toBe(false);

  await service.showLoading('Uploading', 180_000);
  await service.showLoading('Saving photos...');
  expect([...shown]).toMatchObject([{ backdropDismiss: false }]);
});

it('keeps the user on the page until their photos have come', async () => {
  const askForBack = () => {
    const register = vi.fn();
    document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
    return register.mock.calls.map(([priority]) => priority);
  };
  let arrive = (_: string[]) => {};
  const photos = service.untilPhotosCome(new Promise<string[]>(resolve => (arrive = resolve)));
  await vi.advanceTimersByTimeAsync(2000);
  const hasLeft = vi.fn();
  void service.photosHaveCome.then(hasLeft);
  // above the 100 at which Ionic closes an editor
  expect(askForBack()).toEqual([101]);
  arrive(['photo']);
  expect(await photos).toEqual(['photo']);
  expect(hasLeft).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(hasLeft).toHaveBeenCalledOnce();
  expect(askForBack()).toEqual([]);
});
