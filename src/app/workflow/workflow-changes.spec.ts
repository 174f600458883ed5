// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { openStore, settled } from '../../testing/stand-ins';
import { PopUpService } from '../services/pop-up-service';
import { LoginActions } from '../signin/login-actions';
import type { User } from '../signin/user';
import { WorkflowChanges } from './workflow-changes';

it('changes a workflow in one way at a time, until its user has gone', async () => {
  const overlays = { showLoading: async () => 1, dismiss: async () => undefined };
  TestBed.configureTestingModule({ providers: [{ provide: PopUpService, useValue: overlays }] });
  openStore();
  const changes = TestBed.inject(WorkflowChanges);
  const reportFailure = vi.fn();
  const hang = vi.fn(
    (signal: AbortSignal) => new Promise<void>((_, reject) => signal.addEventListener('abort', () => reject(signal))),
  );

  for (const id of [7, 7, 8]) void changes.make(id, hang, reportFailure);
  await settled();
  expect(hang).toHaveBeenCalledTimes(2);

  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 40 } as User);
  await settled();
  expect(changes.isUnderWay(7)).toBe(false);
  expect(reportFailure).not.toHaveBeenCalled();
});
