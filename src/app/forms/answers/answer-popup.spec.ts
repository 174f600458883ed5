import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { expect, it } from 'vitest';
import { Modals } from '../../services/modals';
import { AppStore } from '../../store/app-store';
import { AnswerPopup } from './answer-popup';
import { EditFieldPage } from './edit-field.page';

it('opens no editor over another page than the one that asked for it', async () => {
  const loads: (() => Promise<unknown>)[] = [];
  const open = async (_: string, load: () => Promise<unknown>) => {
    loads.push(load);
    return {};
  };
  const store = { getState: () => ({}) };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', children: [] }]),
      { provide: AppStore, useValue: store },
      { provide: Modals, useValue: { open } },
    ],
  });
  const router = TestBed.inject(Router);
  await router.navigateByUrl('/form');
  await TestBed.inject(AnswerPopup).edit({ answerType: 'Short Text' });
  expect(await loads[0]()).toBe(EditFieldPage);
  await router.navigateByUrl('/list');
  expect(await loads[0]()).toBeNull();
});
