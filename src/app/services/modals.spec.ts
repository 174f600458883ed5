import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { ModalController } from '@ionic/angular/modal-controller';
import { expect, it, vi } from 'vitest';
import { AppReload } from './app-reload';
import { Modals, NOT_OPENED } from './modals';

class Page {}

it('opens one page for two quick taps, and the next one after a page that could not be loaded', async () => {
  const closed = { data: 'chosen', role: 'confirm' };
  const create = vi.fn().mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => closed });
  const offer = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: ModalController, useValue: { create } },
      { provide: AppReload, useValue: { offer } },
    ],
  });
  const modals = TestBed.inject(Modals);

  await expect(modals.open('Lost', () => Promise.reject(new Error('no network')), {})).rejects.toThrow('no network');
  expect(offer).toHaveBeenCalledOnce();

  const taps = [1, 2].map(() => modals.open('Page', async () => Page, {}));
  expect(await Promise.all(taps)).toEqual([closed, { role: NOT_OPENED }]);
  expect(create).toHaveBeenCalledOnce();
});

it('opens nothing over a page that the user has gone to while it was on its way, and what is tapped there at once', async () => {
  const create = vi.fn().mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => ({}) });
  TestBed.configureTestingModule({
    providers: [provideRouter([{ path: '**', children: [] }]), { provide: ModalController, useValue: { create } }],
  });
  const router = TestBed.inject(Router);
  const modals = TestBed.inject(Modals);
  await router.navigateByUrl('/people');
  let arrive = (_: typeof Page) => {};
  const person = modals.open('Person', () => new Promise<typeof Page>(resolve => (arrive = resolve)), {});
  await router.navigateByUrl('/sites');
  await modals.open('Site', async () => Page, {});
  expect(create).toHaveBeenCalledOnce();
  arrive(Page);
  expect(await person).toEqual({ role: NOT_OPENED });
  expect(create).toHaveBeenCalledOnce();
});
