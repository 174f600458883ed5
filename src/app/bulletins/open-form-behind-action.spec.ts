import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of, Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { FormService } from '../forms/engine/form-service';
import { LoginActions } from '../signin/login-actions';
import { AppActions } from '../store/app-actions';
import { Configuration } from '../store/configuration';
import { OpenFormBehindAction } from './open-form-behind-action';

const navigateForward = vi.fn();

beforeEach(() => {
  navigateForward.mockReset();
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: NavController, useValue: { navigateForward } }],
  });
});

const task = { parentTypeId: Configuration.ANSWER_PARENT_TYPE_ID, parentId: 5, formInstanceId: 9, bulletinId: 3 };

it('opens the form behind a task at its answer', async () => {
  openStore();
  server.reply$ = of({
    formInstanceId: 9,
    formId: 1,
    answers: [
      { questionId: 1, answerId: 4 },
      { questionId: 2, answerId: 5 },
    ],
  });
  await TestBed.inject(OpenFormBehindAction).openFIFromAction(null, task);
  expect(navigateForward).toHaveBeenCalledWith('dynamic-form', undefined);
  expect(TestBed.inject(FormService)).toMatchObject({ answerToHighlight: { questionId: 2 }, relatedActionId: 3 });
});

it.each([
  ['the next user', () => TestBed.inject(LoginActions).userLoadedFromServer({ userId: 2 } as never)],
  ['somebody who fills in another form by then', () => TestBed.inject(AppActions).setCurrentPage('formPage')],
])('opens nothing for %s', async (_, change) => {
  openStore();
  const reply$ = new Subject<unknown>();
  server.reply$ = reply$;
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 1 } as never);
  const opened = TestBed.inject(OpenFormBehindAction).openFIFromAction(null, task);
  change();
  reply$.next({ formInstanceId: 9, formId: 1, answers: [] });
  await opened;
  await settled();
  expect(navigateForward).not.toHaveBeenCalled();
});
