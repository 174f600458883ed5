import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { defer, of } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { DynamicFormEpics } from '../forms/engine/dynamic-form-epics';
import type { Form, FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { AppActions } from '../store/app-actions';
import { Configuration } from '../store/configuration';
import { OpenTaskWork } from './open-task-work';

const forTask = { sourceTypeId: Configuration.ACTION_PARENT_TYPE_ID, sourceId: 2 };
const begun = (more: Partial<FormInstance>): FormInstance => ({
  formId: 1,
  localId: 7,
  whenCreatedInMobile: 5,
  answers: [],
  ...more,
});

it.each([
  ['waits here', [begun({ formName: 'of the task', ...forTask })]],
  ['went up before the site was changed', []],
])('opens the form of a task that %s, and none that has the same local id', async (_, waiting) => {
  const answer = { bulletinId: 2, completedFormId: 1, completedFormInstanceId: 90 };
  const sent = begun({ formInstanceId: 90, formName: 'of the task', ...forTask });
  server.replies = {
    '/api/tasks': of([answer]),
    // it knows nothing of local ids
    '/api/formInstances/detail': defer(() => of(server.requests.at(-1)!.endsWith('id=90') ? sent : {})),
  };
  const [navController, router] = [{ navigateForward: async () => true }, { url: '/taskDetail/2' }];
  const unused = [
    { provide: NavController, useValue: navController },
    { provide: Router, useValue: router },
  ];
  TestBed.configureTestingModule({ providers: [deviceAndServer, unused] });
  const epics = TestBed.inject(DynamicFormEpics);
  const store = openStore(
    epics.openFormAndInstance,
    epics.loadFormInstanceForOpeningForm,
    epics.processFormInstanceForOpeningForm,
  );
  const formActions = TestBed.inject(FormActions);
  store.dispatch(
    formActions.availableFormListLoaded([{ formId: 1, initialFormId: 1, questions: [] } as never as Form]),
  );
  TestBed.inject(AppActions).setOfflineData([begun({ formName: 'another', whenCreatedInMobile: 8 }), ...waiting]);
  const task = { bulletinId: 2, completedFormId: 1, completedFormInstanceLocalId: 7 };
  await TestBed.inject(OpenTaskWork).openForm(task);
  await settled();
  expect(store.getState().formState.selectedFormAndInstance?.formName).toBe('of the task');
});
