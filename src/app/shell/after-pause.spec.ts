import { TestBed } from '@angular/core/testing';
import { EMPTY } from 'rxjs';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceAndServer, openStore } from '../../testing/stand-ins';
import type { CloudUser } from '../services/identity-service';
import type { Organisation, OrganisationDetails } from '../signin/organisation';
import { OrganisationActions } from '../signin/organisation-actions';
import { LoginActions } from '../signin/login-actions';
import type { Site } from '../sites/site';
import { SiteActions } from '../sites/site-actions';
import { AppActions } from '../store/app-actions';
import { TasksActions } from '../tasks/tasks-actions';
import { AfterPause } from './after-pause';

it('asks for news after some minutes in a pocket, and after a look at another app only for old tasks', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const asked: string[] = [];
  const store = openStore(TestBed.inject(AfterPause).askForNews, action$ => {
    action$.subscribe(({ type }) => asked.push(type));
    return EMPTY;
  });
  TestBed.inject(LoginActions).firebaseLoggedIn({ uid: 'a' } as CloudUser);
  const organisation = { organisationId: 1 } as Organisation;
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as OrganisationDetails));
  store.dispatch(TestBed.inject(SiteActions).siteSelected({ siteId: 3, pinnedInitialFormIds: '6' } as Site));
  const app = TestBed.inject(AppActions);
  const asksAfter = (minutes: number) => {
    app.appRunningBackground();
    vi.advanceTimersByTime(minutes * 60_000);
    asked.length = 0;
    app.appRunningForeground();
    vi.advanceTimersByTime(5000);
    return asked.filter(type => ['BULLETIN_BULLETINS_LOAD', 'PINNED_FORM_LOAD', 'TASKS_LOAD'].includes(type));
  };
  app.loadAppName('Kelvo');
  expect(asksAfter(1)).toEqual(['TASKS_LOAD']);
  store.dispatch(TestBed.inject(TasksActions).tasksLoaded([]));
  expect(asksAfter(1)).toEqual([]);
  expect(asksAfter(10)).toEqual(['TASKS_LOAD', 'BULLETIN_BULLETINS_LOAD', 'PINNED_FORM_LOAD']);
});
