import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { beforeEach, expect, it, vi } from 'vitest';
import { FormActions } from '../forms/engine/form-actions';
import { Overlays } from '../services/overlays';
import { PopUpService } from '../services/pop-up-service';
import { LoginActions } from '../signin/login-actions';
import type { Site } from '../sites/site';
import { SiteActions } from '../sites/site-actions';
import { TasksActions } from '../tasks/tasks-actions';
import { deviceAndServer, openStore, settled } from '../../testing/stand-ins';
import { NotificationPermission } from './notification-permission';
import { PushMessages } from './push-messages';

/** By the name of the event. */
const tell = vi.hoisted((): Record<string, (event: object) => void> => ({}));
vi.mock('@capacitor-firebase/messaging', () => ({
  FirebaseMessaging: { addListener: (name: string, listener: () => void) => void (tell[name] = listener) },
}));

const navigateForward = vi.fn();
let store: ReturnType<typeof openStore>;

beforeEach(async () => {
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      { provide: NavController, useValue: { navigateForward } },
      { provide: NotificationPermission, useValue: { isGranted: async () => true } },
      { provide: Overlays, useValue: { closeAll: async () => true } },
      { provide: PopUpService, useValue: {} },
    ],
  });
  store = openStore();
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 7 } } as never);
  store.dispatch(TestBed.inject(FormActions).availableFormListLoaded([]) as never);
  await TestBed.inject(PushMessages).listen();
});

it('asks for a token that comes after the user, or in place of the one that the server knows', () => {
  const loginActions = TestBed.inject(LoginActions);
  const getToken = vi.spyOn(loginActions, 'getToken');
  tell['tokenReceived']({ token: 'first' });
  expect(getToken).toHaveBeenCalledOnce();
  store.dispatch(loginActions.registerToken(1, 'first'));
  tell['tokenReceived']({ token: 'first' });
  expect(getToken).toHaveBeenCalledOnce();
  tell['tokenReceived']({ token: 'second' });
  expect(getToken).toHaveBeenCalledTimes(2);
});

it.each([
  { page: 'messages', data: {} },
  { page: 'messages', data: { bulletin: '{"isAction":false}' } },
  { page: 'corrective-actions', data: { bulletin: '{"isAction":true}' } },
  { page: 'corrective-actions', data: { isAction: 'true' } },
])('opens $page for a tapped $data', async ({ page, data }) => {
  tell['notificationActionPerformed']({ actionId: 'tap', notification: { data } });
  await settled();
  expect(navigateForward).toHaveBeenLastCalledWith(page);
});

it('opens the tasks for an action at the site that the app has yet to open, and reads them at once', async () => {
  const sites = TestBed.inject(SiteActions);
  sites.loadSiteList(1);
  const read = vi.spyOn(TestBed.inject(TasksActions), 'loadTasks');
  navigateForward.mockClear();
  tell['notificationActionPerformed']({ actionId: 'tap', notification: { data: { isAction: 'true', siteId: '4' } } });
  await settled();
  expect(read).toHaveBeenCalledOnce();
  expect(navigateForward).not.toHaveBeenCalled();
  store.dispatch(sites.siteSelected({ siteId: 4 } as Site) as never);
  await settled();
  expect(navigateForward).toHaveBeenLastCalledWith('corrective-actions');
  tell['notificationReceived']({ notification: { data: { isAction: 'true' } } });
  expect(read).toHaveBeenCalledTimes(2);
});

it('neither shows nor keeps what is for whoever used the phone before', () => {
  const receive = (bulletin: string) =>
    tell['notificationReceived']({ notification: { body: 'Gate 3 is closed', data: { bulletin } } });
  receive('{"bulletinId":1,"targetUserId":6}');
  expect(store.getState()).toMatchObject({ toastMessage: null, bulletinState: { bulletins: null } });
  receive('{"bulletinId":2,"targetUserId":7}');
  expect(store.getState()).toMatchObject({ toastMessage: 'Notification: Gate 3 is closed' });
});
