import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular/alert-controller';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import { FormActions } from '../forms/engine/form-actions';
import { Overlays } from '../services/overlays';
import { PopUpService } from '../services/pop-up-service';
import { NotifiedForm } from './notified-form';

it('keeps a reminder from whoever is typing, for as long as they do', async () => {
  vi.useFakeTimers({ now: new Date('2026-06-10T09:15') });
  onTestFinished(() => void vi.useRealTimers());
  const alert = { present: vi.fn(), onDidDismiss: async () => ({}) };
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: AlertController, useValue: { create: async () => alert } },
      { provide: Overlays, useValue: {} },
      { provide: PopUpService, useValue: {} },
    ],
  });
  const store = openStore();
  const signIn = (userId: number) => store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId } } as never);
  signIn(7);
  TestBed.inject(FormActions).editingForm();
  const remind = () => TestBed.inject(NotifiedForm).presentAlert('', Date.now(), 1, null, '9:30 AM', 'Fridges');
  // of an answer, or the PIN pad
  const editor = Object.assign(document.createElement('ion-modal'), { presented: true });
  document.body.append(editor);
  onTestFinished(() => editor.remove());

  void remind();
  for (let digit = 0; digit < 3; digit += 1) {
    await vi.advanceTimersByTimeAsync(50_000);
    dispatchEvent(new Event('pointerdown'));
  }
  expect(alert.present).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(61_000);
  expect(alert.present).toHaveBeenCalledTimes(1);

  dispatchEvent(new Event('pointerdown'));
  void remind();
  await vi.advanceTimersByTimeAsync(1000);
  editor.presented = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(alert.present).toHaveBeenCalledTimes(2);

  editor.presented = true;
  void remind();
  signIn(8);
  await vi.advanceTimersByTimeAsync(61_000);
  expect(alert.present).toHaveBeenCalledTimes(2);
});
