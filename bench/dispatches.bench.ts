import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { test } from 'vitest';
import { AppActions } from '../src/app/store/app-actions';
import { APP_ENVIRONMENT } from '../src/app/store/app-environment';
import { AppStore } from '../src/app/store/app-store';
import { RootEpics } from '../src/app/shell/root-epics';
import { rootReducer } from '../src/app/shell/root-reducer';

test('dispatches a second, through all reducers and handlers (aim 100,000)', async ({ bench }) => {
  TestBed.configureTestingModule({
    providers: [
      provideIonicAngular(),
      provideTranslateService(),
      { provide: APP_ENVIRONMENT, useValue: { appName: 'Kelvo' } },
    ],
  });
  TestBed.inject(AppStore).open(rootReducer, TestBed.inject(RootEpics).epics);
  const actions = TestBed.inject(AppActions);
  let request = 0;
  // what every request dispatches
  await bench('dispatch', () => void actions.setLastRequestUrl(`/api/request/${(request += 1)}`)).run();
});
