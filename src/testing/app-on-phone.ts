import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Network } from '@capacitor/network';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { vi } from 'vitest';
import type { FormInstance } from '../app/forms/engine/form';
import { FormActions } from '../app/forms/engine/form-actions';
import { FormOpening } from '../app/forms/engine/form-opening';
import { FormSaving } from '../app/forms/engine/form-saving';
import { FormService } from '../app/forms/engine/form-service';
import { FileService } from '../app/services/file-service';
import { AnalyticService } from '../app/notifications/analytic-service';
import { FormInstanceTable } from '../app/forms/waiting/form-instance-table';
import { NetworkService } from '../app/services/network-service';
import { OfflineUpload } from '../app/forms/waiting/offline-upload';
import { PopUpService } from '../app/services/pop-up-service';
import { removeSentPhotos } from '../app/forms/waiting/sent-photos';
import { WaitingForms } from '../app/forms/waiting/waiting-forms';
import { LoginActions } from '../app/signin/login-actions';
import type { Organisation, OrganisationDetails } from '../app/signin/organisation';
import { OrganisationActions } from '../app/signin/organisation-actions';
import type { User } from '../app/signin/user';
import { APP_ENVIRONMENT } from '../app/store/app-environment';
import { AppStore, type Epic } from '../app/store/app-store';
import { combineEpics } from '../app/store/combine-epics';
import { rootReducer } from '../app/shell/root-reducer';
import { connectionToServer, formServer } from './form-server';

export const organisationId = 12;

/**
 * Starts the part of the app that saves forms, signed in, with the forms that wait on the phone and those of the server,
 * or without a network the copy of them that the app has kept.
 * A test that uses it mocks the plugins with those of `phone.ts`, and `@capacitor/network`.
 */
export async function startAppOnPhone(
  connectionType: 'wifi' | 'none',
  stored: FormInstance[] = [],
  epics: () => Epic[] = () => [],
) {
  vi.mocked(Network.getStatus).mockResolvedValue({ connected: connectionType !== 'none', connectionType });
  TestBed.resetTestingModule();
  FileService['lastPictureTime'] = 0;
  TestBed.configureTestingModule({
    // a test may have the apps of two people
    teardown: { destroyAfterEach: false },
    providers: [
      provideHttpClient(),
      connectionToServer(),
      { provide: APP_ENVIRONMENT, useValue: { prodUrl: 'https://server.example' } },
      { provide: AnalyticService, useValue: {} },
      { provide: NavController, useValue: {} },
      { provide: PopUpService, useValue: { showLoading: vi.fn(), dismissCurrentLoading: vi.fn() } },
      { provide: TranslateService, useValue: { instant: (key: string) => key } },
    ],
  });
  const app = {
    store: TestBed.inject(AppStore),
    formActions: TestBed.inject(FormActions),
    formOpening: TestBed.inject(FormOpening),
    formSaving: TestBed.inject(FormSaving),
    formService: TestBed.inject(FormService),
    networkService: TestBed.inject(NetworkService),
    offlineUpload: TestBed.inject(OfflineUpload),
    waitingForms: TestBed.inject(WaitingForms),
    signIn: (userId: number) => TestBed.inject(LoginActions).userLoadedFromServer({ userId } as User),
    /** Gives up what waits. */
    signOut: () => {
      TestBed.inject(LoginActions).logout();
      return app.waitingForms.clear();
    },
  };
  app.store.open(rootReducer, combineEpics(epics()));
  app.signIn(1);
  const organisation = { organisationId } as Organisation;
  const details = { organisation } as OrganisationDetails;
  app.store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded(details));
  const table = TestBed.inject(FormInstanceTable);
  await table.open();
  await removeSentPhotos(table);
  await app.networkService.isOnline();
  const list = (instances: FormInstance[]) => app.formActions.formInstanceListLoaded(instances, false);
  list(connectionType === 'wifi' ? structuredClone(formServer.forms) : stored);
  list(await app.waitingForms.load());
  return app;
}

export type AppOnPhone = Awaited<ReturnType<typeof startAppOnPhone>>;
