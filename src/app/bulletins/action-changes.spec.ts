import { TestBed } from '@angular/core/testing';
import { defer, of } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { NetworkService } from '../services/network-service';
import { Deliveries } from '../shell/deliveries';
import type { AppStore } from '../store/app-store';
import { ActionChanges } from './action-changes';
import type { Bulletin } from './bulletin';
import { BulletinActions } from './bulletin-actions';
import { BulletinEpics } from './bulletin-epics';

/** As the user's list still shows it. */
const opened: Bulletin = {
  ...{ bulletinId: 8, message: 'Fix the handrail', isAction: true, status: 'To Do', priority: 'High' },
  ...{ staffId: 3, whenDue: 100, closedNote: 'Ordered' },
};
/** Somebody else has it by now, and more time. */
const current: Bulletin = { ...opened, staffId: 4, whenDue: 900, closedNote: 'Ordered\nPaid' };

let store: AppStore;
let held: Bulletin[];

beforeEach(() => {
  held = [current];
  TestBed.configureTestingModule({ providers: deviceAndServer });
  store = openStore(TestBed.inject(BulletinEpics).updateBulletin);
  server.replies['/api/bulletins'] = defer(async () => structuredClone(held));
  vi.spyOn(TestBed.inject(NetworkService), 'post').mockImplementation((_, body) =>
    defer(async () => (held = [body as Bulletin])[0] as never),
  );
});

const change = (fields: Partial<Bulletin>) =>
  TestBed.inject(BulletinActions).updateBulletin({ opened, edited: { ...opened, ...fields } });

it('changes of an action what the user has changed, and nothing that others have', async () => {
  change({ status: 'Done', closedNote: 'Ordered\nFitted' });
  // at once, from a list that knows nothing of it yet
  change({ priority: 'Low' });
  await settled();
  expect(held).toMatchObject([{ ...current, status: 'Done', priority: 'Low', closedNote: 'Ordered\nPaid\nFitted' }]);
});

it('holds back a browser that is closed over a change, which keeps none', async () => {
  TestBed.inject(Deliveries);
  const mayClose = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
  change({ status: 'Done' });
  expect(mayClose()).toBe(false);
  await settled();
  expect(mayClose()).toBe(true);
});

it('opens no action again that others have closed meanwhile, and says so', async () => {
  held = [{ ...current, status: 'Done' }];
  change({ status: 'Started', closedNote: 'Ordered\nFitted' });
  await settled();
  expect(held).toMatchObject([{ status: 'Done', closedNote: 'Ordered\nPaid\nFitted' }]);
  expect(store.getState().toastMessage).toMatch(/already/);
});

it.each([
  ['the server does not say how it stands', of(null), /has not answered/, undefined],
  ['it is gone', of([]), /not there any more/, true],
])('sends nothing and says so where %s', async (_, reply$, reason, isRefused) => {
  server.replies['/api/bulletins'] = reply$;
  change({ status: 'Done' });
  await settled();
  expect(held).toEqual([current]);
  expect(store.getState().alertMessage).toMatch(reason);
  // also when another one is changed after it
  TestBed.inject(BulletinActions).updateBulletin({ opened: { ...opened, bulletinId: 9 }, edited: opened });
  const [unsaved] = store.getState().bulletinState.unsavedActions;
  expect(unsaved.edited.status).toBe('Done');
  expect(unsaved.isRefused).toBe(isRefused);
});

it('keeps a change of which a reply without the action says nothing', async () => {
  vi.mocked(TestBed.inject(NetworkService).post).mockReturnValue(of({}));
  change({ status: 'Done' });
  await settled();
  expect(store.getState().alertMessage).toMatch(/has not answered/);
  expect(store.getState().bulletinState.unsavedActions).toMatchObject([{ edited: { status: 'Done' } }]);
});

const task = { bulletinId: 8, requiresFormOrResourceToBeCompleted: true, opensFormId: 3 };

it.each([
  ['for whoever has done nothing of it', 'Done', of([task]), 'Form is required to complete this task'],
  ['not where it is filled in', 'Done', of([{ ...task, formInstanceIsCompleted: true }]), undefined],
  ['not where the server says nothing', 'Done', of(null), undefined],
  ['not for another status', 'Blocked', of([task]), undefined],
] as const)('asks for the form of an action before that is done: %s', async (_, status, reply$, expected) => {
  server.replies['/api/tasks'] = reply$;
  const edit = { opened, edited: { ...opened, status } };
  expect(await TestBed.inject(ActionChanges).findMissingWork(edit)).toBe(expected);
});
