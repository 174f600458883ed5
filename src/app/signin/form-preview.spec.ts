import { TestBed } from '@angular/core/testing';
import { convertToParamMap } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import type { Form } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { AppActions } from '../store/app-actions';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import { FormPreview } from './form-preview';
import { LoginActions } from './login-actions';
import type { User } from './user';

const unknown = 'Sorry, that Form cannot be loaded in Harbour Works';
const elsewhere = 'You have signed into Harbour Works but are trying to preview a Form from a different Organisation.';

/** Form 1 is in use, form 2 a draft, and of form 4 only the server knows. */
it.each([
  { link: { formId: '1' }, opens: 1 },
  { link: { formId: '1', organisationId: '7' }, opens: 1 },
  { link: { formId: '1', organisationId: '8' }, says: elsewhere },
  { link: { formId: '2', organisationId: '7', draftForm: '' }, opens: 2 },
  { link: { formId: '2', organisationId: '7' }, says: unknown },
  { link: { formId: '2', organisationId: '8', draftForm: '' }, says: unknown },
  { link: { formId: '3', organisationId: '7', draftForm: '' }, says: unknown },
  { link: { formId: '4' }, opens: 4 },
  { link: { formId: '4' }, page: 'formPage' },
])('answers the link $link once somebody has signed in, on page $page', async ({ link, page = null, opens, says }) => {
  const navigateForward = vi.fn();
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: NavController, useValue: { navigateForward } }],
  });
  server.reply$ = of(null);
  server.replies['/api/forms/detail/2'] = of({ formId: 2, questions: [] });
  server.replies['/api/forms/organisation/7'] = of([{ formId: 4, name: 'New', questions: [] }]);
  const opened: unknown[] = [];
  const store = openStore(action$ => {
    action$.subscribe(action => action.type === 'FORM_OPEN_FORM_AND_INSTANCE' && opened.push(action));
    return of();
  });

  store.dispatch(TestBed.inject(AppActions).globalConstantLoaded({ product: 'OSTREL_PRO' } as never, 7));
  const shown = TestBed.inject(FormPreview).show(convertToParamMap(link));
  TestBed.inject(LoginActions).userLoadedFromServer({ organisationId: 7, organisationName: 'Harbour Works' } as User);
  if (page) TestBed.inject(AppActions).setCurrentPage(page);
  const forms = [{ formId: 1 }] as Form[];
  store.dispatch(TestBed.inject(FormActions).availableFormListLoaded(forms));
  await shown;
  expect(opened).toMatchObject(opens ? [{ formId: opens, formInstanceId: null, fromAdhocPage: true }] : []);
  expect(navigateForward).toHaveBeenCalledTimes(opens ? 1 : 0);
  expect(store.getState().previousPage).toBe(opens ? '/checklist' : null);
  expect(store.getState().alertMessage || undefined).toBe(says);
});
