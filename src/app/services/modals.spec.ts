import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular/modal-controller';
import { expect, it, vi } from 'vitest';
import { AppActions } from '../store/app-actions';
import { Modals } from './modals';

class Page {}

it('opens one page for two quick taps, and the next one after a page that could not be loaded', async () => {
  const closed = { data: 'chosen', role: 'confirm' };
  const create = vi.fn().mockResolvedValue({ present: async () => undefined, onDidDismiss: async () => closed });
  TestBed.configureTestingModule({ providers: [{ provide: ModalController, useValue: { create } }] });
  const showAlert = vi.spyOn(TestBed.inject(AppActions), 'showAlertMessage');
  const modals = TestBed.inject(Modals);

  await expect(modals.open('Lost', () => Promise.reject(new Error('no network')), {})).rejects.toThrow('no network');
  expect(showAlert).toHaveBeenCalledOnce();

  const taps = [1, 2].map(() => modals.open('Page', async () => Page, {}));
  expect(await Promise.all(taps)).toEqual([closed, {}]);
  expect(create).toHaveBeenCalledOnce();
});
